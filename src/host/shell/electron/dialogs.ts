/*
 * Shows the host's boxes, save dialog and notifications through Electron, attached to the native
 * window of the given parent where there is one.
 */
import { dialog, Notification } from "electron";
import type { ShellDialogs } from "../dialogs.ts";
import { nativeWindowOf } from "./appWindow.ts";

export const electronDialogs: ShellDialogs = {
  async showMessage(parent, box) {
    const window = nativeWindowOf(parent);
    // The parent is an optional first argument in Electron, so without a window it must be left
    // out.
    const { response } = await (window ? dialog.showMessageBox(window, box) : dialog.showMessageBox(box));
    return response;
  },

  showMessageBlocking: (box) => dialog.showMessageBoxSync(box),

  showErrorBlocking: (title, text) => dialog.showErrorBox(title, text),

  async chooseSavePath(parent, options) {
    const window = nativeWindowOf(parent);
    const choice = await (window ? dialog.showSaveDialog(window, options) : dialog.showSaveDialog(options));
    // `canceled` decides, because a cancelled dialog still carries a `filePath`, an empty one.
    return choice.canceled ? null : choice.filePath;
  },

  notify(title, body) {
    if (Notification.isSupported()) new Notification({ title, body }).show();
  },
};
