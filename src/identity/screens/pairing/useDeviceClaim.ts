/*
 * Holds the state of the pairing form and turns a typed or scanned code into a paired device. Both
 * ways meet in one submission that checks the length and runs the pairing as a single action, from
 * which the busy flag and the error are read. The code is first exchanged for a pairing, and only
 * a successful one is finalized on the device before moving to the start route.
 */
import { useState } from "react";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { dismissKeyboard } from "#src/ui/dismissKeyboard.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useHasLeft } from "#src/ui/hooks/useHasLeft.ts";
import { router } from "#src/ui/navigation/router.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { normalizePairingCode, PAIRING_CODE_LENGTH, readPairingQr } from "../../rules/setup/pairingCode.ts";
import { finalizeDevicePairing, pairThisDevice } from "./finalizePairing.ts";

export type DeviceClaim = ReturnType<typeof useDeviceClaim>;

export function useDeviceClaim() {
  const pairing = useAction();
  const [code, setCode] = useState("");
  const [scanning, setScanning] = useState(false);
  const hasLeft = useHasLeft();

  async function pair(pairingCode: string): Promise<void> {
    dismissKeyboard();
    const apiBaseUrl = getDarvoApiBaseUrl();
    const result = await pairThisDevice(apiBaseUrl, pairingCode);
    if (!result.ok) {
      // A code refused as invalid or expired will not work again, so the field is emptied; after
      // another failure it stays for a new try.
      if (result.kind === "invalid_code" || result.kind === "expired_code") setCode("");
      throw new Error(result.message);
    }
    // Whoever went back may be selling again by now, and pairing empties the device.
    if (hasLeft()) return;
    const { pullFailed } = await finalizeDevicePairing({ apiBaseUrl, ...result });
    router.replace("/");
    // The device is already paired at this point, so a failed download is only told and undoes
    // nothing.
    if (pullFailed) {
      void showAlert(
        "Dispositivo vinculado",
        "No pudimos descargar el menú y las mesas (revisa tu conexión). Podrás operar al recuperar internet.",
      );
    }
  }

  function submit(pairingCode: string): void {
    if (pairingCode.length === PAIRING_CODE_LENGTH) {
      void pairing.run(() => pair(pairingCode), { fallbackError: "No se pudo vincular el dispositivo." });
    } else {
      pairing.setError(`Captura el código de ${PAIRING_CODE_LENGTH} caracteres o escanea el QR.`);
    }
  }

  return {
    code,
    error: pairing.error,
    saving: pairing.busy,
    canSubmit: code.length === PAIRING_CODE_LENGTH && !pairing.busy,
    scanning,
    setScanning,
    submit: () => submit(code),
    type(text: string): void {
      setCode(normalizePairingCode(text));
      pairing.setError(null);
    },
    acceptScan(text: string): void {
      setScanning(false);
      const scanned = readPairingQr(text);
      if (scanned) {
        setCode(scanned);
        // The scanned text is passed on directly because code keeps its old value until the next
        // render.
        submit(scanned);
      } else {
        pairing.setError("El QR no contiene un código válido. Intenta de nuevo o captura manualmente.");
      }
    },
  };
}
