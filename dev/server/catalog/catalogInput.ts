/*
 * Finds the rows that an administrator's request names, and reads its bounded numbers. The role
 * check comes before the product lookup, and the caller it returns supplies the organization to
 * search. Branch rules work by narrowing the list first, so a category of another branch counts as
 * missing.
 */
import { ADMIN_ROLES, requireRole } from "../access/callers.ts";
import { badRequest, requireById } from "../http/errors.ts";
import { integer, type Json } from "../http/input.ts";
import type { RouteContext } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";

export const CATALOG = "/v1/admin/catalogo";

export function requireMenuAdmin(c: RouteContext) {
  return requireRole(c, ADMIN_ROLES);
}

/** The product that the path names. */
export function requireProduct(c: RouteContext) {
  const caller = requireMenuAdmin(c);
  return { ...caller, product: productById(caller.organization, c.req.param("id") ?? "") };
}

export function productById(organization: Organization, id: string) {
  return requireById(organization.menuItems, id, "El producto no existe.");
}

export function ofBranch<Item extends { branchId: string }>(
  items: readonly Item[],
  branchId: string,
): Item[] {
  return items.filter((item) => item.branchId === branchId);
}

export function requireCategoryOfBranch(organization: Organization, branchId: string, id: string) {
  return requireById(
    ofBranch(organization.menuCategories, branchId),
    id,
    "La categoría no existe en esa sucursal.",
  );
}

/**
 * Both bounds are allowed values: with 1 and 240, 240 passes and 241 is refused. Without a max,
 * the ceiling is the largest integer a number holds exactly.
 */
export function integerWithin(body: Json, name: string, min: number, max = Number.MAX_SAFE_INTEGER): number {
  const value = integer(body, name);
  if (value < min || value > max) throw badRequest(`El campo ${name} no es válido.`);
  return value;
}
