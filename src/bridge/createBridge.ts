/*
 * Turns the methods the page calls into requests on named channels and unwraps the answers. Each
 * method passes its arguments in the order its channel takes, and `call` either gives back the
 * value or throws the host's failure as an error. Nothing is kept between calls, so a transaction
 * lives on only in the id that the page hands back.
 */
import type { BridgeChannel, BridgeTransport } from "./channels.ts";
import type { SqlArguments, TolmarDesktop } from "./records.ts";

const BRIDGE_VERSION = 1;

/** The page's side of the bridge. It only forwards: the host validates and decides everything. */
export function createBridge(send: BridgeTransport, platform: string): TolmarDesktop {
  // `Result` is a bare type assertion: the value's shape is not checked here.
  async function call<Result>(channel: BridgeChannel, ...args: unknown[]): Promise<Result> {
    const envelope = await send(channel, args);
    if (envelope.ok) return envelope.value as Result;
    const error = new Error(envelope.error.message);
    // An empty name leaves the default, "Error".
    if (envelope.error.name) error.name = envelope.error.name;
    throw error;
  }

  return {
    platform,
    version: BRIDGE_VERSION,
    info: () => call("tolmar:app:info"),
    db: {
      execAsync: (sql) => call("tolmar:db:exec", sql),
      runAsync: (sql, ...params) => call("tolmar:db:run", sql, flatten(params)),
      getFirstAsync: (sql, ...params) => call("tolmar:db:first", sql, flatten(params)),
      getAllAsync: (sql, ...params) => call("tolmar:db:all", sql, flatten(params)),
      // Gives the id that the `tx` calls and `endTransaction` need.
      beginTransaction: (exclusive) => call("tolmar:db:begin", exclusive),
      endTransaction: (txId, commit) => call("tolmar:db:end", txId, commit),
      tx: {
        // The page gives the id first, the channel takes it last. The same channel thus serves
        // both uses, and without a transaction the argument is simply absent.
        execAsync: (txId, sql) => call("tolmar:db:exec", sql, txId),
        runAsync: (txId, sql, ...params) => call("tolmar:db:run", sql, flatten(params), txId),
        getFirstAsync: (txId, sql, ...params) => call("tolmar:db:first", sql, flatten(params), txId),
        getAllAsync: (txId, sql, ...params) => call("tolmar:db:all", sql, flatten(params), txId),
      },
      info: () => call("tolmar:db:info"),
    },
    secureStore: {
      isAvailable: () => call("tolmar:secure:available"),
      getItem: (key) => call("tolmar:secure:get", key),
      setItem: (key, value) => call("tolmar:secure:set", key, value),
      deleteItem: (key) => call("tolmar:secure:delete", key),
    },
    printers: {
      list: () => call("tolmar:printers:list"),
      printRaw: (printerName, base64) => call("tolmar:printers:raw", printerName, base64),
      printTcp: (host, port, base64) => call("tolmar:printers:tcp", host, port, base64),
      listBluetooth: () => call("tolmar:printers:bt:list"),
      printBluetooth: (mac, base64) => call("tolmar:printers:bt:print", mac, base64),
    },
    files: {
      save: (request) => call("tolmar:files:save", request),
      htmlToPdf: (request) => call("tolmar:files:pdf", request),
    },
  };
}

/**
 * Brings both ways of giving parameters to one list: `(sql, 1, 2)` and `(sql, [1, 2])` both send
 * `[1, 2]`, and none sends `[]`. A lone `Uint8Array` is not an array by `Array.isArray`, so it
 * stays one parameter.
 */
function flatten(params: SqlArguments): readonly unknown[] {
  const [first] = params;
  return params.length === 1 && Array.isArray(first) ? first : params;
}
