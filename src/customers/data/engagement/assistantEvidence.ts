// No screen leads here.

import { DAY_MS } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import type { BusinessAssistantSignals } from "../../rules/engagement/businessAssistant.ts";
import type { EngagementState } from "../../rules/engagement/engagementRecords.ts";

/**
 * An exclusive limit, compared with the rounded margin: 34.4 becomes 34 and is listed, while 34.6
 * becomes 35 and is not.
 */
const MIN_MARGIN_PERCENT = 35;
/**
 * Looks ahead from the given moment: on 1 May, cards that expire up to 31 May are counted.
 */
const EXPIRY_WARNING_DAYS = 30;
/**
 * Looks back from the given moment: on 15 June, a customer whose last order came before 1 May is
 * absent.
 */
const ABSENCE_DAYS = 45;

type LowStockIngredient = { id: string; branchId: string; name: string; stock: number; minimum: number };

interface LowMarginProduct {
  id: string;
  branchId: string;
  name: string;
  price: number;
  unitCost: number;
  marginPercent: number;
}

/** The one furthest below its minimum first. */
export function loadLowStockIngredients(
  db: SqlHandle,
  organizationId: string,
): Promise<LowStockIngredient[]> {
  // Stock equal to the minimum is not low, and untracked or inactive ingredients are left out.
  // Names settle equal shortfalls, so the first row, which the assistant's action picks, does not
  // vary.
  return db.getAllAsync(
    `SELECT id, branch_id AS branchId, name, stock_quantity AS stock, min_stock_quantity AS minimum
     FROM ingredients
     WHERE organization_id = ? AND active = 1 AND track_stock = 1 AND stock_quantity < min_stock_quantity
     ORDER BY min_stock_quantity - stock_quantity DESC, name`,
    organizationId,
  );
}

/** The lowest margin first. A product costs what its recipe does, or else its estimate. */
export function loadLowMarginProducts(db: SqlHandle, organizationId: string): Promise<LowMarginProduct[]> {
  // A price of 10000 with a cost of 7000 gives 3000 * 100.0 / 10000 = 30, below 35, so it is
  // listed. The 100.0 forces a division with decimals, and the inner price > 0 keeps zero out of
  // the divisor. A product with neither recipe cost nor estimate has cost 0 and margin 100, so it
  // stays out. A cost above the price gives a negative margin and sorts to the front.
  return db.getAllAsync(
    `SELECT *, ROUND((price - unitCost) * 100.0 / price) AS marginPercent FROM (
       SELECT item.id, item.branch_id AS branchId, item.name, item.price,
         CASE WHEN recipe.cost > 0 THEN recipe.cost ELSE COALESCE(details.estimated_cost, 0) END AS unitCost
       FROM menu_items item
       LEFT JOIN menu_item_details details ON details.menu_item_id = item.id
       LEFT JOIN (
         SELECT menu_item_id, SUM(quantity * unit_cost) AS cost FROM menu_item_ingredients GROUP BY menu_item_id
       ) recipe ON recipe.menu_item_id = item.id
       WHERE item.organization_id = ? AND item.active = 1 AND item.price > 0
     )
     WHERE marginPercent < ? ORDER BY marginPercent, name`,
    [organizationId, MIN_MARGIN_PERCENT],
  );
}

/** Cards past their date count as expiring, and customers who never bought as absent. */
export async function loadAssistantSignals(
  db: SqlHandle,
  {
    organizationId,
    customers,
    promotions,
  }: Pick<EngagementState, "organizationId" | "customers" | "promotions">,
  now: Date,
): Promise<BusinessAssistantSignals> {
  // Gives ISO text in one fixed format, so comparing it as text with other dates of that format
  // follows time. Negative days go back.
  const inDays = (days: number) => new Date(now.getTime() + days * DAY_MS).toISOString();
  const visitLimit = inDays(-ABSENCE_DAYS);
  // The table and condition become part of the SQL text, so they must stay literals written in
  // this function. Values go through params, whose placeholders follow the organization's.
  const count = async (table: string, condition: string, ...params: string[]) => {
    const sql = `SELECT COUNT(*) FROM ${table} WHERE organization_id = ? AND ${condition}`;
    return (await selectValue<number>(db, sql, [organizationId, ...params])) ?? 0;
  };
  // The first two counts come from the same queries the actions use, so a count above zero means
  // that the action has a row to work on. Customers and promotions are counted from the state
  // passed in, without another query. A missing lastOrderAt becomes empty text, which sorts before
  // any date.
  return {
    lowStockCount: (await loadLowStockIngredients(db, organizationId)).length,
    lowMarginProductCount: (await loadLowMarginProducts(db, organizationId)).length,
    expiringGiftCardCount: await count(
      "gift_cards",
      "status = 'active' AND current_balance > 0 AND expires_at <> '' AND expires_at <= ?",
      inDays(EXPIRY_WARNING_DAYS),
    ),
    customersWithoutVisitCount: customers.filter(({ lastOrderAt }) => (lastOrderAt ?? "") < visitLimit)
      .length,
    pendingIntegratedPaymentCount: await count(
      "payments",
      "method = 'integrated_card' AND status = 'pending_integrated'",
    ),
    activePromotionCount: promotions.filter((promotion) => promotion.active).length,
  };
}
