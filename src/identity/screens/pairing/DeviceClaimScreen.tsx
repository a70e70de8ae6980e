/*
 * Lays out the screen that links this device by a code, in one of three arrangements chosen by
 * window size and orientation. useDeviceClaim is called once at the top, and its result is shared
 * by the form and the scanner overlay. A scan and typed text therefore end up in the same claim.
 */
import { webPanelAddress } from "#src/store/api/website.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Display, Text } from "#src/ui/display/Text.tsx";
import { BackChip } from "#src/ui/headers/HeaderButtons.tsx";
import { isTabletDevice } from "#src/ui/layout/metrics.ts";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { useWindowSize } from "#src/ui/layout/viewport.ts";
import { goBackOr, router } from "#src/ui/navigation/router.ts";
import { BrandPanes, CenteredColumn } from "../parts/BrandPanes.tsx";
import { PairingForm } from "./PairingForm.tsx";
import { QrScannerOverlay } from "./QrScannerOverlay.tsx";
import { type DeviceClaim, useDeviceClaim } from "./useDeviceClaim.ts";

/** Links this device to a branch with a code that was generated elsewhere. */
export function DeviceClaimScreen() {
  const claim = useDeviceClaim();
  // The overlay is mounted only while scanning is on, over a layout that stays in place below.
  return (
    <>
      <ClaimLayout claim={claim} />
      {claim.scanning && (
        <QrScannerOverlay onScan={claim.acceptScan} onClose={() => claim.setScanning(false)} />
      )}
    </>
  );
}

function ClaimLayout({ claim }: { claim: DeviceClaim }) {
  const { width, height } = useWindowSize();
  // These three pieces are built once and placed by whichever layout applies. Turning a tablet
  // changes the parent and remounts the form, but the typed code survives because it lives in the
  // claim above.
  const form = <PairingForm claim={claim} />;
  const back = (
    <Row>
      <BackChip label="Volver" onPress={() => goBackOr(router, "/welcome")} />
    </Row>
  );
  // Disabled while the claim is saving, so the owner can't start a sign-up in the middle of a
  // pairing.
  const signUp = (
    <Button
      variant="link"
      disabled={claim.saving}
      style={{ alignSelf: "center" }}
      onPress={() => router.push("/onboarding")}
    >
      <Text color="ink3" weight={500}>
        ¿Nuevo en Tolmar?
      </Text>{" "}
      Crea tu cuenta
    </Button>
  );

  if (!isTabletDevice(width, height)) {
    return (
      <Screen header={back}>
        <div style={{ flex: 2 }} />
        <Introduction />
        {form}
        <div style={{ flex: 3 }} />
        {signUp}
      </Screen>
    );
  }
  // Past this point the device counts as a tablet. One of 1280 by 800 gets the brand panes, 800 by
  // 1280 the centred column, and so does an exactly square window.
  if (width > height) {
    return (
      <BrandPanes brand={<Introduction onBrand />}>
        {back}
        {form}
        {signUp}
      </BrandPanes>
    );
  }
  return (
    <CenteredColumn>
      {back}
      <Introduction />
      {form}
      {signUp}
    </CenteredColumn>
  );
}

/**
 * onBrand switches to larger white text for the brand pane; the other two layouts use the default.
 */
function Introduction({ onBrand = false }: { onBrand?: boolean }) {
  return (
    <Stack gap={10} style={{ maxWidth: onBrand ? 460 : undefined }}>
      <Display as="h1" size={onBrand ? 40 : 28} color={onBrand ? "white" : "ink1"}>
        Vincula este equipo
      </Display>
      <Text as="p" size={onBrand ? 18 : 14} color={onBrand ? "white" : "ink2"} style={{ lineHeight: 1.45 }}>
        El código lo genera un equipo ya vinculado (Más → Dispositivos) o el panel web: {webPanelAddress()} →
        Sucursales → Dispositivos → Vincular. Aparece como QR + 6 caracteres.
      </Text>
    </Stack>
  );
}
