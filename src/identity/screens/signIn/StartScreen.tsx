/*
 * Chooses what the application opens with from the state of the local workspace. A ready one gives
 * the PIN screen, an empty one leads to the welcome route, and an error offers a retry or a new
 * pairing. Any other state shows the splash.
 */
import { useEffect } from "react";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import { invalidateLocalWorkspaceState } from "#src/store/workspace/workspaceState.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { LogoMark } from "#src/ui/display/LogoMark.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { ErrorPanel } from "#src/ui/display/StatePanel.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import { CenteredColumn } from "../parts/BrandPanes.tsx";
import { EmployeePinScreen } from "./EmployeePinScreen.tsx";
import { askToReset } from "./ResetDeviceLink.tsx";

/** Where the application starts: the PIN screen, once the device is known to hold a restaurant. */
export function StartScreen() {
  const state = useLocalWorkspace();
  const { returnTo } = useRouteParams();

  // Navigation is a side effect and cannot run during render. Until it takes place, the empty
  // state falls through to the splash below.
  useEffect(() => {
    if (state.status === "empty") router.replace("/welcome");
  }, [state.status]);

  if (state.status === "ready") return <EmployeePinScreen workspace={state.workspace} returnTo={returnTo} />;
  return (
    <CenteredColumn>
      {state.status === "error" ? <OpenFailure error={state.error} /> : <Splash />}
    </CenteredColumn>
  );
}

function Splash() {
  return (
    <Stack align="center" role="status" aria-label="Cargando">
      <LogoMark />
      <Spinner size={26} color="accent" />
    </Stack>
  );
}

/** Pairing empties the device, and what could not be opened may hold sales that nobody else has. */
async function pairAnew(): Promise<void> {
  // A yes only opens the pairing screen. Unlike the reset link, this function wipes nothing
  // itself.
  if (await askToReset()) router.replace("/device-claim");
}

/**
 * A null or empty error gets a fixed message, so the panel is not left without an explanation.
 */
function OpenFailure({ error }: { error: string | null }) {
  return (
    <>
      <ErrorPanel
        compact
        title="No pudimos abrir la app"
        message={error || "No se pudo abrir la base local."}
      />
      <Button full label="Reintentar" onPress={invalidateLocalWorkspaceState} />
      <Button full variant="secondary" label="Vincular dispositivo" onPress={pairAnew} />
    </>
  );
}
