/*
 * Takes a receipt photo with the shared camera sheet and hands it over as text, closing
 * afterwards.
 */
import { bytesToBase64 } from "#src/lib/base64.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { CameraSheet } from "#src/ui/pictures/CameraSheet.tsx";

const JPEG_QUALITY = 0.6;

interface ReceiptCameraProps {
  /** As a `data:` address, so that the photo is stored, and encrypted, with its expense. */
  onPhoto(uri: string): unknown;
  onClose(): unknown;
}

export function ReceiptCamera({ onPhoto, onClose }: ReceiptCameraProps) {
  async function keep(photo: Blob): Promise<void> {
    // The blob has to be read in full before it can be encoded, so `onPhoto` runs, and the camera
    // closes, only after that.
    onPhoto(`data:${photo.type};base64,${bytesToBase64(new Uint8Array(await photo.arrayBuffer()))}`);
    onClose();
  }

  function giveUp(): void {
    // The camera is closed first, so the alert does not wait behind it.
    onClose();
    void showAlert(
      "Sin acceso a la cámara",
      "Actívalo en los ajustes del dispositivo para poder guardar la foto de la nota.",
    );
  }

  return <CameraSheet quality={JPEG_QUALITY} onPhoto={keep} onFailure={giveUp} onClose={onClose} />;
}
