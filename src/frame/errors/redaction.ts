/*
 * Strips secrets from error texts and contexts and bounds their size. The context walk hands each
 * string to the text function and calls itself for lists and records.
 */
import { redactSecrets } from "#src/lib/redactSecrets.ts";

const MAX_TEXT_LENGTH = 2000;
const MAX_LIST_ITEMS = 20;
const MAX_RECORD_ENTRIES = 40;
const MAX_DEPTH = 5;

const SECRET_KEY = /authorization|password|secret|api[_-]?key|(?:access|refresh)[_-]?token/i;

/**
 * Redacts before cutting; the other way round, a secret split at the limit might no longer match
 * its pattern.
 */
export function sanitizeErrorReportText(text: string): string {
  return redactSecrets(text).slice(0, MAX_TEXT_LENGTH);
}

/**
 * The depth limit also ends the walk of an object that contains itself. Undefined, null and
 * functions become null.
 */
export function sanitizeErrorContext(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) return "[truncated]";
  if (typeof value === "string") return sanitizeErrorReportText(value);
  if (typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value !== "object" || value === null) return null;
  if (Array.isArray(value))
    return value.slice(0, MAX_LIST_ITEMS).map((item) => sanitizeErrorContext(item, depth + 1));

  const entries = Object.entries(value).slice(0, MAX_RECORD_ENTRIES);
  return Object.fromEntries(
    entries.map(([key, entry]) => [
      key,
      SECRET_KEY.test(key) ? "[redacted]" : sanitizeErrorContext(entry, depth + 1),
    ]),
  );
}
