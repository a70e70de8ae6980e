/*
 * Serves the admin requests for inventory articles and stock movements, changing in place the
 * state that `stock(organization)` returns. A handler checks the role before it reads the body,
 * and articles go out through `present`, which computes the low-stock mark and the recipe count at
 * request time instead of storing them. Once an article exists, these routes change its quantity
 * only by recording a movement with `addStock`: `readArticle`, which feeds both creation and
 * editing, leaves `stockQuantity` out.
 */
import { nowIso } from "#src/lib/dates.ts";
import {
  ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES,
  type AdminInventoryItem,
} from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { MANAGER_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { badRequest, conflict } from "../http/errors.ts";
import { anyText, flag, type Json, number, oneOf, readBody, text, textOrNull } from "../http/input.ts";
import { matchesFilter, matchesSearch, pageOf } from "../http/lists.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";
import { addStock } from "../stock/movements.ts";
import { linesConsumedBy } from "../stock/recipeUsage.ts";
import { shortageOf, stockHealthOf } from "../stock/shortages.ts";
import {
  cents,
  notNegative,
  positive,
  STOREROOM_ROLES,
  type StaffCaller,
  unitCode,
} from "../stock/stockInput.ts";
import { type Article, byName, newestFirst, newRecord, requireArticle, stock } from "../stock/stockState.ts";
import { UNITS } from "../stock/units.ts";

export const inventoryRoutes = createRoutes();

inventoryRoutes.get("/v1/admin/inventory/units", (c) => {
  requireRole(c, STOREROOM_ROLES);
  return c.json({ units: UNITS });
});

inventoryRoutes.get("/v1/admin/inventario", (c) => {
  const { organization } = requireRole(c, STOREROOM_ROLES);
  // The status filter has to follow `present`, since `lowStock` exists only on the presented
  // article. The cheaper filters on stored fields go first, because `present` scans the recipes
  // for each article it receives. One matching status is enough, so an active article that runs
  // short is listed under both "active" and "low_stock".
  const articles = stock(organization)
    .articles.filter(({ branchId, name }) => matchesFilter(c, "branchId", branchId) && matchesSearch(c, name))
    .filter(({ id }) => matchesFilter(c, "ingredientId", id))
    .map((article) => present(organization, article))
    .filter((article) => statusesOf(article).some((status) => matchesFilter(c, "status", status)));
  // The sort reorders the new array that the filters built, so the stored articles keep their
  // order.
  return c.json(pageOf(c, articles.sort(byName)));
});

inventoryRoutes.get("/v1/admin/inventario/faltantes", (c) => {
  const { organization } = requireRole(c, STOREROOM_ROLES);
  return c.json(stockHealthOf(organization, c.req.query("branchId")));
});

inventoryRoutes.get("/v1/admin/inventario/movimientos", (c) => {
  const { organization } = requireRole(c, STOREROOM_ROLES);
  // Here the `status` parameter is compared with the movement type, unlike in the article list,
  // where it means active, inactive or low stock.
  const movements = stock(organization).movements.filter(
    (movement) =>
      matchesFilter(c, "branchId", movement.branchId) &&
      matchesFilter(c, "ingredientId", movement.ingredientId) &&
      matchesFilter(c, "status", movement.movementType) &&
      matchesSearch(c, movement.ingredientName, movement.reason),
  );
  return c.json(pageOf(c, newestFirst(movements)));
});

inventoryRoutes.post("/v1/admin/inventario/movimientos", async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const body = await readBody(c);
  const item = requireArticle(caller.organization, text(body, "ingredientId"));
  const type = oneOf(body, "movementType", ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES);
  const quantity = number(body, "quantityDelta");
  // The delta is signed. Waste must take stock out, so -2 passes while 2 is refused; the other
  // manual types may go either way, but a zero would record a movement that moves nothing.
  if (quantity === 0 || (type === "waste" && quantity > 0)) throw badRequest("La cantidad no es válida.");
  const change = { item, quantity, unitCostCents: cents(body, "unitCostCents") };
  // The branch comes from the article and not from the body, so a movement is booked where the
  // article is kept, once the caller has passed the check for that branch.
  const cause = {
    type,
    reason: anyText(body, "reason", ""),
    branchId: requireBranch(caller, item.branchId).id,
  };
  return c.json(addStock(caller.organization, change, cause), 201);
});

