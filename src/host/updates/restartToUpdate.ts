/*
 * Asks whether to restart now and calls the updater only when the first button is chosen.
 */
import { type Host, liveWindow } from "../app/host.ts";

export const RESTART_LABEL = "Reiniciar para actualizar";

/**
 * Both numbers are positions in `buttons` and must change with it. Enter and Escape both lead to
 * `LATER`.
 */
const RESTART_NOW = 0;
const LATER = 1;

export async function restartToUpdate(host: Host): Promise<void> {
  const choice = await host.shell.dialogs.showMessage(liveWindow(host), {
    type: "question",
    title: RESTART_LABEL,
    message: `Se cerrara ${host.build.productName} para instalar la version ${host.updateReadyVersion} y se abrira de nuevo.`,
    detail: "Hazlo fuera de servicio: mientras reinicia la caja no atiende.",
    buttons: ["Reiniciar ahora", "Mas tarde"],
    defaultId: LATER,
    cancelId: LATER,
  });
  if (choice === RESTART_NOW) host.updater?.installDownloadedUpdate();
}
