/*
 * Builds a desktop for the host to run against in tests, made mostly of mock functions. The window
 * and the update client are created once and returned beside the shell, so a test inspects the
 * same objects that the host was given. Where the host needs an answer, a default is supplied, and
 * a test can replace it on the mock. `lastCall` then reads back what the host passed, such as a
 * handler that the test wants to call itself.
 */
import { join } from "node:path";
import { vi } from "vitest";
import type { DesktopShell, ShellLifecycle, ShellPages } from "#src/host/shell/desktopShell.ts";
import type { ShellDialogs } from "#src/host/shell/dialogs.ts";
import type { UpdateClient } from "#src/host/shell/updateClient.ts";
import type { ShellWindow } from "#src/host/shell/windows.ts";
import { createAesCipher } from "../shell/aesCipher.ts";

/** A desktop that only records what the host asks of it. Its folders lie under `folder`. */
export function createFakeShell(folder: string, facts: Partial<DesktopShell["facts"]> = {}) {
  const window = fakeWindow();
  const updateClient = {
    configure: vi.fn<UpdateClient["configure"]>(),
    check: vi.fn(async () => {}),
    quitAndInstall: vi.fn(),
  } satisfies UpdateClient;
  const allowSuspension = vi.fn();

  // The caller's `facts` are spread last, so they win over the defaults. `satisfies` checks the
  // shape and yet keeps the mock types, which tests need to reach `.mock` or to set another
  // result.
  const shell = {
    facts: {
      installed: true,
      appVersion: "1.2.3",
      shellVersion: "45",
      webEngineVersion: "150",
      hostname: "CAJA-1",
      installPath: join(folder, "install"),
      resourcesPath: join(folder, "resources"),
      appDataPath: join(folder, "appData"),
      ...facts,
    },
    lifecycle: {
      identify: vi.fn<ShellLifecycle["identify"]>(),
      requestInstanceLock: vi.fn(() => true),
      listen: vi.fn<ShellLifecycle["listen"]>(),
      quit: vi.fn(),
    },
    pages: {
      origin: "app://pos",
      registerOrigin: vi.fn(),
      serve: vi.fn<ShellPages["serve"]>(),
      refuseEmbeddedViews: vi.fn(),
      setPermissionRule: vi.fn<ShellPages["setPermissionRule"]>(),
      rewriteHeaders: vi.fn<ShellPages["rewriteHeaders"]>(),
      handle: vi.fn<ShellPages["handle"]>(),
    },
    dialogs: {
      showMessage: vi.fn<ShellDialogs["showMessage"]>(async (_parent, box) => box.cancelId ?? 0),
      showMessageBlocking: vi.fn<ShellDialogs["showMessageBlocking"]>((box) => box.cancelId ?? 0),
      showErrorBlocking: vi.fn(),
      chooseSavePath: vi.fn<ShellDialogs["chooseSavePath"]>(async () => null),
      notify: vi.fn(),
    },
    cipher: createAesCipher(new Uint8Array(32)),
    createWindow: vi.fn<DesktopShell["createWindow"]>(() => window),
    createPdfRenderer: vi.fn<DesktopShell["createPdfRenderer"]>(),
    createUpdateClient: vi.fn(() => updateClient),
    setMenu: vi.fn<DesktopShell["setMenu"]>(),
    // Gives back the function that ends the block. It is the mock that is returned below, so a
    // test can see whether the block was lifted.
    blockSuspension: () => allowSuspension,
    openInBrowser: vi.fn(),
    openFolder: vi.fn(),
    userFolder: vi.fn<DesktopShell["userFolder"]>((kind) => join(folder, kind)),
  } satisfies DesktopShell;

  // `createWindow` hands out this same `window` at each call, so a second window can't be told
  // from the first by its mocks.
  return { shell, window, updateClient, allowSuspension };
}

function fakeWindow() {
  return {
    load: vi.fn(),
    isDestroyed: () => false,
    // Reports a minimised window, so a host that asks before calling `restore` goes on to call it.
    isMinimized: () => true,
    restore: vi.fn(),
    focus: vi.fn(),
    resetZoom: vi.fn(),
    insertCss: vi.fn(async () => {}),
    listPrinters: vi.fn<ShellWindow["listPrinters"]>(async () => []),
    runScript: vi.fn<ShellWindow["runScript"]>(),
    capturePng: async () => Buffer.from("png"),
  } satisfies ShellWindow;
}

/** The arguments of a recorded function's latest call. */
export function lastCall<Args extends unknown[]>(recorded: { mock: { lastCall: Args | undefined } }): Args {
  // Fails with a clear sentence here, instead of letting a test trip over undefined while it
  // unpacks the arguments.
  if (!recorded.mock.lastCall) throw new Error("The host never made that call.");
  return recorded.mock.lastCall;
}
