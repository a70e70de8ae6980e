/*
 * Shows the live camera in a form sheet and hands over one JPEG when the form is submitted.
 * Mounting opens the stream and attaches it to the video element, whose playing event enables the
 * submit button. Submitting captures the current frame, and unmounting stops the stream.
 */
import { useEffect, useRef, useState } from "react";
import { useStableCallback } from "../hooks/useStableCallback.ts";
import { FormSheet } from "../overlays/FormSheet.tsx";
import styles from "./CameraSheet.module.css";
import { captureFrame, closeCamera, openCamera } from "./camera.ts";

interface CameraSheetProps {
  /** Of the JPEG, between 0 and 1. */
  quality: number;
  onPhoto(photo: Blob): unknown;
  /** The camera was refused (see `isPermissionRefusal`) or does not work. */
  onFailure(error: unknown): unknown;
  onClose(): unknown;
}

/** A viewfinder for one photo. The camera is on while the sheet is mounted. */
export function CameraSheet({ quality, onPhoto, onFailure, onClose }: CameraSheetProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [ready, setReady] = useState(false);
  // The effect below depends on this function, so a new identity on each render would close and
  // reopen the camera.
  const fail = useStableCallback(onFailure);

  useEffect(() => {
    let mounted = true;
    const opening = openCamera();
    opening.then(
      (stream) => {
        if (mounted && video.current) video.current.srcObject = stream;
      },
      (error) => mounted && fail(error),
    );
    return () => {
      mounted = false;
      // Waiting on the promise also stops a stream that is granted only after the sheet has gone.
      // The empty handler keeps a refused camera from surfacing as an unhandled rejection.
      opening.then(closeCamera, () => {});
    };
  }, [fail]);

  function shoot(): void {
    if (!ready || !video.current) return;
    // Blocks a second shot while the frame is encoded; only another playing event enables the
    // button again.
    setReady(false);
    captureFrame(video.current, quality).then(onPhoto, onFailure);
  }

  return (
    <FormSheet
      title="Cámara"
      maxWidth={640}
      submitLabel="Tomar foto"
      submitDisabled={!ready}
      onSubmit={shoot}
      onClose={onClose}
    >
      <video
        ref={video}
        className={styles.viewfinder}
        autoPlay
        muted
        playsInline
        onPlaying={() => setReady(true)}
      />
    </FormSheet>
  );
}
