import * as read from "#src/lib/readers.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { deleteSchemaMeta, getSchemaMeta, setSchemaMeta } from "#src/store/database/schemaMeta.ts";

// A pending payment has no payment lines yet, so this device remembers which lines it is for.
const keyOf = (paymentId: string) => `pending_payment_lines:${paymentId}`;

export async function keepPendingSelection(
  tx: LocalTransaction,
  paymentId: string,
  lineIds: readonly string[],
): Promise<void> {
  if (lineIds.length > 0) await setSchemaMeta(tx, keyOf(paymentId), JSON.stringify(lineIds));
}

/** Gives the kept lines and forgets them. */
export async function takePendingSelection(tx: LocalTransaction, paymentId: string): Promise<string[]> {
  const kept = await getSchemaMeta(tx, keyOf(paymentId));
  if (kept !== null) await deleteSchemaMeta(tx, keyOf(paymentId));
  return read.attempt(read.list(read.text), read.parseJson(kept)) ?? [];
}
