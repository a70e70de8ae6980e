/*
 * Fills the pane beside the hub's list with whatever is selected there. The two account panels are
 * matched by id first, then the modules passed in, and anything else gives the empty panel. A
 * module's screen is fetched on demand inside an error boundary.
 */
import type { ComponentType } from "react";
import { ScreenErrorBoundary } from "#src/identity/screens/ScreenErrorBoundary.tsx";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { EmbeddedModuleProvider } from "#src/ui/layout/EmbeddedModule.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import type { AdminModule } from "../../rules/hub/adminModules.ts";
import { BiometricPanel } from "../account/BiometricView.tsx";
import { ProfilePanel } from "../account/ProfileView.tsx";
import { EMBEDDED_SCREENS } from "./embeddedScreens.ts";

interface HubPaneProps {
  selectedId: string | null;
  modules: readonly AdminModule[];
  workspace: Workspace | null;
}

export function HubPane({ selectedId, modules, workspace }: HubPaneProps) {
  if (selectedId === "profile") return <ProfilePanel />;
  if (selectedId === "biometric") return <BiometricPanel workspace={workspace} />;

  // A null selection matches nothing, and neither does an id that is no longer in the list, so
  // both end in the empty panel.
  const module = modules.find(({ id }) => id === selectedId);
  if (!module) {
    return (
      <Screen centered>
        <EmptyPanel
          icon="menu"
          title="Selecciona una opción"
          message="Elige una herramienta de la izquierda para verla aquí."
        />
      </Screen>
    );
  }
  // The key remounts the whole subtree for another module. EmbeddedScreen loads with an empty
  // dependency list, so without the key it would have no changed dependency to load by.
  return (
    <EmbeddedModuleProvider key={module.id}>
      <ScreenErrorBoundary>
        <EmbeddedScreen fetchScreen={EMBEDDED_SCREENS[module.id]} />
      </ScreenErrorBoundary>
    </EmbeddedModuleProvider>
  );
}

function EmbeddedScreen({ fetchScreen }: { fetchScreen(): Promise<ComponentType> }) {
  const { state, data: Module } = useLoad(fetchScreen, [], { onFocus: false });
  // Thrown again during render because an error boundary doesn't catch a rejected promise.
  if (state.status === "error") throw new Error(state.error);
  return Module && <Module />;
}
