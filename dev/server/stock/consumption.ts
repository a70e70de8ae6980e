/*
 * Turns paid orders into stock withdrawals. Orders whose ids are already in the stock section are
 * set aside, the others are expanded into usages of articles and stocked recipes, and `takeStock`
 * writes one movement per usage. The id list is what keeps a later run from taking the same order
 * twice.
 */
import type { AdminRecipeConsumptionResult } from "#src/stock/rules/recipes/adminRecipeRecords.ts";
import { type Json, objectsOf } from "../http/input.ts";
import type { Organization } from "../organization/organization.ts";
import { listRecords } from "../sync/records.ts";
import { takeStock } from "./movements.ts";
import { dishUsage, tryExpanding, type Usage } from "./recipeUsage.ts";
import { stock } from "./stockState.ts";

/** Takes every paid order out of stock, once. One that cannot be expanded is left for the next run. */
export function consumeSales(organization: Organization): AdminRecipeConsumptionResult {
  // This is the stored array itself, so the push below changes the state; the Set is just a quick
  // lookup.
  const { consumedOrderIds } = stock(organization);
  const consumed = new Set(consumedOrderIds);
  const sales = listRecords(organization, "order").filter(({ payload }) => payload.status === "paid");
  const fresh = sales.filter(({ aggregateId }) => !consumed.has(aggregateId));
  // With five paid orders of which three were consumed before, `ordersSkipped` is 3. Orders that
  // fail to expand are counted in `errors` instead.
  const result: AdminRecipeConsumptionResult = {
    ordersProcessed: 0,
    movementsCreated: 0,
    ordersSkipped: sales.length - fresh.length,
    errors: [],
  };

  for (const { aggregateId: orderId, branchId, payload } of fresh) {
    // The whole order is expanded before anything is taken, so a failing line leaves no
    // half-consumed order.
    const usages = tryExpanding(() => orderUsage(organization, payload));
    if (usages.error !== null) {
      result.errors.push({ orderId, reason: usages.error });
      continue;
    }
    const cause = { reason: "Consumo por venta", branchId: branchId ?? "", sourceId: orderId };
    for (const usage of usages.value) takeStock(organization, usage, { ...cause, type: "sale_consumption" });
    consumedOrderIds.push(orderId);
    result.ordersProcessed += 1;
    result.movementsCreated += usages.value.length;
  }
  return result;
}

/** A cancelled dish that had been made is marked as served. */
function orderUsage(organization: Organization, order: Json): Usage[] {
  const usageOf = (dish: Json, times: number) =>
    dishUsage(organization, String(dish.menuItemId), Number(dish.quantity) * times);
  // A combo part is multiplied by its line: 2 combos with 3 of a part consume 6 portions.
  return objectsOf(order.lines)
    .filter((line) => line.status !== "cancelled" || line.servedAt)
    .flatMap((line) => [
      ...usageOf(line, 1),
      ...objectsOf(line.comboComponents).flatMap((part) => usageOf(part, Number(line.quantity))),
    ]);
}
