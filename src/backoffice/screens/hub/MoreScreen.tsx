/*
 * Puts together the hub from the local workspace, the session's role and the window's width. The
 * workspace state gives the view, the role and organization give the modules, and these together
 * give the policy that sets titles and what is shown. The choice made in the list lives here,
 * because both the list and the pane need it. While the view is loading, only the list's content
 * gives way to a loading panel.
 */
import { useState } from "react";
import { NO_SESSION_FALLBACK_ROLE } from "#src/identity/rules/roleAccess.ts";
import type { AdminModuleId } from "#src/store/rules/screenPaths.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import { LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import { router } from "#src/ui/navigation/router.ts";
import type { AdminModule } from "../../rules/hub/adminModules.ts";
import { resolveMoreRolePolicy, resolveMoreWorkspaceView } from "../../rules/hub/moreView.ts";
import { type AccountPanelId, AccountSection } from "../account/AccountSection.tsx";
import { DangerZone } from "../account/DangerZone.tsx";
import { BrandCard } from "./BrandCard.tsx";
import { HubFooter } from "./HubFooter.tsx";
import { HubPane } from "./HubPane.tsx";
import { ModuleGroups } from "./ModuleGroups.tsx";
import styles from "./MoreScreen.module.css";
import { useAdminModules } from "./useAdminModules.ts";

/** The way into the back office: on wide windows a module opens beside the list, on narrow ones over it. */
export function MoreScreen() {
  const state = useLocalWorkspace();
  const { workspace } = state;
  const wide = useIsTablet();
  // Holds module ids and account panel ids alike, so choosing one kind replaces the other.
  const [chosen, setChosen] = useState<AdminModuleId | AccountPanelId | null>(null);
  // On a narrow window nothing counts as selected, but the choice stays in state and shows again
  // once the window is wide.
  const selected = wide ? chosen : null;

  const view = resolveMoreWorkspaceView(state);
  // Without a session the fallback role decides the modules and the policy.
  const role = getCurrentLocalSession()?.role ?? NO_SESSION_FALLBACK_ROLE;
  const modules = useAdminModules(role, workspace?.organization.id);
  // Needs the filtered modules, since it goes by how many are left for this role.
  const policy = resolveMoreRolePolicy({ role, ready: view.ready, adminModuleCount: modules.length });

  // A wide window only records the id and the pane follows. A narrow one navigates, and leads to
  // the device claim instead of the module while the view isn't ready.
  function open(module: AdminModule): void {
    if (wide) setChosen(module.id);
    else router.push(view.ready ? module.route : "/device-claim");
  }

  return (
    <div className={styles.hub}>
      <div className={styles.list}>
        <Screen header={<ScreenHeader title={policy.title} subtitle={policy.subtitle} />}>
          {view.status === "loading" ? (
            <LoadingPanel
              title="Cargando administración"
              message="Preparando los datos locales del restaurante."
            />
          ) : (
            <>
              <BrandCard view={view} hasModules={policy.showAdminNavigation} />
              <ModuleGroups modules={modules} selectedId={selected} onOpen={open} />
              <AccountSection
                title={policy.accountSectionTitle}
                workspace={workspace}
                selectedId={selected}
                onSelect={setChosen}
              />
              <DangerZone restaurantName={view.organizationName} policy={policy} />
              <HubFooter />
            </>
          )}
        </Screen>
      </div>
      {wide && (
        <div className={styles.pane}>
          <HubPane selectedId={selected} modules={modules} workspace={workspace} />
        </div>
      )}
    </div>
  );
}
