/*
 * Collects a pairing code by typing or by opening the QR scanner, and submits it. It keeps no
 * state: value, error, saving and canSubmit come from the claim, and its inputs call back into it.
 * Without a camera the scan button gives way to a notice, and typing still works.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { isCameraAvailable } from "#src/ui/pictures/camera.ts";
import { PAIRING_CODE_LENGTH } from "../../rules/setup/pairingCode.ts";
import { CodeBoxes } from "../parts/CodeBoxes.tsx";
import type { DeviceClaim } from "./useDeviceClaim.ts";

export function PairingForm({ claim }: { claim: DeviceClaim }) {
  // While saving, the boxes and the scan button are locked, so the code can't change under a
  // running request. The error marks the boxes and supplies the notice's text.
  return (
    <Stack>
      <CodeBoxes
        value={claim.code}
        length={PAIRING_CODE_LENGTH}
        boxesLabel="Capturar código de vinculación"
        inputLabel={`Código de ${PAIRING_CODE_LENGTH} caracteres`}
        disabled={claim.saving}
        error={claim.error !== null}
        onChangeText={claim.type}
      />
      <Muted align="center" style={{ marginBottom: 8 }}>
        Solo mayúsculas y números, sin I, O, 0, 1.
      </Muted>
      <Notice tone="danger">{claim.error}</Notice>
      {isCameraAvailable() ? (
        <Button
          full
          variant="secondary"
          icon="qr"
          label="Escanear QR"
          disabled={claim.saving}
          onPress={() => claim.setScanning(true)}
        />
      ) : (
        <Notice tone="warning">
          El escáner QR no está disponible en esta versión de la app. Mientras tanto, captura el código.
        </Notice>
      )}
      <Button
        full
        size="lg"
        label="Vincular equipo"
        busy={claim.saving}
        disabled={!claim.canSubmit}
        onPress={claim.submit}
      />
    </Stack>
  );
}
