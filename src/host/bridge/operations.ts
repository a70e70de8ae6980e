/*
 * Maps each bridge channel to a function that checks the page's arguments and passes them to a
 * service. The checks give back the value in its proper type, so they sit right inside the service
 * calls. An operation may return a value, give a promise or throw; answer in envelope.ts copes
 * with all three.
 */
import type { BridgeChannel } from "#src/bridge/channels.ts";
import type {
  DesktopAppInfo,
  HtmlToPdfResult,
  InstalledPrinter,
  PairedBluetoothPrinter,
  SaveFileResult,
} from "#src/bridge/records.ts";
import type { DesktopDatabase } from "../database/desktopDatabase.ts";
import { printTcp } from "../printing/tcp.ts";
import type { DesktopSecureStore } from "../secrets/secureStore.ts";
import {
  type HtmlToPdfInput,
  parseHtmlToPdfInput,
  parseSaveFileInput,
  type SaveFileInput,
} from "../validation/files.ts";
import { assertBluetoothMac, assertPrinterName, resolvePrintTarget } from "../validation/printers.ts";
import { assertSecureKey, assertSecureValue } from "../validation/secrets.ts";
import { assertBoolean, assertParams, assertSql, assertTxId, requireTxId } from "../validation/sql.ts";

/** What does the work behind the channels. `db` and `secure` fail when there is none. */
export interface BridgeServices {
  shellVersion: string;
  info(): DesktopAppInfo;
  db(): DesktopDatabase;
  secure(): DesktopSecureStore;
  listPrinters(): Promise<InstalledPrinter[]>;
  /**
   * The content is handed on as it came from the page, so the type unknown obliges the service to
   * check it before use; printBluetooth does the same.
   */
  printRaw(printerName: string, base64: unknown): Promise<void>;
  listBluetoothPrinters(): Promise<PairedBluetoothPrinter[]>;
  printBluetooth(mac: string, base64: unknown): Promise<void>;
  saveFile(input: SaveFileInput): Promise<SaveFileResult>;
  htmlToPdf(input: HtmlToPdfInput): Promise<HtmlToPdfResult>;
}

/**
 * Arguments typed as unknown make the compiler reject an operation that passes one to a typed
 * service method without a check.
 */
type Operation = (...args: unknown[]) => unknown;

/** Every channel with its validation: nothing from the page reaches a service unchecked. */
export function createOperations(services: BridgeServices): Record<BridgeChannel, Operation> {
  // Taken out as functions and called once per request, so each request meets the database as it
  // is then: after closing, it fails with the error of db(). Being detached from services, neither
  // may rely on this.
  const { db, secure } = services;
  return {
    "tolmar:app:info": () => services.info(),

    "tolmar:db:exec": (sql, txId) => db().exec(assertSql(sql), assertTxId(txId)),
    "tolmar:db:run": (sql, params, txId) => db().run(assertSql(sql), assertParams(params), assertTxId(txId)),
    "tolmar:db:first": (sql, params, txId) =>
      db().getFirst(assertSql(sql), assertParams(params), assertTxId(txId)),
    "tolmar:db:all": (sql, params, txId) =>
      db().getAll(assertSql(sql), assertParams(params), assertTxId(txId)),
    "tolmar:db:begin": (exclusive) => db().begin(assertBoolean(exclusive, "exclusive")),
    "tolmar:db:end": (txId, commit) => {
      // Ending needs a transaction to end, hence requireTxId and not assertTxId. It runs before
      // db(), so a bad id is reported even when no database is open.
      const id = requireTxId(txId);
      return db().end(id, assertBoolean(commit, "commit"));
    },
    "tolmar:db:info": () => ({
      path: db().path,
      runtimeVersion: process.versions.node,
      shellVersion: services.shellVersion,
    }),

    "tolmar:secure:available": () => secure().isAvailable(),
    "tolmar:secure:get": (key) => secure().getItem(assertSecureKey(key)),
    "tolmar:secure:set": (key, value) => secure().setItem(assertSecureKey(key), assertSecureValue(value)),
    "tolmar:secure:delete": (key) => secure().deleteItem(assertSecureKey(key)),

    "tolmar:printers:list": () => services.listPrinters(),
    "tolmar:printers:raw": (name, base64) => services.printRaw(assertPrinterName(name), base64),
    "tolmar:printers:tcp": async (host, port, base64) => {
      // The print goes to the address that this check returns, not to the host as the page wrote
      // it, so what was checked is what gets the connection.
      const target = await resolvePrintTarget(host, port);
      await printTcp(target.address, target.port, base64);
    },
    "tolmar:printers:bt:list": () => services.listBluetoothPrinters(),
    "tolmar:printers:bt:print": (mac, base64) => services.printBluetooth(assertBluetoothMac(mac), base64),

    "tolmar:files:save": (request) => services.saveFile(parseSaveFileInput(request)),
    "tolmar:files:pdf": (request) => services.htmlToPdf(parseHtmlToPdfInput(request)),
  };
}
