/*
 * Offers to empty the device and pair it again. Pressing the link runs the question, the wipe and
 * the move to the pairing screen as one action, with wording for a failure alert. The question
 * stands apart from the wipe, so it can also be asked where nothing is wiped yet.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { router } from "#src/ui/navigation/router.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { wipeAllLocalData } from "../../data/deviceWipe.ts";
import styles from "./ResetDeviceLink.module.css";

/** The question before anything that costs the device its data, unsent sales included. */
export function askToReset(): Promise<boolean> {
  return askConfirmation({
    title: "Restablecer dispositivo",
    message:
      "Se borrarán todos los datos locales (workspace, PIN, sesión) y tendrás que vincular este dispositivo " +
      "a un restaurante de nuevo. Esta acción no se puede deshacer.",
    confirmLabel: "Restablecer",
    destructive: true,
  });
}

async function confirmAndReset(): Promise<void> {
  // A refusal ends the action quietly, with the data and the screen as they were.
  if (!(await askToReset())) return;
  // Navigation waits for the wipe, so one that throws does not lead on to pairing.
  await wipeAllLocalData();
  router.replace("/device-claim");
}

export function ResetDeviceLink({ disabled }: { disabled: boolean }) {
  const { run } = useAction();
  const reset = () =>
    run(confirmAndReset, { alertTitle: "No se pudo restablecer", fallbackError: "Intenta de nuevo." });
  return (
    <div className={styles.corner}>
      <Muted size={12}>¿Este dispositivo pertenece a otra sucursal?</Muted>
      <Button variant="link" size="sm" label="Restablecer dispositivo" disabled={disabled} onPress={reset} />
    </div>
  );
}
