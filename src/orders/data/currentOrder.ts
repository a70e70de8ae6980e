import type { ProductProfile } from "#src/catalog/rules/profiles/productProfile.ts";
import { createLock } from "#src/lib/createLock.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { awaitsNextProduct } from "../rules/orderGuards.ts";
import type { OrderDetails } from "../rules/orderRecords.ts";
import {
  type AddMenuItemInput,
  addMenuItemToOrder,
  addMenuItemUnlessConfigurable,
} from "./lines/addMenuItem.ts";
import { loadDetailsOfOrder, loadOrderDetails } from "./orderDetails.ts";
import { loadStandingOrderRow } from "./orderRows.ts";

export type ProductToAdd = Omit<AddMenuItemInput, "orderId" | "tableId">;

export type CurrentOrder = ReturnType<typeof createCurrentOrder>;

/**
 * Follows the order that a screen is capturing. Its steps run one after another, so that two quick
 * taps on a new capture share the order which the first one opens. A paid or cancelled order is
 * forgotten once it has been loaded: the next product starts a new one, unless this one awaits it.
 * A bill that a colleague moves or merges is followed to its new table.
 */
export function createCurrentOrder(start: { orderId?: string | null; tableId?: string | null }) {
  const inTurn = createLock();
  let { tableId } = start;
  let orderId = start.orderId || null;

  return {
    id: () => orderId,

    /** The followed order; without one, `fallbackId`'s, or else the table's open order. */
    load: (db: LocalDatabase, fallbackId?: string): Promise<OrderDetails | null> =>
      inTurn(async () => {
        const found = await loadOrderDetails(db, { orderId: orderId ?? fallbackId, tableId });
        const details = found && (await followMerge(db, found));
        if (!details) return null;
        const { order } = details;
        tableId = order.table_id ?? tableId;
        orderId = isOpenOrderStatus(order.status) || awaitsNextProduct(order) ? order.id : null;
        return details;
      }),

    add: (db: LocalDatabase, product: ProductToAdd) =>
      inTurn(async () => {
        orderId = await addMenuItemToOrder(db, { ...product, tableId, orderId });
      }),

    /** Adds the product, unless it has choices to make: then its profile is given instead. */
    addUnlessConfigurable: (db: LocalDatabase, product: ProductToAdd): Promise<ProductProfile | null> =>
      inTurn(async () => {
        const outcome = await addMenuItemUnlessConfigurable(db, { ...product, tableId, orderId });
        if ("profile" in outcome) return outcome.profile;
        orderId = outcome.orderId;
        return null;
      }),

    /** Runs `work` once the products tapped before it are in the order. */
    afterAdditions: inTurn,
  };
}

async function followMerge(db: LocalDatabase, details: OrderDetails): Promise<OrderDetails> {
  const { order } = details;
  if (!order.merged_into_order_id) return details;
  return loadDetailsOfOrder(db, await loadStandingOrderRow(db, order.id));
}
