/*
 * Manages recipes, what each dish consumes and the batches produced, for admin roles throughout. A
 * recipe's lines name articles only, while a dish's line names either an article or a recipe and
 * is kept in `dishLines` under the dish's id. Line ids, labels and counts are added when
 * answering, not stored. The stock effects of sales, production and voiding are left to
 * `consumeSales`, `produceBatch` and `reverseMovements`.
 */
import { nowIso } from "#src/lib/dates.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import type { AdminRecipe, MenuItemLineInput } from "#src/stock/rules/recipes/adminRecipeRecords.ts";
import { ADMIN_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { badRequest, conflict, requireById } from "../http/errors.ts";
import { anyText, flag, type Json, objectList, readBody, text, textOrNull } from "../http/input.ts";
import { matchesFilter, matchesSearch, pageOf, sliceOf } from "../http/lists.ts";
import { createRoutes } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";
import { consumeSales } from "../stock/consumption.ts";
import { reverseMovements } from "../stock/movements.ts";
import { produceBatch } from "../stock/production.ts";
import { batchUsage, costOf, tryExpanding } from "../stock/recipeUsage.ts";
import { branchOrNull, notNegative, positive, type StaffCaller, unitCode } from "../stock/stockInput.ts";
import {
  byName,
  linesOfDish,
  newestFirst,
  newRecord,
  type Recipe,
  requireArticle,
  requireRecipe,
  stock,
} from "../stock/stockState.ts";

export const recipeRoutes = createRoutes();

recipeRoutes.get("/v1/admin/recetas/lineas-platillo", (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const dish = requireDish(organization, c.req.query("menuItemId") ?? "");
  const lines = numbered(dish.id, linesOfDish(organization, dish.id));
  // The label is looked up on each read, so renaming an article or a recipe shows here without
  // touching the dish's lines.
  return c.json({ lines: lines.map((line) => ({ ...line, label: consumedBy(organization, line).name })) });
});

recipeRoutes.post("/v1/admin/recetas/lineas-platillo", async (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const body = await readBody(c);
  const dish = requireDish(organization, text(body, "menuItemId"));
  const lines = objectList(body, "lines").map((line) => ({
    ingredientId: textOrNull(line, "ingredientId", null),
    recipeId: textOrNull(line, "recipeId", null),
    ...readAmount(line),
  }));
  // Called only for the errors it throws. All lines are checked before the assignment below, so
  // one bad line leaves the dish's former lines in place.
  for (const line of lines) consumedBy(organization, line);
  // The list replaces the former one whole, and an empty list leaves the dish consuming nothing.
  stock(organization).dishLines[dish.id] = lines;
  return c.json({ menuItemId: dish.id, lineCount: lines.length });
});

recipeRoutes.post("/v1/admin/recetas/sync-consumption", (c) =>
  c.json(consumeSales(requireRole(c, ADMIN_ROLES).organization)),
);

recipeRoutes.get("/v1/admin/recetas/produccion", (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const batches = stock(organization).batches.filter(
    ({ branchId, recipeId }) =>
      matchesFilter(c, "branchId", branchId) && matchesFilter(c, "recipeId", recipeId),
  );
  return c.json(sliceOf(c, newestFirst(batches)));
});

recipeRoutes.post("/v1/admin/recetas/produccion", async (c) => {
  const caller = requireRole(c, ADMIN_ROLES);
  const body = await readBody(c);
  // The batch count has to be above zero, but the actual quantity may be zero, so a batch that
  // yielded nothing can still be recorded.
  const input = {
    recipeId: text(body, "recipeId"),
    branchId: requireBranch(caller, text(body, "branchId")).id,
    batchCount: positive(body, "batchCount"),
    actualQuantity: notNegative(body, "actualQuantity"),
    notes: anyText(body, "notes", ""),
  };
  return c.json(produceBatch(caller.organization, input, caller.user.id), 201);
});

recipeRoutes.post("/v1/admin/recetas/produccion/:id/anular", (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const batch = requireById(stock(organization).batches, c.req.param("id"), "El lote no existe.");
  // The status test lets the request be repeated: a second call finds the batch voided and doesn't
  // return the same stock again.
  if (batch.status === "recorded") reverseMovements(organization, batch.id, "Lote anulado");
  batch.status = "voided";
  return c.json(batch);
});

recipeRoutes.get("/v1/admin/recetas", (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const recipes = stock(organization)
    .recipes.filter(
      ({ name, active }) =>
        matchesSearch(c, name) && matchesFilter(c, "status", active ? "active" : "inactive"),
    )
    .map((recipe) => present(organization, recipe));
  return c.json(pageOf(c, recipes.sort(byName)));
});

recipeRoutes.post("/v1/admin/recetas", async (c) => {
  const caller = requireRole(c, ADMIN_ROLES);
  const { organization } = caller;
  const fields = readRecipe(caller, await readBody(c));
  // A new recipe starts with no stock and no minimum; `readRecipe` returns neither, so the body
  // can't set them.
  const recipe = { ...newRecord(organization, "recipe"), ...fields, stockQuantity: 0, minStockQuantity: 0 };
  stock(organization).recipes.push(recipe);
  return c.json(present(organization, recipe), 201);
});

// Registered after the fixed paths such as `produccion`, which have the same shape and would
// otherwise be open to being read as a recipe id.
recipeRoutes.get("/v1/admin/recetas/:id", (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const recipe = requireRecipe(organization, c.req.param("id"));
  // A failure while expanding is kept as a value and sent as `expansionError`, so a recipe whose
  // cost can't be worked out can still be opened. The cost is that of one batch, rounded as a
  // total.
  const expansion = tryExpanding(() => ({
    totalCostCents: roundHalfUp(costOf(batchUsage(organization, recipe, 1))),
  }));
  // This lookup is outside `tryExpanding`, so a missing article fails the whole request. The
  // inventory's refusal to delete an article used in a recipe keeps that from arising.
  const lines = numbered(recipe.id, recipe.lines).map((line) => ({
    ...line,
    notes: "",
    ingredientName: requireArticle(organization, line.ingredientId).name,
  }));
  return c.json({
    recipe: present(organization, recipe),
    lines,
    expansion: expansion.value,
    expansionError: expansion.error,
  });
});

recipeRoutes.patch("/v1/admin/recetas/:id", async (c) => {
  const caller = requireRole(c, ADMIN_ROLES);
  const recipe = requireRecipe(caller.organization, c.req.param("id"));
  // Unlike an article's edit, nothing falls back to the stored recipe: the body carries the whole
  // recipe and its lines replace the old ones. The stock figures stay, since `readRecipe` doesn't
  // return them.
  Object.assign(recipe, readRecipe(caller, await readBody(c)), { updatedAt: nowIso() });
  return c.json(present(caller.organization, recipe));
});

recipeRoutes.delete("/v1/admin/recetas/:id", (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const recipe = requireRecipe(organization, c.req.param("id"));
  if (countDishes(organization, recipe) > 0)
    throw conflict("La receta se usa en platillos. Quítala de ellos primero.");
  const state = stock(organization);
  state.recipes = state.recipes.filter((other) => other !== recipe);
  // `countDishes` looks only at dishes on the menu, so lines kept under the id of a dish no longer
  // there can still name this recipe. They are removed here.
  for (const [dishId, lines] of Object.entries(state.dishLines)) {
    state.dishLines[dishId] = lines.filter(({ recipeId }) => recipeId !== recipe.id);
  }
  return c.json({ ok: true });
});

function requireDish({ menuItems }: Organization, id: string) {
  return requireById(menuItems, id, "El platillo no existe.");
}

/**
 * Exactly one of the two ids must be given; both or neither is a bad request. It returns the
 * record found, so callers use it both to validate a line and to get its name.
 */
function consumedBy(organization: Organization, { ingredientId, recipeId }: MenuItemLineInput) {
  if (ingredientId && !recipeId) return requireArticle(organization, ingredientId);
  if (recipeId && !ingredientId) return requireRecipe(organization, recipeId);
  throw badRequest("Cada línea lleva un artículo o una receta.");
}

function readAmount(line: Json) {
  return { quantity: positive(line, "quantity"), unit_code: unitCode(line, "unit_code") };
}

/**
 * Each ingredient is resolved as it is read, so one unknown article rejects the recipe before
 * anything is stored.
 */
function readRecipe(caller: StaffCaller, body: Json) {
  return {
    branchId: branchOrNull(caller, body),
    name: text(body, "name"),
    yieldQuantity: positive(body, "yieldQuantity"),
    yieldUnitCode: unitCode(body, "yieldUnitCode"),
    isStocked: flag(body, "isStocked"),
    notes: anyText(body, "notes"),
    active: flag(body, "active"),
    lines: objectList(body, "lines").map((line) => ({
      ingredientId: requireArticle(caller.organization, text(line, "ingredientId")).id,
      ...readAmount(line),
    })),
  };
}

/** Lines are replaced all at once, so their place is all the identity they need. */
function numbered<Line>(ownerId: string, lines: readonly Line[]) {
  // Positions count from zero: the third line of recipe `r1` becomes `r1_line_2`. After a reorder
  // the same id can mean another line, so it shouldn't be kept across edits.
  return lines.map((line, sortOrder) => ({ ...line, id: `${ownerId}_line_${sortOrder}`, sortOrder }));
}

/**
 * Counts dishes and not lines, so a dish that uses the recipe twice adds one.
 */
function countDishes(organization: Organization, recipe: Recipe): number {
  return organization.menuItems.filter(({ id }) =>
    linesOfDish(organization, id).some(({ recipeId }) => recipeId === recipe.id),
  ).length;
}

function present(organization: Organization, recipe: Recipe): AdminRecipe {
  // The lines are left out and only their number is sent; the detail route adds them separately.
  const { lines, ...fields } = recipe;
  return { ...fields, lineCount: lines.length, linkedMenuItemCount: countDishes(organization, recipe) };
}
