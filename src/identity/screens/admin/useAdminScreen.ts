import { useEffect, useMemo } from "react";
import type { UserRole } from "#src/store/rules/roles.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import type { LocalWorkspaceState } from "#src/store/workspace/workspaceState.ts";
import { useIsFocused, useVisitNotice } from "#src/ui/navigation/screenHooks.ts";
import { getDefaultBranchId } from "../../rules/reachableBranches.ts";
import { useAdminPinSession } from "../authorization/useAdminPinSession.ts";
import { goToPinScreen } from "../pinScreenNavigation.ts";
import { useAdminRowActions } from "./useAdminRowActions.ts";

/** Who is administering which restaurant. */
export interface AdminScope {
  workspace: Workspace;
  session: LocalSession;
}

/** Why a screen has no data to show. */
export type AdminHold = { status: "loading" } | { status: "empty" } | { status: "error"; error: string };

interface RoleGate {
  allows(role: UserRole): boolean;
  /** What a refused role reads. */
  refusal: string;
}

interface AdminScreenOptions {
  /** Without one, the route guard alone decides who may enter. */
  gate?: RoleGate;
  /** Shows a workspace that is still loading, or that failed, as a missing one. */
  emptyUntilReady?: boolean;
  /** Gives up a waiting PIN request when the screen loses the focus or its workspace. */
  cancelPinOnBlur?: boolean;
}

export type Admin = ReturnType<typeof useAdminScreen>;

/** What every online administration screen has: its gate, its one PIN prompt, its notice and its busy rows. */
export function useAdminScreen(options: AdminScreenOptions = {}) {
  const workspaceState = useLocalWorkspace();
  const { workspace } = workspaceState;
  const session = getCurrentLocalSession();
  const focused = useIsFocused();
  const [notice, setNotice] = useVisitNotice("");
  const { requestPinSession, prompt: pinPrompt } = useAdminPinSession(workspace);
  const api = useMemo(() => ({ requestPinSession }), [requestPinSession]);

  const signedOut = focused && workspace !== null && session === null;
  useEffect(() => {
    if (signedOut) goToPinScreen();
  }, [signedOut]);

  const cancelsPin = options.cancelPinOnBlur && !(focused && workspace);
  const cancelPin = pinPrompt.onCancel;
  useEffect(() => {
    if (cancelsPin) cancelPin();
  }, [cancelsPin, cancelPin]);

  const branches = workspace?.branches ?? [];
  const branchIds = branches.map(({ id }) => id);
  return {
    workspace,
    session,
    branches,
    /** Where the employee works, and so where a list or a new record starts. Empty while there is none. */
    ownBranchId: getDefaultBranchId(branchIds, session?.branchId),
    access: resolveAccess(workspaceState, session, options),
    /** The options of every client call. It never changes. */
    api,
    pinPrompt,
    notice,
    setNotice,
    ...useAdminRowActions(setNotice),
  };
}

function resolveAccess(
  state: LocalWorkspaceState,
  session: LocalSession | null,
  { gate, emptyUntilReady }: AdminScreenOptions,
): AdminHold | ({ status: "granted" } & AdminScope) {
  if (state.status !== "ready") return emptyUntilReady ? { status: "empty" } : state;
  if (!session) return { status: "loading" };
  if (gate && !gate.allows(session.role)) return { status: "error", error: gate.refusal };
  return { status: "granted", workspace: state.workspace, session };
}
