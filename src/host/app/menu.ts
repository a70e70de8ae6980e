/*
 * Builds the menu bar out of the host's state at the time of the call. Nothing here watches that
 * state, so whoever changes updateReadyVersion must call buildMenu again. The items that run a
 * host action are made by actionItem, which catches their failures; those with a role leave the
 * work to the shell.
 */
import { logBluetoothPrinters, printTestTicket, testSaveAs } from "../development/menuActions.ts";
import { messageOf } from "../errors.ts";
import type { MenuItem, ShellMenu } from "../shell/dialogs.ts";
import { RESTART_LABEL, restartToUpdate } from "../updates/restartToUpdate.ts";
import { type Host, liveWindow } from "./host.ts";

const SEPARATOR: MenuItem = { type: "separator" };

const RELOAD_ITEMS: MenuItem[] = [
  { label: "Recargar", role: "reload", accelerator: "CmdOrCtrl+R" },
  { label: "Forzar recarga", role: "forceReload", accelerator: "CmdOrCtrl+Shift+R" },
];

/** Builds the whole menu bar from the current state, replacing the previous one. */
export function buildMenu(host: Host): void {
  host.shell.setMenu(host.isDev ? [mainMenu(host), developmentMenu(host)] : [mainMenu(host)]);
}

function mainMenu(host: Host): ShellMenu {
  // Null until an update is ready. With 1.3.0 ready, the restart item ends in "(v1.3.0)" and a
  // separator follows it.
  const version = host.updateReadyVersion;
  return {
    label: "Tolmar",
    submenu: [
      ...(host.isDev ? RELOAD_ITEMS : []),
      ...(version ? [actionItem(host, `${RESTART_LABEL} (v${version})`, restartToUpdate), SEPARATOR] : []),
      { label: "Pantalla completa", role: "togglefullscreen" },
      SEPARATOR,
      { label: "Salir", role: "quit" },
    ],
  };
}

function developmentMenu(host: Host): ShellMenu {
  return {
    label: "Desarrollo",
    submenu: [
      actionItem(host, "Imprimir ticket de prueba…", printTestTicket),
      actionItem(host, "Listar impresoras Bluetooth", logBluetoothPrinters),
      actionItem(host, "Probar Guardar como…", testSaveAs),
      SEPARATOR,
      { label: "Herramientas de desarrollo", role: "toggleDevTools", accelerator: "F12" },
      { label: "Abrir carpeta de datos", click: () => host.shell.openFolder(host.dataFolder) },
    ],
  };
}

/** No menu action stops the application: a failure that it didn't report itself is shown in a box. */
function actionItem(host: Host, label: string, action: (host: Host) => Promise<void>): MenuItem {
  // The window is looked up when the failure comes, not when the menu is built, since it may have
  // closed in between; the box then gets null as its window.
  const report = (error: unknown) =>
    host.shell.dialogs.showMessage(liveWindow(host), { type: "error", message: messageOf(error) });
  return { label, click: () => action(host).catch(report) };
}
