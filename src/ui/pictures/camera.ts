export function isCameraAvailable(): boolean {
  return typeof navigator.mediaDevices?.getUserMedia === "function";
}

export function isPermissionRefusal(error: unknown): boolean {
  return error instanceof DOMException && error.name === "NotAllowedError";
}

/** Asks for the permission when it has to. The camera stays on until `closeCamera`. */
export function openCamera(): Promise<MediaStream> {
  return navigator.mediaDevices.getUserMedia({ video: { facingMode: "environment" } });
}

export function closeCamera(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/** The frame that `video` shows, as a JPEG of a quality between 0 and 1. */
export async function captureFrame(video: HTMLVideoElement, quality: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(video.videoWidth, video.videoHeight);
  canvas.getContext("2d")?.drawImage(video, 0, 0);
  return canvas.convertToBlob({ type: "image/jpeg", quality });
}