inventoryRoutes.post("/v1/admin/inventario", async (c) => {
  const caller = requireRole(c, STOREROOM_ROLES);
  const { organization } = caller;
  const body = await readBody(c);
  // The opening quantity is written straight on the record, so `lastMovementAt` starts as null
  // even when the article begins with stock.
  const article: Article = {
    ...newRecord(organization, "article"),
    ...readArticle(caller, body),
    stockQuantity: notNegative(body, "stockQuantity", 0),
    lastMovementAt: null,
  };
  stock(organization).articles.push(article);
  return c.json(present(organization, article), 201);
});

inventoryRoutes.patch("/v1/admin/inventario/:id", async (c) => {
  const { caller, article } = requireOwnArticle(c);
  // `readArticle` finishes before `Object.assign` begins, so a bad field raises its error while
  // the stored article is still unchanged.
  Object.assign(article, readArticle(caller, await readBody(c), article), { updatedAt: nowIso() });
  return c.json(present(caller.organization, article));
});

inventoryRoutes.delete("/v1/admin/inventario/:id", (c) => {
  const { caller, article } = requireOwnArticle(c);
  const state = stock(caller.organization);
  // An article stays as long as a movement, a recipe line or a dish's consumption names its id.
  // Deleting it earlier would leave ids that resolve to nothing, and a recipe's detail, which
  // looks up each ingredient by id, would fail.
  const uses = [
    ...state.movements,
    ...state.recipes.flatMap(({ lines }) => lines),
    ...caller.organization.menuItems.flatMap(({ id }) => linesConsumedBy(caller.organization, id)),
  ];
  if (uses.some(({ ingredientId }) => ingredientId === article.id)) {
    throw conflict("El artículo tiene recetas, movimientos o compras. Desactívalo en su lugar.");
  }
  state.articles = state.articles.filter((other) => other !== article);
  return c.json({ ok: true });
});

/**
 * Shared entry to editing and deleting: role first, then the article, then its branch, which can
 * be checked only once the article is known.
 */
function requireOwnArticle(c: RouteContext) {
  const caller = requireRole(c, STOREROOM_ROLES);
  const article = requireArticle(caller.organization, c.req.param("id") ?? "");
  requireBranch(caller, article.branchId);
  return { caller, article };
}

/**
 * With `stored`, a field missing from the body keeps its present value; without it, yield factor
 * falls back to 1, minimum stock to 0 and both flags to true. `??` replaces only null and
 * undefined, so a stored `trackStock` of false survives an edit that doesn't mention it.
 */
function readArticle(caller: StaffCaller, body: Json, stored?: Article) {
  return {
    branchId: requireBranch(caller, text(body, "branchId", stored?.branchId)).id,
    name: text(body, "name", stored?.name),
    unit_code: unitCode(body, "unit_code", stored?.unit_code),
    purchase_unit_code: textOrNull(body, "purchase_unit_code", stored?.purchase_unit_code ?? null),
    yieldFactor: positive(body, "yieldFactor", stored?.yieldFactor ?? 1),
    defaultCostCents: cents(body, "defaultCostCents", stored?.defaultCostCents),
    minStockQuantity: notNegative(body, "minStockQuantity", stored?.minStockQuantity ?? 0),
    trackStock: flag(body, "trackStock", stored?.trackStock ?? true),
    active: flag(body, "active", stored?.active ?? true),
  };
}

/**
 * Being inactive hides a shortage: an inactive article with low stock reports "inactive" alone.
 */
function statusesOf({ active, lowStock }: AdminInventoryItem): string[] {
  if (!active) return ["inactive"];
  return lowStock ? ["active", "low_stock"] : ["active"];
}

/**
 * Counts recipes and not lines, so a recipe that lists the article twice adds one. An article
 * whose stock isn't tracked is never low, whatever its quantity.
 */
function present(organization: Organization, article: Article): AdminInventoryItem {
  const recipes = stock(organization).recipes.filter(({ lines }) =>
    lines.some(({ ingredientId }) => ingredientId === article.id),
  );
  return {
    ...article,
    lowStock: article.trackStock && shortageOf(article) !== null,
    recipeCount: recipes.length,
  };
}
