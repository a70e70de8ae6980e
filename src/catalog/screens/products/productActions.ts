/*
 * Holds what happens when a control of a product row is used, keyed by action name. Some actions
 * only change the selection or open a sheet. Those that call the server go through
 * admin.runRowAction under the product's id, the same id the list asks isBusy about. After a
 * successful write they await catalog.changed with a message for the user.
 */
import {
  deleteAdminCatalogProduct,
  duplicateAdminCatalogProduct,
  getAdminCatalogProductDetail,
  reorderAdminCatalogProducts,
  updateAdminCatalogProductAvailability,
} from "../../api/productsClient.ts";
import { type MoveStep, orderAfterMove } from "../../rules/branchLists.ts";
import type { AdminCatalogProduct } from "../../rules/catalogRecords.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";

/**
 * Derived from the table, so a new entry there is at once a valid action. This relies on
 * `satisfies`: annotating the table as a Record would widen its keys to string.
 */
export type ProductAction = keyof typeof PRODUCT_ACTIONS;

/** What the controls of a product's row do. */
export const PRODUCT_ACTIONS = {
  select: (menu, product) => menu.selection.toggle(product.id),
  edit,
  moveUp: (menu, product) => move(menu, product, -1),
  moveDown: (menu, product) => move(menu, product, 1),
  toggleAvailability,
  duplicate,
  prices: (menu, product) => menu.openSheet({ kind: "prices", product }),
  configure: (menu, product) => menu.openSheet({ kind: "advanced", product }),
  remove,
} satisfies Record<string, (menu: MenuAdmin, product: AdminCatalogProduct) => unknown>;

/** The list lacks the description. */
function edit({ admin, openSheet }: MenuAdmin, product: AdminCatalogProduct) {
  return admin.runRowAction({
    id: product.id,
    failureTitle: "No se pudo abrir el producto",
    async run() {
      // Just the preview is taken from the detail; the product itself is the one from the row.
      const { preview } = await getAdminCatalogProductDetail(product.id, admin.api);
      openSheet({ kind: "product", edited: { product, preview } });
    },
  });
}

async function move({ admin, catalog, products }: MenuAdmin, product: AdminCatalogProduct, step: MoveStep) {
  // The hub's list, which lingers while the view loads, is sorted by date: sending it would shuffle the menu.
  const productIds = catalog.data?.loadedFor === "products" && orderAfterMove(products, product, step);
  // Stops when another view's list is loaded or when orderAfterMove gives no new order, so no
  // request is sent and the row does not turn busy.
  if (!productIds) return;
  await admin.runRowAction({
    id: product.id,
    failureTitle: "No se pudo reordenar",
    async run() {
      // Sends the complete new order of ids, not the single step.
      await reorderAdminCatalogProducts({ branchId: product.branchId, productIds }, admin.api);
      await catalog.changed("Productos reordenados.");
    },
  });
}

/**
 * `active` is the state before the press, hence the crossed wording: an active product sends false
 * and reports "Producto desactivado."
 */
function toggleAvailability({ admin, catalog }: MenuAdmin, { id, active }: AdminCatalogProduct) {
  return admin.runRowAction({
    id,
    async run() {
      await updateAdminCatalogProductAvailability(id, !active, admin.api);
      await catalog.changed(active ? "Producto desactivado." : "Producto activado.");
    },
  });
}

/**
 * The copy of "Taco" is requested as "Taco copia", and the message uses the name the server
 * returns.
 */
function duplicate({ admin, catalog }: MenuAdmin, { id, name }: AdminCatalogProduct) {
  return admin.runRowAction({
    id,
    failureTitle: "No se pudo duplicar",
    async run() {
      const copy = await duplicateAdminCatalogProduct(id, { name: `${name} copia` }, admin.api);
      await catalog.changed(`Producto ${copy.name} duplicado.`);
    },
  });
}

/**
 * The one action in this table that hands runRowAction a confirmation text.
 */
function remove({ admin, catalog }: MenuAdmin, { id, name }: AdminCatalogProduct) {
  return admin.runRowAction({
    id,
    confirm: { title: "Eliminar producto", message: `Eliminar ${name}?`, confirmLabel: "Eliminar" },
    async run() {
      await deleteAdminCatalogProduct(id, admin.api);
      await catalog.changed("Producto eliminado.");
    },
  });
}
