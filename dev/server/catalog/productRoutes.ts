/*
 * Serves the products themselves, from creation and ordering to bulk edits, pausing, copying and
 * deletion. Handlers check the role, read and validate the body, then leave the change to the
 * product functions, which keep the sale flag right for the category. Replies are presented again
 * from the changed row, so they show the outcome and not the request.
 */
import { flag, readBody, text, textList } from "../http/input.ts";
import { createRoutes } from "../http/routes.ts";
import {
  CATALOG,
  integerWithin,
  ofBranch,
  requireCategoryOfBranch,
  requireMenuAdmin,
  requireProduct,
} from "./catalogInput.ts";
import { presentDetail, presentProduct } from "./catalogReplies.ts";
import { MAX_TAX_RATE_BPS, readProductBody } from "./productBody.ts";
import { changeProduct } from "./productChanges.ts";
import { addProduct, duplicateProduct, removeProduct } from "./productLifecycle.ts";
import { reorder } from "./sortOrders.ts";

const PRODUCTS = `${CATALOG}/productos`;

export const productRoutes = createRoutes();

productRoutes.post(PRODUCTS, async (c) => {
  const { organization } = requireMenuAdmin(c);
  const { row, extras } = readProductBody(organization, await readBody(c));
  // The course follows the area's station and is set only at creation; a later edit of the product
  // does not touch it.
  const defaultCourse = row.station === "bar" ? "beverage" : "main";
  const ticketFields = { kitchenName: "", customerName: "", showOnSalesTicket: true };
  const product = addProduct(organization, { ...row, ...ticketFields, defaultCourse }, extras);
  return c.json(presentProduct(organization, product), 201);
});

productRoutes.post(`${PRODUCTS}/reordenar`, async (c) => {
  const { organization } = requireMenuAdmin(c);
  const body = await readBody(c);
  // Narrowed to one branch first, as each branch orders its own menu.
  reorder(ofBranch(organization.menuItems, text(body, "branchId")), textList(body, "productIds"));
  return c.json({ ok: true });
});

// Stands before the routes with an id, which would take "bulk" for one.
productRoutes.patch(`${PRODUCTS}/bulk`, async (c) => {
  const { organization } = requireMenuAdmin(c);
  const body = await readBody(c);
  const ids = textList(body, "productIds");
  // Ids that match no product are passed over, so the updated count can be lower than the number
  // of ids sent.
  const products = organization.menuItems.filter(({ id }) => ids.includes(id));
  // Only fields present in the body become changes. Price 0 is therefore a real change, while a
  // missing price leaves each product's own.
  const changes = {
    ...("categoryId" in body && { categoryId: text(body, "categoryId") }),
    ...("priceCents" in body && { price: integerWithin(body, "priceCents", 0) }),
    ...("active" in body && { active: flag(body, "active") }),
  };
  const extras =
    "taxRateBps" in body ? { taxRateBps: integerWithin(body, "taxRateBps", 0, MAX_TAX_RATE_BPS) } : {};
  // All products are checked before the first one changes. If ten are moved to a category of
  // branch A and one belongs to branch B, the request fails and none has moved. Without a new
  // category, each product's present one is checked.
  for (const { branchId, categoryId } of products) {
    requireCategoryOfBranch(organization, branchId, changes.categoryId ?? categoryId);
  }
  for (const product of products) changeProduct(organization, product, changes, extras);
  return c.json({ updatedCount: products.length });
});

productRoutes.get(`${PRODUCTS}/:id`, (c) => {
  const { organization, product } = requireProduct(c);
  return c.json(presentDetail(organization, product));
});

productRoutes.patch(`${PRODUCTS}/:id`, async (c) => {
  const { organization, product } = requireProduct(c);
  // Despite being a patch, this reads the same full body as creation, so a field that creation
  // requires is required here too.
  const { row, extras } = readProductBody(organization, await readBody(c));
  changeProduct(organization, product, row, extras);
  return c.json(presentProduct(organization, product));
});

productRoutes.patch(`${PRODUCTS}/:id/disponibilidad`, async (c) => {
  const { organization, product } = requireProduct(c);
  // The choice is remembered even while the category is paused: the product stays off sale for
  // now, and the reply already shows it as active.
  changeProduct(organization, product, { active: flag(await readBody(c), "active") });
  return c.json(presentProduct(organization, product));
});

productRoutes.post(`${PRODUCTS}/:id/duplicar`, async (c) => {
  const { organization, product } = requireProduct(c);
  // The name serves as both the internal and the public name of the copy.
  const copy = duplicateProduct(organization, product, text(await readBody(c), "name"));
  return c.json(presentProduct(organization, copy), 201);
});

productRoutes.delete(`${PRODUCTS}/:id`, (c) => {
  const { organization, product } = requireProduct(c);
  removeProduct(organization, product.id);
  return c.body(null, 204);
});
