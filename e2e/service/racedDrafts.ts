import { demoId } from "#dev/demo/demoRestaurant.ts";
import type { Dish } from "./script.ts";
import type { Stations } from "./station.ts";

const SNAPSHOTS = "FROM sync_outbox WHERE aggregate_type = 'order'";
const LISTS_PRODUCT = "EXISTS (SELECT 1 FROM json_each(payload_json, '$.lines') WHERE value ->> 'name' = ?)";

/**
 * The one thing that a screen may show and the restaurant lose. A snapshot doesn't say what its sender had
 * seen, so one that missed a draft is the same as one that deleted it. That takes a draft that was pushed,
 * and another device's snapshot of its bill that lacks it and either came later or had closed the bill.
 */
export async function wasDraftRaced({ waiter, kitchen, till }: Stations, dish: Dish): Promise<boolean> {
  const [pushed] = await waiter.device.sql<{ orderId: string; at: string }>(
    `SELECT aggregate_id AS orderId, created_at AS at ${SNAPSHOTS}
     AND payload_json ->> 'tableId' = ? AND ${LISTS_PRODUCT} ORDER BY rowid`,
    demoId("table", dish.table),
    dish.product,
  );
  if (!pushed) return false;
  const rivals = [kitchen, till].map(({ device }) =>
    device.sql(
      `SELECT id ${SNAPSHOTS} AND aggregate_id = ? AND NOT ${LISTS_PRODUCT}
       AND (synced_at >= ? OR payload_json ->> 'status' = 'paid')`,
      pushed.orderId,
      dish.product,
      pushed.at,
    ),
  );
  return (await Promise.all(rivals)).flat().length > 0;
}
