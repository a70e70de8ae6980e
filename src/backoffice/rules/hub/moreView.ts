/*
 * Works out what the hub's "Más" screen shows. One function turns the load state of the workspace
 * into a heading, a text and counts; the other turns role, readiness and module count into
 * sections and permissions. They don't call each other, so the caller has to pass the same
 * readiness to both.
 */
import { canAuthorizeSensitiveAction } from "#src/identity/rules/sensitiveActions.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import type { WorkspaceSummary } from "#src/store/rules/workspace.ts";

/**
 * Used for each state but "ready", so that a view has counts to read even without a workspace.
 */
const EMPTY_MORE_WORKSPACE_SUMMARY: WorkspaceSummary = {
  branches: 0,
  users: 0,
  tables: 0,
  menuItems: 0,
  printers: 0,
};

/**
 * The status tells which data exists: a workspace and summary only when ready, a message only on
 * error. The switch below relies on this to narrow the type.
 */
type WorkspaceState =
  | { status: "ready"; workspace: { organization: { name: string } }; summary: WorkspaceSummary }
  | { status: "error"; error: string }
  | { status: "loading" | "empty" };

interface MoreWorkspaceView {
  status: WorkspaceState["status"];
  ready: boolean;
  organizationName: string;
  copy: string;
  summary: WorkspaceSummary;
  /**
   * The literal type keeps this off in every state; showing the summary starts with widening it.
   */
  showSummary: false;
}

export function resolveMoreWorkspaceView(state: WorkspaceState): MoreWorkspaceView {
  // The cases spread this first and then override it. `copy` is left out, so the compiler rejects
  // a case that forgets its text.
  const view = {
    status: state.status,
    ready: false,
    organizationName: "Sin restaurante configurado",
    summary: EMPTY_MORE_WORKSPACE_SUMMARY,
    showSummary: false,
  } as const;
  switch (state.status) {
    case "ready":
      return {
        ...view,
        ready: true,
        organizationName: state.workspace.organization.name,
        copy: "Centro de configuración y operación del restaurante.",
        summary: state.summary,
      };
    case "loading":
      return { ...view, organizationName: "Cargando administración", copy: "Preparando datos locales." };
    case "error":
      return { ...view, copy: state.error };
    case "empty":
      return { ...view, copy: "Crea el restaurante inicial para habilitar la administración." };
  }
}

interface MoreAudience {
  role: UserRole;
  ready: boolean;
  adminModuleCount: number;
}

interface MoreRolePolicy {
  title: string;
  subtitle: string;
  accountSectionTitle: string;
  showAdminNavigation: boolean;
  showPreferences: boolean;
  canCreateDeviceLink: boolean;
  canDeleteLocalRestaurantData: boolean;
  canDeleteAccount: boolean;
}

/**
 * The module count affects only the navigation and the subtitle. `ready` gates all three actions,
 * and when it is false the role isn't even checked. Erasing local data depends on no role here,
 * unlike linking a device or deleting the account.
 */
export function resolveMoreRolePolicy({ role, ready, adminModuleCount }: MoreAudience): MoreRolePolicy {
  const showAdminNavigation = adminModuleCount > 0;
  return {
    title: "Más",
    subtitle: showAdminNavigation ? "Operación, cuenta y dispositivo" : "Cuenta y dispositivo",
    accountSectionTitle: "Cuenta y dispositivo",
    showAdminNavigation,
    showPreferences: true,
    canCreateDeviceLink: ready && canAuthorizeSensitiveAction(role, { action: "device.link.create" }),
    canDeleteLocalRestaurantData: ready,
    canDeleteAccount: ready && canAuthorizeSensitiveAction(role, { action: "account.delete" }),
  };
}
