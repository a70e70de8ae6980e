import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { BT_NOT_PAIRED } from "#src/bridge/bluetoothMarkers.ts";
import { createBridge } from "#src/bridge/createBridge.ts";
import type { TolmarDesktop } from "#src/bridge/records.ts";
import { answer } from "#src/host/bridge/envelope.ts";
import { type BridgeServices, createOperations } from "#src/host/bridge/operations.ts";
import { DesktopDatabase } from "#src/host/database/desktopDatabase.ts";
import { DesktopSecureStore } from "#src/host/secrets/secureStore.ts";
import type { SaveFileInput } from "#src/host/validation/files.ts";
import { createAesCipher } from "../shell/aesCipher.ts";

export interface TestBridge {
  /** What a page finds as `window.tolmarDesktop`. */
  bridge: TolmarDesktop;
  database: DesktopDatabase;
  /** Everything that went through Save-as, after the host's validation. */
  savedFiles: SaveFileInput[];
  close(): void;
}

export interface TestBridgeOptions {
  /** By default an empty database in memory. */
  database?: DesktopDatabase;
  /** Replaces services that need a desktop, such as `printRaw` or `saveFile`. */
  services?: Partial<BridgeServices>;
}

/** The bridge without a shell: the real validation, database service, secure store and TCP printing. */
export function createTestBridge(options: TestBridgeOptions = {}): TestBridge {
  const database = options.database ?? new DesktopDatabase(":memory:");
  const savedFiles: SaveFileInput[] = [];
  let secrets: { folder: string; store: DesktopSecureStore } | undefined;

  const operations = createOperations({
    shellVersion: "test",
    info: () => ({ version: "1.0.0", channel: "dev", hostname: "CAJA-PRUEBA" }),
    db: () => database,
    secure() {
      secrets ??= createTemporarySecureStore();
      return secrets.store;
    },
    listPrinters: async () => [],
    printRaw: (name) => Promise.reject(new Error(`No se pudo abrir la impresora '${name}' (error 1801).`)),
    listBluetoothPrinters: async () => [],
    printBluetooth: () => Promise.reject(new Error(BT_NOT_PAIRED)),
    async saveFile(input) {
      savedFiles.push(input);
      return { saved: true, path: input.fileName };
    },
    htmlToPdf: async ({ html }) => ({ base64: Buffer.from(`%PDF-1.4\n${html}`).toString("base64") }),
    ...options.services,
  });

  // Values are copied across, as a real shell copies them.
  const bridge = createBridge(
    async (channel, args) =>
      structuredClone(await answer(() => operations[channel](...structuredClone(args)))),
    process.platform,
  );

  function close(): void {
    database.close();
    if (secrets) rmSync(secrets.folder, { recursive: true, force: true });
  }

  return { bridge, database, savedFiles, close };
}

function createTemporarySecureStore() {
  const folder = mkdtempSync(join(tmpdir(), "tolmar-secrets-"));
  return { folder, store: new DesktopSecureStore(folder, createAesCipher()) };
}
