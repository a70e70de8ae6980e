/*
 * Builds a `DesktopShell` on a local HTTP server instead of real desktop windows. The server
 * starts first, since its port goes into the origin, and the origin into the launch secret; page
 * requests and the window's socket then share that server and secret. Handlers registered through
 * `pages.handle` gather in one map, which is handed to the window. The lifecycle holds the data
 * folder and the event listener in a closure, so `identify` has to run before the lock is
 * requested or the window reports its addresses.
 */
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { BridgeChannel } from "#src/bridge/channels.ts";
import { writeSecretFile } from "#src/host/durableFiles.ts";
import type { KeyCipher } from "#src/host/secrets/keyCipher.ts";
import type {
  BridgeResponder,
  DesktopShell,
  LifecycleEvents,
  ShellLifecycle,
} from "#src/host/shell/desktopShell.ts";
import { APP_VERSION } from "../../scripts/project.ts";
import { createAesCipher } from "./aesCipher.ts";
import { createChromiumPdfRenderer } from "./chromiumPdf.ts";
import { takeInstanceLock } from "./instanceLock.ts";
import { createLaunchSecret } from "./launchSecret.ts";
import { createRequestListener } from "./pageRequests.ts";
import { downloadsFolderOf, type ShellAddresses, type ShellOptions } from "./shellOptions.ts";
import { createSocketWindow } from "./socketWindow.ts";
import { createTerminalDialogs } from "./terminalDialogs.ts";

const LOOPBACK = "127.0.0.1";

/** The desktop for development and tests: pages over HTTP on the loopback address, the bridge over a socket. */
export async function createBrowserShell(
  options: ShellOptions,
  onWindowReady: (addresses: ShellAddresses) => void,
): Promise<DesktopShell> {
  const server = createServer();
  // Port 0 lets the system choose a free port, which can be read only once the server listens.
  await once(server.listen(0, LOOPBACK), "listening");
  const origin = `http://${LOOPBACK}:${(server.address() as AddressInfo).port}`;
  const secret = createLaunchSecret(origin);
  const responders = new Map<BridgeChannel, BridgeResponder>();
  const downloadsFolder = downloadsFolderOf(options.deviceFolder);
  const { lifecycle, dataFolder } = createLifecycle();

  return {
    facts: {
      installed: false,
      appVersion: APP_VERSION,
      shellVersion: "navegador",
      webEngineVersion: "del navegador",
      hostname: options.hostname,
      installPath: options.installPath,
      resourcesPath: options.installPath,
      appDataPath: options.deviceFolder,
    },
    lifecycle,
    pages: {
      origin,
      // Page requests get an answer only from here on, since the server was created without a
      // listener.
      serve: (servePage) => server.on("request", createRequestListener({ ...options, secret, servePage })),
      handle: (channel, respond) => responders.set(channel, respond),
      // These are the browser's own business.
      registerOrigin() {},
      refuseEmbeddedViews() {},
      setPermissionRule() {},
      rewriteHeaders() {},
    },
    dialogs: createTerminalDialogs(downloadsFolder),
    cipher: deviceCipher(options.deviceFolder),
    // `dataFolder` is called when the window is ready, not when the shell is made, as `identify`
    // fills it in between.
    createWindow: (_options, events) =>
      createSocketWindow({ server, origin, secret, responders }, events, () =>
        onWindowReady({ origin, openUrl: secret.openUrl, dataFolder: dataFolder() }),
      ),
    createPdfRenderer: (_partition, isAllowed) => createChromiumPdfRenderer(isAllowed),
    createUpdateClient() {
      throw new Error("The browser shell is never installed, so it has no updates.");
    },
    setMenu() {},
    // The inner function is the release that goes back to the caller; here there is nothing to
    // release.
    blockSuspension: () => () => {},
    openInBrowser: (url) => console.log(`[shell] abrir ${url}`),
    openFolder: (path) => console.log(`[shell] abrir ${path}`),
    userFolder: () => downloadsFolder,
  };
}

function createLifecycle(): { lifecycle: ShellLifecycle; dataFolder(): string } {
  let dataFolder = "";
  let listener: LifecycleEvents | undefined;

  function quit(): void {
    // `process.exit` waits for no promise, so what `beforeQuit` must finish has to finish
    // synchronously.
    listener?.beforeQuit();
    process.exit(0);
  }

  const lifecycle: ShellLifecycle = {
    identify(identity) {
      dataFolder = identity.dataFolder;
    },
    requestInstanceLock: () => takeInstanceLock(dataFolder),
    listen(events) {
      listener = events;
      // "disconnect": the launcher or the test has gone, and nothing may outlive it.
      for (const signal of ["SIGINT", "SIGTERM", "disconnect"]) process.on(signal, quit);
      // Puts `ready` off until the running code has finished, so the caller of `listen` isn't
      // interrupted halfway.
      queueMicrotask(events.ready);
    },
    quit,
  };
  return { lifecycle, dataFolder: () => dataFolder };
}

/** What Windows keeps for its user is here a file beside the data: fit for development only. */
export function deviceCipher(deviceFolder: string): KeyCipher {
  const file = join(deviceFolder, "browser-shell.key");
  mkdirSync(deviceFolder, { recursive: true });
  // Written once and then reused: with a new key, what earlier runs encrypted could not be read.
  if (!existsSync(file)) writeSecretFile(file, randomBytes(32));
  return createAesCipher(readFileSync(file));
}
