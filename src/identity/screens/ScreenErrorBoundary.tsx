/*
 * Catches an error thrown while rendering the children, reports it and shows a panel in their
 * place. React first derives the failed state, which switches the render to the panel, and then
 * calls `componentDidCatch` for the report. From the panel the user can render the same children
 * again or leave the screen.
 */
import { Component, type ReactNode } from "react";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ErrorPanel } from "#src/ui/display/StatePanel.tsx";
import { raiseGlobalError } from "#src/ui/globalErrorHook.ts";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { topEntry } from "#src/ui/navigation/navigationState.ts";
import { navigation, router } from "#src/ui/navigation/router.ts";
import { PUBLIC_ORDERING_PATH } from "#src/ui/navigation/routes.ts";
import { getDefaultTabRouteForRole } from "../rules/roleAccess.ts";
import { lockToPinScreen } from "./pinScreenNavigation.ts";

interface BoundaryProps {
  /** It holds the whole application rather than one screen. */
  fatal?: boolean;
  children: ReactNode;
}

/** Only an employee's way back leads to the tabs: a first screen of any other kind is a gate. */
function leaveBrokenScreen(): void {
  const role = getCurrentLocalSession()?.role;
  // History comes first, then the role's default tab when the tabs exist; without a session there
  // is no role, so the PIN screen is the last resort.
  if (router.canGoBack()) router.back();
  else if (role && navigation.get().tabs.length > 0) router.reset(getDefaultTabRouteForRole(role));
  else lockToPinScreen();
}

export class ScreenErrorBoundary extends Component<BoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown): void {
    raiseGlobalError(error, this.props.fatal);
  }

  retry = () => this.setState({ failed: false });

  leave = () => {
    // Navigation goes before clearing the flag, which would otherwise render the broken children
    // again first.
    leaveBrokenScreen();
    this.retry();
  };

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children;
    // Customers get only the retry, since leaving could end at the employees' PIN screen.
    const isCustomer = topEntry(navigation.get()).path === PUBLIC_ORDERING_PATH;
    return (
      <Screen>
        <ErrorPanel
          title="No se pudo mostrar esta pantalla"
          message="Lo que ya estaba guardado sigue a salvo."
          onRetry={this.retry}
        >
          {!isCustomer && <Button label="Volver" onPress={this.leave} />}
        </ErrorPanel>
      </Screen>
    );
  }
}
