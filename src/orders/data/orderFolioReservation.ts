/*
 * Works out the folio and business date for a new order from the orders already stored. Numbering
 * runs separately for each branch and date, so the date has to be settled before the largest folio
 * can be looked up.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { businessDateForInstant, DEFAULT_BUSINESS_DAY_CUTOFF_HOUR } from "#src/store/rules/businessDay.ts";
import { nextOrderFolio } from "../rules/orderFolio.ts";

/** Writes nothing: the folio is taken only if the order is inserted in the same transaction. */
export async function reserveOrderFolio(
  db: SqlHandle,
  order: { organizationId: string; branchId: string; nowIso: string },
): Promise<{ folio: number; folioDate: string }> {
  const cutoffHour = await selectValue<number>(
    db,
    "SELECT business_day_cutoff_hour FROM organizations WHERE id = ?",
    order.organizationId,
  );
  // Hour 0 is kept, because ?? replaces only a null or undefined cutoff.
  const folioDate = businessDateForInstant(order.nowIso, cutoffHour ?? DEFAULT_BUSINESS_DAY_CUTOFF_HOUR);
  // MAX over no rows is NULL, as for the first order of a date.
  const largest = await selectValue<number>(
    db,
    "SELECT MAX(folio) FROM orders WHERE branch_id = ? AND folio_date = ?",
    [order.branchId, folioDate],
  );
  return { folio: nextOrderFolio(largest), folioDate };
}
