/*
 * Pins down which SQL the page may run, how large it may be and how many parameters it may carry.
 * Refused statements are written with odd spacing, comments and quoting, since the checks read raw
 * text and must see through all of these.
 */
import { describe, expect, it } from "vitest";
import { assertParams, assertSql } from "./sql.ts";

describe("assertSql", () => {
  it.each([
    "PRAGMA key='x'",
    "select 1; pragma HexReKey = '00'",
    "PRAGMA/**/rekey='x'",
    "PRAGMA -- why not\n rekey='x'",
    "PRAGMA/* * / */\uFEFFrekey='x'",
    `PRAGMA "main" /**/ . [cipher]='chacha20'`,
    `PRAGMA"rekey"='x'`,
    "PRAGMA[rekey]=''",
    "PRAGMA`main`.'textrekey'='x'",
    "PRAGMA textkey='x'",
    "PRAGMA cipher_salt",
    "PRAGMA hmac_use=0",
    "PRAGMA fast_kdf_iter=1",
    "PRAGMA legacy=1",
    "PRAGMA plaintext_header_size=32",
    "SELECT '/*'; PRAGMA rekey='x'; SELECT '*/'",
    "SELECT sqlite3mc_config('cipher')",
  ])("keeps the page away from the encryption: %j", (sql) => {
    expect(() => assertSql(sql)).toThrow("Esa instruccion de cifrado no esta permitida desde la app.");
  });

  // "SELECT 'detach'" is harmless but refused: the word is matched even inside a string.
  it.each([
    "ATTACH 'other.db' AS other",
    "SELECT 'detach'",
    "VACUUM INTO 'f'",
    "vacuum main/**/into 'f'",
    `VACUUM"main"INTO'f'`,
    "VACUUM[main]INTO'f'",
    "SELECT load_extension  ('x')",
    `SELECT "load_extension"('x')`,
  ])("keeps the page away from other files: %j", (sql) => {
    expect(() => assertSql(sql)).toThrow("(ATTACH, DETACH, VACUUM INTO, load_extension) no esta permitida");
  });

  // These sit close to the refused forms: a setting that merely starts with "legacy", "key" as an
  // argument or column, and VACUUM without INTO.
  it.each([
    "PRAGMA foreign_keys = OFF",
    "PRAGMA main.journal_mode = WAL",
    "PRAGMA legacy_alter_table = ON",
    "PRAGMA table_info(key)",
    "SELECT key, attachment FROM pragma_table_info('t')",
    "VACUUM",
    "VACUUM; INSERT INTO t VALUES (1)",
  ])("accepts %j", (sql) => {
    expect(assertSql(sql)).toBe(sql);
  });

  // A check that backtracks, or rescans for each keyword, would not come back from these.
  it("answers for the longest runs of comments", () => {
    expect(() => assertSql(`pragma${"/**/".repeat(200_000)}x`)).not.toThrow();
    // 900,000 characters, under the length limit, with 100,000 keywords that each need the gap
    // after them.
    expect(() => assertSql("pragma --".repeat(100_000))).not.toThrow();
    expect(() => assertSql(`pragma${"/**/".repeat(200_000)}key`)).toThrow("cifrado");
  });

  it("holds to its limits", () => {
    // Each limit is tested at its last accepted size and at one more.
    expect(() => assertSql("x".repeat(1_000_000))).not.toThrow();
    expect(() => assertSql("x".repeat(1_000_001))).toThrow("La sentencia SQL es demasiado larga.");
    expect(() => assertSql(" \n")).toThrow("La sentencia SQL debe ser texto.");
    expect(() => assertParams(Array(10_000).fill(1))).not.toThrow();
    expect(() => assertParams(Array(10_001).fill(1))).toThrow("Demasiados parametros SQL.");
  });
});
