/*
 * Covers the screen with the camera picture and reports the text of a scanned QR code through
 * onScan. useQrScanner owns the camera and its state; the component picks between the live view
 * and an explanation of why there is none. Both views can be closed, which returns to typing the
 * code.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Modal } from "#src/ui/overlays/Modal.tsx";
import { CenteredColumn } from "../parts/BrandPanes.tsx";
import styles from "./QrScannerOverlay.module.css";
import { type ScannerState, useQrScanner } from "./useQrScanner.ts";

export function QrScannerOverlay({ onScan, onClose }: { onScan(text: string): void; onClose(): void }) {
  const { video, state, askAgain } = useQrScanner(onScan);
  // This test also narrows the state's type to what Obstacle accepts.
  if (state.status === "denied" || state.status === "unavailable") {
    return (
      <Modal accessibilityLabel="Escanear QR" className={styles.obstacle} onClose={onClose}>
        <CenteredColumn>
          <Obstacle state={state} onAskAgain={askAgain} />
          <Button full variant="secondary" label="Capturar código manualmente" onPress={onClose} />
        </CenteredColumn>
      </Modal>
    );
  }
  // The video element is rendered during "starting" too, because the camera stream needs an
  // element to play in before the picture can be live. Muted and playsInline let browsers start it
  // without a tap and keep phones from opening it full screen.
  return (
    <Modal accessibilityLabel="Escanear QR" className={styles.camera} onClose={onClose}>
      <video ref={video} className={styles.picture} muted playsInline />
      <div className={styles.aim}>
        {state.status === "starting" ? (
          <Spinner size={32} color="white" />
        ) : (
          <>
            <div className={styles.frame} />
            <Text size={16} weight={600} color="white" align="center">
              Apunta al QR de la otra tablet o del panel web
            </Text>
          </>
        )}
        <Button
          variant="secondary"
          label="Cancelar"
          accessibilityLabel="Cancelar escaneo"
          onPress={onClose}
        />
      </div>
    </Modal>
  );
}

type ObstacleProps = {
  /**
   * Extract ties this to ScannerState, so canAskAgain and reason keep the types the hook gives
   * them.
   */
  state: Extract<ScannerState, { status: "denied" | "unavailable" }>;
  onAskAgain(): void;
};

function Obstacle({ state, onAskAgain }: ObstacleProps) {
  // The button appears only if asking again can help; after a refusal that must be undone in the
  // system's settings, the text alone remains.
  if (state.status === "denied") {
    return (
      <>
        <EmptyPanel
          compact
          icon="warning"
          tone="warning"
          title="Permiso de cámara denegado"
          message="Para escanear el QR habilita la cámara desde Ajustes del sistema, o regresa y captura el código manualmente."
        />
        {state.canAskAgain && <Button full label="Pedir permiso" onPress={onAskAgain} />}
      </>
    );
  }
  // What is left is "unavailable"; its technical reason, when there is one, goes in small print
  // below the advice.
  return (
    <EmptyPanel
      compact
      icon="warning"
      tone="warning"
      title="Escáner QR no disponible"
      message="Revisa que el equipo tenga cámara, o actualiza la app a otra versión. Mientras tanto, captura el código."
    >
      {state.reason && (
        <Muted size={10} style={{ fontFamily: "monospace" }}>
          {state.reason}
        </Muted>
      )}
    </EmptyPanel>
  );
}
