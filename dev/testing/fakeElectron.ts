// In place of the `electron` module: what the adapter calls, refusing it at the wrong moment as Electron does.
import { EventEmitter } from "node:events";
import { readFileSync, statSync } from "node:fs";
import { runInNewContext } from "node:vm";
import type { WebPreferences } from "electron";
import { createAesCipher } from "../shell/aesCipher.ts";

type Frame = { url: string };
/**
 * `senderFrame` is the very object that a window holds as its `mainFrame`, so a handler can tell
 * the main frame from another by identity.
 */
type Sender = { sender: Contents; senderFrame: Frame | null };

const cipher = createAesCipher();
const readiness = Promise.withResolvers<void>();
const schemeHandlers = new Map<string, (request: Request) => Promise<Response>>();
const channelHandlers = new Map<string, (event: Sender, ...args: unknown[]) => unknown>();
let isReady = false;

/** The test's side: what the application has asked for so far, and the moment that it waits for. */
export const desktop = {
  paths: new Map<string, string>(),
  privileges: new Map<string, object>(),
  /** The data folder at the time of the lock, which lies in it. */
  lockedFolder: null as string | null,
  windows: [] as BrowserWindow[],
  // The flag is set before the promise resolves, so whoever waits on `whenReady` may at once call
  // what is allowed only afterwards. Awaiting the same promise lets those who were already waiting
  // run first.
  async becomeReady(): Promise<void> {
    isReady = true;
    readiness.resolve();
    await readiness.promise;
  },
};

/**
 * Wraps a function so that it throws at the wrong moment. The moment is checked at each call, not
 * when the function is wrapped: `setPath` works until `becomeReady` runs and throws from then on.
 */
function only<Args extends unknown[], Result>(when: "before" | "after", call: (...args: Args) => Result) {
  return (...args: Args): Result => {
    if (isReady !== (when === "after")) throw new Error(`Electron allows this only ${when} it is ready.`);
    return call(...args);
  };
}

export const app = Object.assign(new EventEmitter(), {
  isPackaged: true,
  getVersion: () => "1.2.3",
  setName() {},
  setAppUserModelId() {},
  getPath: (name: string) => desktop.paths.get(name),
  setPath: only("before", (name: string, folder: string) => {
    // Throws when the folder doesn't exist, so the application has to create it before naming it.
    statSync(folder);
    desktop.paths.set(name, folder);
  }),
  requestSingleInstanceLock: only("before", () => {
    // Keeps the folder as it is now. A data folder that is set after the lock leaves this value
    // behind, which is how a test can notice the wrong order.
    desktop.lockedFolder = desktop.paths.get("userData") ?? null;
    return true;
  }),
  whenReady: () => readiness.promise,
  // Only announces the end; the process and the windows stay as they are.
  quit: () => app.emit("before-quit"),
});

export const protocol = {
  registerSchemesAsPrivileged: only("before", (schemes: { scheme: string; privileges: object }[]) => {
    for (const { scheme, privileges } of schemes) desktop.privileges.set(scheme, privileges);
  }),
  handle: only("after", schemeHandlers.set.bind(schemeHandlers)),
};

export const safeStorage = {
  isEncryptionAvailable: () => isReady,
  encryptString: only("after", (text: string) => Buffer.from(cipher.encrypt(text))),
  decryptString: only("after", (bytes: unknown) => {
    if (!Buffer.isBuffer(bytes)) throw new Error("Electron decrypts only a Buffer.");
    return cipher.decrypt(bytes);
  }),
};

export const session = {
  get defaultSession() {
    // The wrapped function is called on the spot, so merely reading `defaultSession` too early
    // throws.
    return only("after", () => ({ setPermissionRequestHandler() {} }))();
  },
};

export const ipcMain = { handle: channelHandlers.set.bind(channelHandlers) };
export const Menu = { buildFromTemplate: (menus: unknown) => menus, setApplicationMenu() {} };
export const powerSaveBlocker = { start: () => 1 };
export const dialog = {
  showErrorBox(_title: string, text: string): never {
    // An error box would otherwise pass unseen; thrown, its text reaches whoever made the call.
    throw new Error(text);
  },
};
export const shell = {};
export class Notification {}

class Contents extends EventEmitter {
  readonly mainFrame: Frame = { url: "about:blank" };
  setWindowOpenHandler() {}
}

export class BrowserWindow extends EventEmitter {
  readonly webContents = new Contents();
  readonly webPreferences: WebPreferences;

  constructor({ webPreferences }: { webPreferences: WebPreferences }) {
    super();
    this.webPreferences = webPreferences;
    // A window made too early throws here and never enters the list.
    only("after", () => desktop.windows.push(this))();
  }

  isDestroyed = () => false;

  async loadURL(url: string): Promise<void> {
    this.webContents.mainFrame.url = url;
  }

  /** Asks for an address as the window's page would. */
  fetch(path: string): Promise<Response> {
    // A path is resolved against the page that was loaded last, so `loadURL` has to come first:
    // "/x" has no meaning on "about:blank" and throws.
    const url = new URL(path, this.webContents.mainFrame.url);
    // `protocol` ends in a colon and the handlers are kept without it: "app:" is looked up as
    // "app".
    const respond = schemeHandlers.get(url.protocol.slice(0, -1));
    if (!respond) throw new Error(`Nothing serves ${url}.`);
    return respond(new Request(url));
  }

  /** Runs the preload in a frame, as a plain script that may require only Electron. Gives the page's globals. */
  preload(senderFrame: Frame | null = this.webContents.mainFrame): Record<string, unknown> {
    const globals: Record<string, unknown> = {};
    const electron = {
      contextBridge: {
        exposeInMainWorld: (name: string, api: unknown) => Object.assign(globals, { [name]: api }),
      },
      ipcRenderer: {
        invoke: async (channel: string, ...args: unknown[]) => {
          const event = { sender: this.webContents, senderFrame };
          // Arguments and result are both copied, as they are between processes. A function among
          // them throws, and changing an object afterwards doesn't reach the other side. A channel
          // without a handler gives undefined rather than an error.
          return structuredClone(await channelHandlers.get(channel)?.(event, ...structuredClone(args)));
        },
      },
    };
    function require(name: string) {
      if (name !== "electron") throw new Error(`A sandboxed preload can't load ${name}.`);
      return electron;
    }
    const script = readFileSync(this.webPreferences.preload ?? "", "utf8");
    // The script gets a context of its own, in which Node's globals are absent apart from the two
    // given here. It runs to its end before `globals` is returned, so what it exposes right away
    // is already there.
    runInNewContext(script, { require, process: { platform: "win32" } });
    return globals;
  }
}
