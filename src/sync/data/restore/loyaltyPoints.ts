import { MINUTE_MS } from "#src/lib/dates.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { readInteger, readText } from "../../rules/payloadFields.ts";
import type { MaterializedRecord } from "../../rules/wire.ts";
import { HAS_READ_HISTORY } from "../loyaltySeed.ts";
import type { RecordApplier } from "./restoreRow.ts";

/** A device hears of another's points after some fifteen seconds, or a few runs later on a bad line. */
const NEWS_TAKES_MS = MINUTE_MS;

/**
 * A balance travels as a figure, and the last one pushed stands. So the till that pushed it adds what the ledger
 * tells it of others' points. The ledger's sum would not do: a new device holds only a part of it, and the balance that
 * it starts from counts the past already.
 */
export function addingUncountedPoints(restoreEntry: RecordApplier): RecordApplier {
  return async (tx, record) => {
    const isNews = !(await holdsEntry(tx, record));
    const outcome = await restoreEntry(tx, record);
    if (isNews && outcome === "applied") await addToOwnBalance(tx, record);
    return outcome;
  };
}

/** Two tills that charged one order earned its points once. */
async function holdsEntry(tx: LocalTransaction, { aggregateId, payload }: MaterializedRecord) {
  const entry = await tx.getFirstAsync(
    "SELECT 1 FROM loyalty_ledger WHERE id = ? OR (customer_id = ? AND order_id = ? AND type = ?)",
    [aggregateId, readText(payload.customerId), readText(payload.orderId), readText(payload.type)],
  );
  return entry !== null;
}

async function addToOwnBalance(tx: LocalTransaction, { payload }: MaterializedRecord): Promise<void> {
  const points = readInteger(payload.pointsDelta, 0);
  await tx.runAsync(
    `UPDATE customer_loyalty_accounts
     SET points_balance = MAX(0, points_balance + ?), lifetime_points = lifetime_points + ?, sync_status = 'pending'
     WHERE customer_id = ? AND ${HAS_READ_HISTORY} AND (sync_status <> 'synced' OR EXISTS (
       SELECT 1 FROM sync_outbox
       WHERE aggregate_type = 'loyalty_account' AND aggregate_id = customer_id AND synced_at > ?
         AND payload_json ->> 'pointsBalance' = points_balance AND payload_json ->> 'lifetimePoints' = lifetime_points
     ))`,
    [
      points,
      Math.max(0, points),
      readText(payload.customerId),
      new Date(Date.now() - NEWS_TAKES_MS).toISOString(),
    ],
  );
}
