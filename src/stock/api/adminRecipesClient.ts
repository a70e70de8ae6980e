/*
 * Talks to the admin API about recipes, the lines that tie dishes to stock, and production
 * batches. Nearly every call goes through one small wrapper that adds the same set of reply
 * messages. The recipe list is the base for gathering all recipes, and the dish lines are read and
 * written at a single path. Two of the calls act on stock beyond the record they name: syncing
 * consumption and recording production.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, type AdminApiRequest, requestAdminApi } from "#src/store/api/adminApi.ts";
import { FIELD_NAMING_REPLY_MESSAGES, readAdminApi } from "#src/store/api/adminReplies.ts";
import { recordPath } from "#src/store/api/http.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";
import type {
  AdminMenuItemLinesInput,
  AdminProductionBatchInput,
  AdminRecipe,
  AdminRecipeInput,
} from "../rules/recipes/adminRecipeRecords.ts";
import {
  consumptionResult,
  menuItemLine,
  productionBatch,
  recipe,
  recipeDetail,
  recipeList,
  replacedLines,
} from "./recipeReaders.ts";
import { type ListParams, type ListRequest, listPath } from "./stockRequests.ts";

const RECIPES = "/v1/admin/recetas";
const DISH_LINES = `${RECIPES}/lineas-platillo`;
const PRODUCTION = `${RECIPES}/produccion`;

type RecipeListParams = Pick<ListParams, "search" | "status" | "page" | "pageSize">;

/**
 * The one place where the reply messages are chosen. A new call that skips this wrapper would
 * report failed replies differently from its neighbours.
 */
function ask<T>(reader: read.Reader<T>, request: AdminApiRequest): Promise<T> {
  return readAdminApi(reader, request, FIELD_NAMING_REPLY_MESSAGES);
}

export function listAdminRecipes({ params, ...options }: ListRequest<RecipeListParams> = {}) {
  return ask(recipeList, { ...options, path: listPath(RECIPES, params) });
}

/** Every recipe. The reply doesn't tell how its pages are numbered, so the first may come twice. */
export async function listWholeAdminRecipes(options?: AdminApiOptions): Promise<AdminRecipe[]> {
  // Keyed by id, so a page that comes twice adds nothing; the later copy of a recipe replaces the
  // earlier one in its place.
  const gathered = new Map<string, AdminRecipe>();
  for (let page = 0; ; page += 1) {
    const known = gathered.size;
    const { items, total } = await listAdminRecipes({ params: { page, pageSize: 100 }, ...options });
    for (const item of items) gathered.set(item.id, item);
    // With 150 recipes and pages counted from 0, pages 0 and 1 bring 100 and 50, and the total is
    // reached. If the server counts from 1 and answers page 0 with its first page, page 1 repeats
    // those 100. That lack of growth is tolerated up to page 1, and page 2 brings the other 50.
    // From page 2 on, a page with nothing new ends the loop, which would otherwise never stop if
    // the total were higher than what the server lists.
    if (gathered.size >= total || (page > 1 && gathered.size === known)) return [...gathered.values()];
  }
}

export function getAdminRecipeDetail(id: string, options?: AdminApiOptions) {
  return ask(recipeDetail, { ...options, path: recordPath(RECIPES, id) });
}

export function createAdminRecipe(body: AdminRecipeInput, options?: AdminApiOptions) {
  return ask(recipe, { ...options, path: RECIPES, method: "POST", body, lookFirst: "las recetas" });
}

/**
 * Takes the complete input, unlike the update of an article, which accepts any part of it.
 */
export function updateAdminRecipe(id: string, body: AdminRecipeInput, options?: AdminApiOptions) {
  return ask(recipe, { ...options, path: recordPath(RECIPES, id), method: "PATCH", body });
}

export async function deleteAdminRecipe(id: string, options?: AdminApiOptions): Promise<void> {
  await requestAdminApi({ ...options, path: recordPath(RECIPES, id), method: "DELETE" });
}

export function getAdminMenuItemLines(menuItemId: string, options?: AdminApiOptions) {
  const path = withListQuery(DISH_LINES, { menuItemId });
  return ask(read.member("lines", read.list(menuItemLine)), { ...options, path });
}

/**
 * Posts to the path that the lines are read from, and the reply has its own reader instead of the
 * one for a single line.
 */
export function setAdminMenuItemLines(body: AdminMenuItemLinesInput, options?: AdminApiOptions) {
  return ask(replacedLines, { ...options, path: DISH_LINES, method: "POST", body });
}

/** Has the server take its recent sales out of stock. */
export function syncAdminRecipeConsumption(body: object = {}, options?: AdminApiOptions) {
  // Marked as a request that may take minutes, the only one here that is. The body may be left
  // out, and an empty object is sent then.
  return ask(consumptionResult, {
    ...options,
    path: `${RECIPES}/sync-consumption`,
    method: "POST",
    body,
    mayTakeMinutes: true,
    lookFirst: "los movimientos de Inventario",
  });
}

/**
 * The first argument is required, so a call without filters passes an empty object. There is no
 * paging here: a caller who needs more than 50 batches must raise the limit.
 */
export function listAdminProductionBatches(
  { branchId, recipeId, limit = 50 }: { branchId?: string; recipeId?: string; limit?: number },
  options?: AdminApiOptions,
) {
  const path = withListQuery(PRODUCTION, { branchId, recipeId, limit });
  return ask(read.member("items", read.list(productionBatch)), { ...options, path });
}

export function recordAdminProductionBatch(body: AdminProductionBatchInput, options?: AdminApiOptions) {
  return ask(productionBatch, {
    ...options,
    path: PRODUCTION,
    method: "POST",
    body,
    lookFirst: "las existencias de la receta",
  });
}

/**
 * Voids through a POST to the batch's own action path, with an empty body, and answers with the
 * batch. Recipes, by contrast, are removed with DELETE and return nothing.
 */
export function voidAdminProductionBatch(id: string, options?: AdminApiOptions) {
  const path = recordPath(PRODUCTION, id, "anular");
  return ask(productionBatch, { ...options, path, method: "POST", body: {} });
}
