/*
 * Checks the SQL text, parameters, transaction ids and flags that arrive as unknown values, and
 * returns them typed but unchanged. A statement is tested for content, then length, then forbidden
 * encryption commands, then forbidden file commands; the first failure throws.
 */
import type { SqlParam } from "#src/bridge/records.ts";
import { hasForbiddenCipherSql, hasForbiddenFileSql } from "./forbiddenSql.ts";
import { isFilledText, isTextOfLength } from "./text.ts";

const MAX_SQL_LENGTH = 1_000_000;
const MAX_PARAMS = 10_000;
const MAX_TX_ID_LENGTH = 128;
/**
 * Null is missing because its typeof is "object"; isSqlParam tests it separately.
 */
const SCALAR_PARAM_TYPES = new Set(["undefined", "string", "number", "bigint", "boolean"]);

export function assertSql(sql: unknown): string {
  if (!isFilledText(sql)) throw new Error("La sentencia SQL debe ser texto.");
  // Comes before the scans, which bounds the text they walk and the gap table they may build.
  if (sql.length > MAX_SQL_LENGTH) throw new Error("La sentencia SQL es demasiado larga.");
  if (hasForbiddenCipherSql(sql)) {
    throw new Error("Esa instruccion de cifrado no esta permitida desde la app.");
  }
  if (hasForbiddenFileSql(sql)) {
    throw new Error(
      "Esa instruccion (ATTACH, DETACH, VACUUM INTO, load_extension) no esta permitida desde la app.",
    );
  }
  return sql;
}

/** Absent or null means outside any transaction. */
export function assertTxId(txId: unknown): string | undefined {
  return txId === undefined || txId === null ? undefined : requireTxId(txId);
}

/**
 * Unlike assertTxId, this refuses undefined and null, for calls that must name a transaction.
 */
export function requireTxId(txId: unknown): string {
  if (!isTextOfLength(txId, 1, MAX_TX_ID_LENGTH)) throw new Error("Identificador de transaccion invalido.");
  return txId;
}

export function assertParams(params: unknown): SqlParam[] {
  if (!Array.isArray(params)) throw new Error("Los parametros SQL deben ser un arreglo.");
  // The count is tested first, so an oversized array is refused without visiting its items.
  if (params.length > MAX_PARAMS) throw new Error("Demasiados parametros SQL.");
  if (!params.every(isSqlParam)) throw new Error("Parametro SQL de tipo no soportado.");
  return params;
}

function isSqlParam(value: unknown): value is SqlParam {
  // A Node Buffer passes as well, being a subclass of Uint8Array.
  return value === null || SCALAR_PARAM_TYPES.has(typeof value) || value instanceof Uint8Array;
}

/**
 * The name serves only the error message.
 */
export function assertBoolean(value: unknown, name: string): boolean {
  if (typeof value !== "boolean") throw new Error(`${name} debe ser booleano.`);
  return value;
}
