/*
 * Lets a menu administrator create, order, rename, pause and delete the categories of a branch.
 * Handlers check the role first, then change the organization's rows in place and answer with the
 * presented category or a bare confirmation. Pausing goes through setCategoryActive, because it
 * must also reach the products inside.
 */
import { createLocalId } from "#src/lib/ids.ts";
import { requireBranch } from "../access/callers.ts";
import { badRequest, conflict, requireById } from "../http/errors.ts";
import { flag, integer, readBody, text, textList } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { CATALOG, ofBranch, requireMenuAdmin } from "./catalogInput.ts";
import { presentCategory } from "./catalogReplies.ts";
import { setCategoryActive } from "./productChanges.ts";
import { reorder } from "./sortOrders.ts";

export const categoryRoutes = createRoutes();

categoryRoutes.post(`${CATALOG}/categorias`, async (c) => {
  const caller = requireMenuAdmin(c);
  const { organization } = caller;
  const body = await readBody(c);
  // No active flag is stored on the row. A new category counts as active because its new id is not
  // in the list of inactive ones.
  const category = {
    id: createLocalId("category"),
    organizationId: organization.id,
    branchId: requireBranch(caller, text(body, "branchId")).id,
    name: text(body, "name"),
    sortOrder: integer(body, "sortOrder"),
  };
  organization.menuCategories.push(category);
  return c.json(presentCategory(organization, category), 201);
});

categoryRoutes.post(`${CATALOG}/categorias/reordenar`, async (c) => {
  const { organization } = requireMenuAdmin(c);
  const body = await readBody(c);
  const categories = ofBranch(organization.menuCategories, text(body, "branchId"));
  const ids = textList(body, "categoryIds");
  // The counts are compared before anything moves: three ids for a branch with four categories are
  // refused, and the old order stays.
  if (ids.length !== categories.length) throw badRequest("El nuevo orden debe incluir todas las categorías.");
  reorder(categories, ids);
  return c.json({ ok: true });
});

categoryRoutes.patch(`${CATALOG}/categorias/:id`, async (c) => {
  const { organization, category } = requireCategory(c);
  const body = await readBody(c);
  // Both values are read before either is written, so a body that fails on the second leaves the
  // name as it was.
  const [name, active] = [text(body, "name"), flag(body, "active")];
  category.name = name;
  setCategoryActive(organization, category.id, active);
  return c.json(presentCategory(organization, category));
});

categoryRoutes.delete(`${CATALOG}/categorias/:id`, (c) => {
  const { organization, category } = requireCategory(c);
  // Paused products count too, so a category can go only once its products have been moved or
  // deleted. Otherwise their categoryId would point at nothing.
  if (presentCategory(organization, category).itemCount > 0) throw conflict("La categoría tiene productos.");
  organization.menuCategories = organization.menuCategories.filter((other) => other !== category);
  return c.body(null, 204);
});

function requireCategory(c: RouteContext) {
  const { organization } = requireMenuAdmin(c);
  const category = requireById(
    organization.menuCategories,
    c.req.param("id") ?? "",
    "La categoría no existe.",
  );
  return { organization, category };
}
