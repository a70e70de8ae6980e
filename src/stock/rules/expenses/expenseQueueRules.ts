/*
 * Holds the rules of the queue that uploads expenses and then their photos. An entry goes from
 * `pending` to `synced`, by way of `photo_pending` when it has a photo, or to `failed` when trying
 * again wouldn't help. The transitions return new entries and store nothing, so the caller must
 * save the result. `selectDueEntries` then picks what may be tried, by the state and time that the
 * transitions set.
 */
import { MINUTE_MS } from "#src/lib/dates.ts";
import type { AdminExpenseInput } from "./adminExpenseRecords.ts";

export const EXPENSE_QUEUE_STATES = ["pending", "photo_pending", "synced", "failed"] as const;

const ID_ALPHABET = "abcdefghijklmnopqrstuvwxyz0123456789";
const ID_RANDOM_LENGTH = 10;
const MAX_RETRY_DELAY_MS = 30 * MINUTE_MS;
const REQUEST_TIMEOUT = 408;
const TOO_MANY_REQUESTS = 429;

/**
 * Spread over an entry after a success, so that the photo's upload starts with its own count of
 * attempts.
 */
const NO_FAILURES = { attempts: 0, nextAttemptAt: "", lastError: "" };

export interface ExpenseQueueEntry extends AdminExpenseInput {
  organizationId: string;
  /** The photo itself is large, and is read only to be uploaded. */
  hasPhoto: boolean;
  state: (typeof EXPENSE_QUEUE_STATES)[number];
  /** Failures since the last success or retry. */
  attempts: number;
  /** Empty when it may be tried at once. */
  nextAttemptAt: string;
  lastError: string;
  createdAt: string;
  updatedAt: string;
}

export interface UploadFailure {
  /** Null when no answer of the server tells what happened. */
  status: number | null;
  message: string;
}

export interface ExpenseQueueSummary {
  pendingCount: number;
  failedCount: number;
  label: string;
}

export function createClientExpenseId(nowMs: number, random: () => number): string {
  // The remainder keeps the index in range even if `random` gives exactly 1: 36 % 36 is 0, which
  // draws "a".
  const draw = () => ID_ALPHABET[Math.floor(random() * ID_ALPHABET.length) % ID_ALPHABET.length];
  const time = Math.max(0, Math.floor(nowMs)).toString(36);
  return `expense_pos_${time}_${Array.from({ length: ID_RANDOM_LENGTH }, draw).join("")}`;
}

/**
 * Ids from `createClientExpenseId` fit this pattern, which also admits other forms, such as ones
 * with dots or colons.
 */
export function isValidClientExpenseId(id: string): boolean {
  return /^[\w.:-]{8,120}$/.test(id);
}

function retryDelayMs(attempts: number): number {
  const doublings = Number.isFinite(attempts) ? Math.max(0, Math.floor(attempts)) : 0;
  // The wait doubles with each failure: 2 minutes after the first, 4 after the second, 16 after
  // the fourth. The fifth would give 32 and is cut to 30.
  return Math.min(MAX_RETRY_DELAY_MS, MINUTE_MS * 2 ** doublings);
}

function isRetriableFailure(status: number | null): boolean {
  // No answer, a timeout, throttling and server errors may pass with time; another status, such as
  // 400, ends the retries.
  return status === null || status === REQUEST_TIMEOUT || status === TOO_MANY_REQUESTS || status >= 500;
}

export function selectDueEntries(entries: readonly ExpenseQueueEntry[], nowIso: string): ExpenseQueueEntry[] {
  // Times are compared as text, which works only while both are UTC strings in the format of
  // `toISOString`. The empty string sorts before them all, so such an entry is due at once.
  return entries.filter((entry) => isWaiting(entry) && entry.nextAttemptAt <= nowIso);
}

export function afterExpenseUploaded(entry: ExpenseQueueEntry): ExpenseQueueEntry {
  return { ...entry, ...NO_FAILURES, state: entry.hasPhoto ? "photo_pending" : "synced" };
}

export function afterPhotoUploaded(entry: ExpenseQueueEntry): ExpenseQueueEntry {
  return { ...entry, ...NO_FAILURES, state: "synced" };
}

export function afterFailure(
  entry: ExpenseQueueEntry,
  { status, message, nowMs }: UploadFailure & { nowMs: number },
): ExpenseQueueEntry {
  const tried = { ...entry, attempts: entry.attempts + 1, lastError: message };
  // A `failed` entry is no longer waiting, so `selectDueEntries` skips it whatever its time.
  if (!isRetriableFailure(status)) return { ...tried, state: "failed", nextAttemptAt: "" };
  // The state is kept, so a failed photo upload stays `photo_pending` and the expense isn't sent
  // again for it. The delay uses the count that already includes this failure.
  return { ...tried, nextAttemptAt: new Date(nowMs + retryDelayMs(tried.attempts)).toISOString() };
}

export function describeQueueState(entry: ExpenseQueueEntry): {
  label: string;
  tone: "none" | "info" | "warning";
} {
  // There is no default case, so under strict type checking a new state won't compile until it
  // gets a label here.
  switch (entry.state) {
    case "synced":
      return { label: "", tone: "none" };
    case "photo_pending":
      return { label: "Guardado, falta subir la foto", tone: "info" };
    case "failed":
      return { label: entry.lastError || "No se pudo subir", tone: "warning" };
    case "pending":
      return { label: "Por subir", tone: "info" };
  }
}

export function summarizeQueue(entries: readonly ExpenseQueueEntry[]): ExpenseQueueSummary {
  const pendingCount = entries.filter(isWaiting).length;
  const failedCount = entries.filter(({ state }) => state === "failed").length;
  const parts = [
    pendingCount > 0 && `${pendingCount} por subir`,
    failedCount > 0 && `${failedCount} con error`,
  ];
  // Two waiting and one failed give "2 por subir · 1 con error"; with neither, the label is empty.
  return { pendingCount, failedCount, label: parts.filter(Boolean).join(" · ") };
}

function isWaiting({ state }: ExpenseQueueEntry): boolean {
  return state === "pending" || state === "photo_pending";
}
