/*
 * Gets an image from the camera or the gallery and hands it to `onImage`. Both ways first clear
 * the sheet's old messages, then check that the device offers the picker, and report trouble
 * through `setError`. The gallery answers within one call, whereas the camera needs a sheet, which
 * the caller renders from `camera`.
 */
import { useState } from "react";
import { isCameraAvailable, isPermissionRefusal } from "#src/ui/pictures/camera.ts";
import { isPicturePickerAvailable, pickPicture } from "#src/ui/pictures/pickPicture.ts";
import type { ProductConfiguration } from "./useProductConfiguration.ts";

const PHOTO_QUALITY = 0.8;
const NO_PICKER =
  "No se pudo abrir la camara/galeria. Si actualizaste la app, requiere un build nativo nuevo.";

/** The two ways to come by an image. `camera` holds the props of the camera's sheet while it is open. */
export function useImageChoice(
  { clearMessages, setError }: ProductConfiguration,
  onImage: (image: Blob) => unknown,
) {
  const [cameraOpen, setCameraOpen] = useState(false);
  const onClose = () => setCameraOpen(false);

  function openCamera(): void {
    clearMessages();
    if (isCameraAvailable()) setCameraOpen(true);
    else setError(NO_PICKER);
  }

  async function openGallery(): Promise<void> {
    clearMessages();
    if (!isPicturePickerAvailable()) return setError(NO_PICKER);
    // A rejection becomes a message here. Without an image nothing is handed on.
    const image = await pickPicture().catch(() => setError("No se pudo abrir la galeria."));
    if (image) onImage(image);
  }

  function onPhoto(photo: Blob): void {
    onClose();
    onImage(photo);
  }

  // Closes the camera sheet first, then tells a refused permission, which the user can grant, from
  // other failures.
  function onFailure(error: unknown): void {
    onClose();
    setError(
      isPermissionRefusal(error) ? "Autoriza la camara para tomar la foto." : "No se pudo abrir la camara.",
    );
  }

  // While the camera is closed `camera` is false, so the caller can test it before passing the
  // props on.
  return {
    openCamera,
    openGallery,
    camera: cameraOpen && { quality: PHOTO_QUALITY, onPhoto, onFailure, onClose },
  };
}
