import { messageOf } from "../errors.ts";
import type { UpdateClient } from "../shell/updateClient.ts";
import { createLogger } from "./updaterLog.ts";

const FIRST_CHECK_DELAY_MS = 15_000;
const CHECK_INTERVAL_MS = 4 * 60 * 60 * 1000;

export interface AutoUpdater {
  /** Quits, installs and starts again. Does nothing until a version has been downloaded. */
  installDownloadedUpdate(): void;
}

/** Downloads in the background and never restarts by itself: a till in service must not be interrupted. */
export function startAutoUpdater(
  client: UpdateClient,
  logFolder: string,
  onDownloaded: (version: string) => void,
): AutoUpdater {
  const logger = createLogger(logFolder);
  let downloadedVersion: string | null = null;

  function downloaded(version: string): void {
    downloadedVersion = version;
    logger.info(
      `actualizacion ${version} descargada; se instalara al cerrar la app o al reiniciar desde el menu`,
    );
    try {
      onDownloaded(version);
    } catch (error) {
      logger.error(`fallo el aviso de actualizacion: ${messageOf(error)}`);
    }
  }

  function check(): void {
    // The client's error event has logged a failure already.
    if (downloadedVersion === null) client.check().catch(() => {});
  }

  client.configure(
    { logger, autoDownload: true, autoInstallOnAppQuit: true, allowDowngrade: false, allowPrerelease: false },
    {
      checking: () => logger.info("buscando actualizacion"),
      available: (version) => logger.info(`actualizacion disponible: ${version}`),
      notAvailable: (feedVersion) => logger.info(`sin actualizaciones (feed en ${feedVersion})`),
      progress: (percent) => logger.debug(`descarga ${Math.round(percent)}%`),
      error: (error) => logger.error(`error del actualizador: ${messageOf(error)}`),
      downloaded,
    },
  );
  setTimeout(check, FIRST_CHECK_DELAY_MS);
  setInterval(check, CHECK_INTERVAL_MS);

  return {
    installDownloadedUpdate() {
      if (downloadedVersion !== null) client.quitAndInstall();
    },
  };
}
