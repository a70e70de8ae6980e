import { wait } from "#src/lib/wait.ts";
import { closeCamera, openCamera } from "#src/ui/pictures/camera.ts";

const FRAME_INTERVAL_MS = 150;

/** False after a refusal that only the system's settings can undo. */
export async function canAskForCamera(): Promise<boolean> {
  const permission = await navigator.permissions.query({ name: "camera" }).catch(() => null);
  return permission?.state !== "denied";
}

/**
 * Shows the camera in `video` until it sees a QR code, whose text it answers; null when `signal`
 * stops it first. The camera is off again whichever way it ends.
 */
export async function scanQrCode(video: HTMLVideoElement, signal: AbortSignal, onLive: () => void) {
  const { default: decodeQr } = await import("qr/decode.js");
  const stream = await openCamera();
  try {
    if (signal.aborted) return null;
    video.srcObject = stream;
    await video.play();
    onLive();

    const canvas = new OffscreenCanvas(0, 0);
    while (!signal.aborted) {
      const text = readFrame(video, canvas, decodeQr);
      if (text !== null) return text;
      await wait(FRAME_INTERVAL_MS);
    }
    return null;
  } finally {
    closeCamera(stream);
  }
}

function readFrame(video: HTMLVideoElement, canvas: OffscreenCanvas, decode: (image: ImageData) => string) {
  canvas.width = video.videoWidth;
  canvas.height = video.videoHeight;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  try {
    context?.drawImage(video, 0, 0);
    return context ? decode(context.getImageData(0, 0, canvas.width, canvas.height)) : null;
  } catch {
    // The decoder throws for every frame without a readable code.
    return null;
  }
}
