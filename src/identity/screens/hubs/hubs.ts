/*
 * Groups the app's tabs into hubs and works out what a role sees of them. The role questions all
 * rest on `getVisibleHubTabsForRole`, which filters the table by `canRoleAccessTab`, so entry
 * tabs, visible hubs and sub-tabs follow one rule.
 */
import type { TabId } from "#src/store/rules/screenPaths.ts";
import type { IconName } from "#src/ui/display/Icon.tsx";
import { canRoleAccessTab } from "../../rules/roleAccess.ts";

export type HubId = "inicio" | "servicio" | "cocina" | "mas";

interface HubTab {
  tab: TabId;
  label: string;
}

export interface AppHub {
  id: HubId;
  label: string;
  icon: IconName;
  tabs: readonly HubTab[];
}

/**
 * The order counts: hubs are listed as they stand here, and the first tab that a role may open is
 * its way into the hub.
 */
const APP_HUBS: readonly AppHub[] = [
  {
    id: "inicio",
    label: "Inicio",
    icon: "home",
    tabs: [
      { tab: "home", label: "Hoy" },
      { tab: "reports", label: "Reportes" },
    ],
  },
  {
    id: "servicio",
    label: "Servicio",
    icon: "panel",
    tabs: [
      { tab: "tables", label: "Mesas" },
      { tab: "pedidos", label: "Pedidos" },
    ],
  },
  { id: "cocina", label: "Cocina", icon: "flame", tabs: [{ tab: "kds", label: "Cocina" }] },
  { id: "mas", label: "Más", icon: "settings", tabs: [{ tab: "more", label: "Más" }] },
];

/**
 * `Record` makes the compiler demand a title for each `TabId`. A title may differ from the pill's
 * label: `home` is "Inicio" here and "Hoy" there.
 */
export const TAB_TITLES: Record<TabId, string> = {
  home: "Inicio",
  reports: "Reportes",
  tables: "Mesas",
  pedidos: "Pedidos",
  kds: "Cocina",
  more: "Más",
};

/**
 * Accepts any string: "kds" gives `cocina`, and an id that no hub contains gives `mas`.
 */
export function getHubForTab(tabId: string): HubId {
  return APP_HUBS.find((hub) => hub.tabs.some(({ tab }) => tab === tabId))?.id ?? "mas";
}

/**
 * An unknown hub throws, unlike an unknown tab above.
 */
export function getHubDefinition(hubId: string): AppHub {
  const hub = APP_HUBS.find(({ id }) => id === hubId);
  if (!hub) throw new Error(`Hub desconocido: ${hubId}`);
  return hub;
}

export function getVisibleHubTabsForRole(role: string, hubId: HubId): HubTab[] {
  return getHubDefinition(hubId).tabs.filter(({ tab }) => canRoleAccessTab(role, tab));
}

/**
 * A role that may open `reports` but not `home` enters `inicio` at `reports`. Undefined means that
 * the hub has nothing for the role, and `getVisibleHubsForRole` then drops it.
 */
export function getHubEntryTabForRole(role: string, hubId: HubId): TabId | undefined {
  return getVisibleHubTabsForRole(role, hubId)[0]?.tab;
}

export function getVisibleHubsForRole(role: string): AppHub[] {
  return APP_HUBS.filter(({ id }) => getHubEntryTabForRole(role, id) !== undefined);
}

export function shouldShowHubSubTabs(role: string, hubId: HubId): boolean {
  return getVisibleHubTabsForRole(role, hubId).length > 1;
}
