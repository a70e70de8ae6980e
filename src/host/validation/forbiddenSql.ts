/*
 * Finds SQL that touches the encryption or reaches other files, without parsing the statement. A
 * regular expression finds each keyword in the raw text, then a cursor steps over blanks, comments
 * and quotes to judge what follows. Keywords inside string literals count too, so harmless text
 * can be refused.
 */
import { createSqlCursor, type SqlCursor, skipClosingQuote } from "./sqlCursor.ts";

/**
 * Anchored at both ends, so "legacy" matches but "legacy_alter_table" does not.
 */
const CIPHER_SETTING =
  /^(?:(?:hex|text)?(?:re)?key|cipher\w*|legacy|legacy_page_size|(?:fast_)?kdf_iter|hmac_\w+|plaintext_header_size)$/i;

/** Another key would lose the only copy of the right one, so the page may not touch the encryption. */
export function hasForbiddenCipherSql(sql: string): boolean {
  return /\bsqlite3mc_/i.test(sql) || followsWord(sql, /\bpragma\b/gi, isCipherSetting);
}

/** These statements would let the page read or write other files, or load code. */
export function hasForbiddenFileSql(sql: string): boolean {
  return (
    /\b(?:attach|detach)\b/i.test(sql) ||
    followsWord(sql, /\bvacuum\b/gi, isInto) ||
    followsWord(sql, /\bload_extension\b/gi, isCall)
  );
}

type Sequel = (cursor: SqlCursor, at: number, sql: string) => boolean;

/**
 * The word needs the g flag, or matchAll throws. One cursor serves all matches, so its gap table
 * is built at most once.
 */
function followsWord(sql: string, word: RegExp, sequel: Sequel): boolean {
  const cursor = createSqlCursor(sql);
  for (const match of sql.matchAll(word)) {
    if (sequel(cursor, match.index + match[0].length, sql)) return true;
  }
  return false;
}

function isCipherSetting(cursor: SqlCursor, at: number, sql: string): boolean {
  const first = cursor.readName(cursor.skipGap(at));
  if (CIPHER_SETTING.test(first.name)) return true;
  // The first name may be a schema, as in "main.cipher", so the name after the dot is tested too.
  const dot = cursor.skipGap(first.end);
  return sql[dot] === "." && CIPHER_SETTING.test(cursor.readName(cursor.skipGap(dot + 1)).name);
}

/**
 * INTO may follow directly or after a schema name, as in "VACUUM main INTO".
 */
function isInto(cursor: SqlCursor, at: number): boolean {
  const first = cursor.readName(cursor.skipGap(at));
  const second = cursor.readName(cursor.skipGap(first.end));
  return [first, second].some(({ name }) => name.toLowerCase() === "into");
}

function isCall(cursor: SqlCursor, at: number, sql: string): boolean {
  // The keyword may itself be quoted, so its closing quote is skipped before looking for the
  // bracket.
  return sql[cursor.skipGap(skipClosingQuote(sql, at))] === "(";
}
