/** A value the host can bind. Absent binds as NULL, a boolean as 1 or 0, a number as REAL. */
export type SqlParam = string | number | bigint | boolean | Uint8Array | null | undefined;

/** A statement's parameters: given one by one, or as one single list. */
export type SqlArguments = readonly SqlParam[] | readonly [readonly SqlParam[]];

export type SqlRow = Record<string, string | number | Uint8Array | null>;

export interface SqlRunResult {
  changes: number;
  lastInsertRowId: number;
}

export interface DesktopAppInfo {
  version: string;
  channel: "dev" | "qa" | "prod";
  hostname: string;
}

interface DesktopDatabaseInfo {
  path: string;
  runtimeVersion: string;
  shellVersion: string;
}

export interface InstalledPrinter {
  name: string;
  displayName: string;
  description: string;
}

export interface PairedBluetoothPrinter {
  /** In the form "AA:BB:CC:DD:EE:FF". */
  mac: string;
  port: string;
  name: string;
}

export interface SaveFileRequest {
  suggestedName: string;
  mimeType: string;
  base64: string;
}

export type SaveFileResult = { saved: false } | { saved: true; path: string };

export type PdfPageSize = "Letter" | "A4";

interface HtmlToPdfRequest {
  html: string;
  pageSize?: PdfPageSize;
}

export interface HtmlToPdfResult {
  base64: string;
}

export interface DesktopBridgeDatabase {
  execAsync(sql: string): Promise<void>;
  runAsync(sql: string, ...params: SqlArguments): Promise<SqlRunResult>;
  getFirstAsync<Row = SqlRow>(sql: string, ...params: SqlArguments): Promise<Row | null>;
  getAllAsync<Row = SqlRow>(sql: string, ...params: SqlArguments): Promise<Row[]>;
  /** Gives the transaction's id. An exclusive transaction runs with foreign keys off. */
  beginTransaction(exclusive: boolean): Promise<string>;
  endTransaction(txId: string, commit: boolean): Promise<void>;
  /** While a transaction is open only these run; the calls above wait for its end. */
  tx: {
    execAsync(txId: string, sql: string): Promise<void>;
    runAsync(txId: string, sql: string, ...params: SqlArguments): Promise<SqlRunResult>;
    getFirstAsync<Row = SqlRow>(txId: string, sql: string, ...params: SqlArguments): Promise<Row | null>;
    getAllAsync<Row = SqlRow>(txId: string, sql: string, ...params: SqlArguments): Promise<Row[]>;
  };
  info(): Promise<DesktopDatabaseInfo>;
}

/** `window.tolmarDesktop`: everything the page can ask of the host. */
export interface TolmarDesktop {
  platform: string;
  version: number;
  info(): Promise<DesktopAppInfo>;
  db: DesktopBridgeDatabase;
  secureStore: {
    isAvailable(): Promise<boolean>;
    getItem(key: string): Promise<string | null>;
    setItem(key: string, value: string): Promise<void>;
    deleteItem(key: string): Promise<void>;
  };
  printers: {
    list(): Promise<InstalledPrinter[]>;
    printRaw(printerName: string, base64: string): Promise<void>;
    printTcp(host: string, port: number | null | undefined, base64: string): Promise<void>;
    listBluetooth(): Promise<PairedBluetoothPrinter[]>;
    printBluetooth(mac: string, base64: string): Promise<void>;
  };
  files: {
    save(request: SaveFileRequest): Promise<SaveFileResult>;
    htmlToPdf(request: HtmlToPdfRequest): Promise<HtmlToPdfResult>;
  };
}

declare global {
  interface Window {
    /** Absent when the pages are opened in an ordinary browser. */
    tolmarDesktop?: TolmarDesktop;
  }
}
