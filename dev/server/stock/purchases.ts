/*
 * Books a supplier's delivery: it resolves the supplier and articles, checks the lines and the
 * total, stores the purchase and then raises stock line by line. The checks come before the first
 * write, so a refused purchase leaves nothing behind. An article's default cost is not changed by
 * the price paid.
 */
import { sumBy } from "#src/lib/numbers.ts";
import type { AdminSupplierPurchaseInput } from "#src/stock/rules/suppliers/adminSupplierRecords.ts";
import { MAX_PURCHASE_LINES } from "#src/stock/rules/suppliers/purchaseForm.ts";
import { MAX_CENTS, roundCents } from "#src/stock/rules/typedNumbers.ts";
import { badRequest } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { addStock } from "./movements.ts";
import type { Usage } from "./recipeUsage.ts";
import { newRecord, type Purchase, requireArticle, requireSupplier, stock } from "./stockState.ts";

export function receivePurchase(
  organization: Organization,
  input: Required<AdminSupplierPurchaseInput>,
): Purchase {
  // Keeps the lines out of the stored purchase, which holds just their count and total.
  const { items, ...header } = input;
  const { branchId, occurredAt } = header;
  const supplier = requireSupplier(organization, header.supplierId);
  // A supplier without a branch serves all of them.
  if ((supplier.branchId ?? branchId) !== branchId) throw badRequest("El proveedor no surte a esa sucursal.");
  const lines = items.map((line) => ({ ...line, item: requireArticle(organization, line.ingredientId) }));
  checkLines(lines, branchId);
  // Rounds per line, then adds: 2.5 units at 199 cents make 497.5, which is rounded before it
  // joins the sum.
  const totalCents = sumBy(lines, (line) => roundCents(line.quantity * line.unitCostCents));
  if (totalCents > MAX_CENTS) throw badRequest("El total de la compra es demasiado grande.");

  const purchase: Purchase = {
    ...newRecord(organization, "purchase"),
    ...header,
    totalCents,
    itemCount: lines.length,
    status: "received",
  };
  stock(organization).purchases.push(purchase);
  const reason = `Compra a ${supplier.name}`;
  for (const line of lines) {
    // Passing `occurredAt` gives the movements the date of the purchase instead of the time of
    // entry.
    const cause = { type: "purchase", reason, branchId, sourceId: purchase.id, occurredAt } as const;
    addStock(organization, line, cause);
  }
  return purchase;
}

function checkLines(lines: readonly Usage[], branchId: string): void {
  if (lines.length === 0 || lines.length > MAX_PURCHASE_LINES)
    throw badRequest(`Una compra lleva de 1 a ${MAX_PURCHASE_LINES} partidas.`);
  // Compares article objects, not ids, so it relies on `requireArticle` returning the same object
  // for the same id.
  if (new Set(lines.map(({ item }) => item)).size < lines.length)
    throw badRequest("Hay artículos repetidos.");
  // An article with no branch is refused as well, since null never equals the purchase's branch.
  if (lines.some(({ item }) => item.branchId !== branchId))
    throw badRequest("Hay artículos de otra sucursal.");
}
