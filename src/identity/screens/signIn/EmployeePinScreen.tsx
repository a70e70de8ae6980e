/*
 * Shows the PIN screen of a workspace in one of two arrangements. The window size and the bottom
 * safe area give a layout, and that layout's padding helps to give the scale of the keypad. One
 * entry block is built from them and then placed beside a brand panel on a tablet held wide, or
 * under the logo and names in any other window. Signing in is left to a hook, whose result is
 * handed down to the entry controls.
 */
import { buildSetting } from "#src/store/buildSettings.ts";
import { findWorkspaceBranch, type Workspace } from "#src/store/rules/workspace.ts";
import { useConnectivity } from "#src/ui/connectivity/ConnectivityProvider.tsx";
import { LogoMark } from "#src/ui/display/LogoMark.tsx";
import { Display, Muted, SectionLabel, Text } from "#src/ui/display/Text.tsx";
import { PLATFORM } from "#src/ui/layout/insets.ts";
import { isTabletDevice } from "#src/ui/layout/metrics.ts";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { useBottomSafeSpacing, useWindowSize } from "#src/ui/layout/viewport.ts";
import { describeDeviceFooter } from "../../rules/signIn/pinScreen.ts";
import { BrandPanes, CenteredColumn, LogoTile } from "../parts/BrandPanes.tsx";
import { PinEntry } from "./PinEntry.tsx";
import { ResetDeviceLink } from "./ResetDeviceLink.tsx";
import { type PinScale, resolvePinScale, resolveStartupScreenLayout } from "./startupLayout.ts";
import { usePinSignIn } from "./usePinSignIn.ts";

const LOW_WINDOW_HEIGHT = 700;

export function EmployeePinScreen({ workspace, returnTo }: { workspace: Workspace; returnTo?: string }) {
  const signIn = usePinSignIn(workspace, returnTo);
  const { width, height } = useWindowSize();
  const safeAreaBottom = useBottomSafeSpacing().systemBottom;
  const layout = resolveStartupScreenLayout({
    screen: "pin",
    screenHeight: height,
    platform: PLATFORM,
    safeAreaBottom,
  });
  // The scale needs the padding of the layout, so the layout has to be resolved first.
  const scale = resolvePinScale(width, height, layout.pad);

  const { name } = workspace.organization;
  const branch = findWorkspaceBranch(workspace);
  // A workspace whose branch is not found still opens the screen, with a line saying that the
  // device has none.
  const branchLine = branch ? `Sucursal ${branch.name}` : "Dispositivo sin sucursal";
  const isTablet = isTabletDevice(width, height);

  // Both arrangements use this same element. The tablet gets a header and a footer here, while a
  // phone has its instruction and device name under the title.
  const entry = (
    <Stack align="center" gap={layout.margin} style={{ paddingBottom: layout.bottomMargin - layout.margin }}>
      {isTablet && <EntryHeader scale={scale} />}
      <PinEntry signIn={signIn} scale={scale} />
      <Stack align="center" gap={2}>
        <ResetDeviceLink disabled={signIn.busy} />
        {isTablet && <DeviceFooter name={workspace.device?.name} />}
      </Stack>
    </Stack>
  );

  // Both conditions must hold: a phone on its side and a square tablet window, where width equals
  // height, get the stacked arrangement.
  if (isTablet && width > height) {
    // The title shrinks on a low window to leave room for the rest: a height of 699 gives size 34,
    // and 700 gives 44.
    const brand = (
      <Stack gap={8}>
        <Display as="h1" lines={4} color="white" size={height < LOW_WINDOW_HEIGHT ? 34 : 44}>
          {name}
        </Display>
        <Text size={20} weight={700}>
          {branchLine}
        </Text>
        <Text size={17}>Ingresa tu PIN para comenzar tu turno.</Text>
      </Stack>
    );
    return (
      <BrandPanes brand={brand} contentShare={1.15} maxWidth={scale.blockWidth}>
        {entry}
      </BrandPanes>
    );
  }

  // On a phone, a device name that is missing or blank after trimming is replaced by a fixed word,
  // so the line never begins with the dash.
  return (
    <CenteredColumn maxWidth={scale.blockWidth}>
      <Stack align="center" gap={6}>
        {isTablet ? <LogoTile /> : <LogoMark size={layout.logoSize} marginBottom={4} />}
        <Display
          as="h1"
          lines={3}
          align="center"
          size={layout.title.fontSize}
          style={{ lineHeight: `${layout.title.lineHeight}px` }}
        >
          {name}
        </Display>
        <Text weight={700} color="brandTx" align="center">
          {branchLine}
        </Text>
        {!isTablet && (
          <Muted align="center">
            {workspace.device?.name.trim() || "Tolmar"} - Ingresa tu PIN de empleado
          </Muted>
        )}
      </Stack>
      {entry}
    </CenteredColumn>
  );
}

function EntryHeader({ scale }: { scale: PinScale }) {
  return (
    <Stack align="center" gap={2}>
      <SectionLabel size={scale.captionFont} color="brandTx" style={{ margin: 0 }}>
        Acceso de empleados
      </SectionLabel>
      <Text size={scale.instructionFont} color="ink2">
        Ingresa tu PIN para comenzar tu turno
      </Text>
    </Stack>
  );
}

/**
 * The pre-wrap style keeps the line breaks and repeated spaces that the described text may hold,
 * which a browser would otherwise collapse.
 */
function DeviceFooter({ name }: { name?: string }) {
  const offline = useConnectivity();
  const version = buildSetting("VITE_APP_VERSION");
  return (
    <Muted size={11} align="center" style={{ whiteSpace: "pre-wrap" }}>
      {describeDeviceFooter({ name, offline, version })}
    </Muted>
  );
}
