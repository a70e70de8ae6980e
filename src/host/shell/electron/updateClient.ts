// A CommonJS package whose `autoUpdater` is a getter, which a named import would not find.
import electronUpdater from "electron-updater";
import type { UpdateClient } from "../updateClient.ts";

export function createUpdateClient(): UpdateClient {
  const { autoUpdater } = electronUpdater;
  return {
    configure(settings, events) {
      Object.assign(autoUpdater, settings);
      autoUpdater.on("checking-for-update", events.checking);
      autoUpdater.on("update-available", ({ version }) => events.available(version));
      autoUpdater.on("update-not-available", ({ version }) => events.notAvailable(version));
      autoUpdater.on("download-progress", ({ percent }) => events.progress(percent));
      autoUpdater.on("error", events.error);
      autoUpdater.on("update-downloaded", ({ version }) => events.downloaded(version));
    },
    async check() {
      // A download that fails rejects a promise of its own.
      const result = await autoUpdater.checkForUpdates();
      await result?.downloadPromise;
    },
    quitAndInstall: () => autoUpdater.quitAndInstall(true, true),
  };
}
