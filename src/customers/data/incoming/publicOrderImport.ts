/*
 * Takes a pending online order into the local database as a delivery or a takeout order. The
 * status, the lines and the workspace are checked before the transaction opens. Inside it an
 * earlier import is looked up first, and the order is written only when there is none. A delivery
 * has its customer and its order written before the lines go in, while a takeout is opened by its
 * first line.
 */
import { createLocalId } from "#src/lib/ids.ts";
import { findOrderRow } from "#src/orders/data/orderRows.ts";
import { updateOrder } from "#src/orders/data/orderState.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { deliveryContactId } from "#src/store/database/orderContact.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { AlreadyAnsweredError, ONLINE_ORDER_ANSWERED } from "../../rules/orderAnswers.ts";
import {
  buildDeliveryAddress,
  buildPublicCustomerNotes,
  buildPublicDeliveryNotes,
  buildPublicOrderNote,
} from "../../rules/publicOrderNote.ts";
import type { PublicCustomerOrder } from "../../rules/publicOrders.ts";
import { createCustomerInTransaction } from "../customers.ts";
import { startDeliveryOrderInTransaction } from "../deliveryOrders.ts";
import { findImportedOrder, type ImportedOrder } from "./importedOrders.ts";
import { type AddItem, addRequestedLines, sharedOrderId } from "./requestedLines.ts";

interface PublicOrderImport {
  db: LocalDatabase;
  order: PublicCustomerOrder;
  openedByUserId: string | null;
  /**
   * The optional functions stand in for the real ones when given. This one and the two after it
   * default where they are destructured, while addItem is passed on as it is and defaults in
   * addRequestedLines.
   */
  loadWorkspace?: typeof loadLocalWorkspace;
  createCustomerRecord?: typeof createCustomerInTransaction;
  startDelivery?: typeof startDeliveryOrderInTransaction;
  addItem?: AddItem;
}

/**
 * Turns an online order into a local one with its lines unsent, all of it or nothing. The server is told
 * afterwards and may not hear, so importing the same order again only gives the order already made.
 */
export async function importPublicCustomerOrderIntoLocalOrder(
  input: PublicOrderImport,
): Promise<ImportedOrder> {
  const { db, order, loadWorkspace = loadLocalWorkspace } = input;
  // This looks at the status of the object passed in; nothing here asks the server again.
  if (order.status !== "pending_confirmation") throw new AlreadyAnsweredError(ONLINE_ORDER_ANSWERED);
  // With no lines addItem would never run: a takeout would end without an order id, and a delivery
  // would be opened with nothing on it.
  if (order.lines.length === 0) throw new Error("El pedido publico no tiene productos.");
  assertOrderIsForThisDevice(order, await loadWorkspace(db));

  // The lookup uses the same transaction as the write. When it finds an order, that one is
  // returned as it stands and none of the lines are added again.
  return withLocalTransaction(
    db,
    async (tx) => (await findImportedOrder(tx, order.id)) ?? writeOrder(tx, input),
  );
}

function assertOrderIsForThisDevice(order: PublicCustomerOrder, workspace: Workspace | null): void {
  // A missing workspace gives undefined here, which differs from the order's organization, so it
  // is refused with the same message.
  if (workspace?.organization.id !== order.organizationId) {
    throw new Error("El pedido publico no pertenece a este restaurante.");
  }
  const knowsBranch = workspace.branches.some(
    (branch) => branch.id === order.branchId && branch.organizationId === order.organizationId,
  );
  // Knowing the branch is not enough, the device must be at it. With branches A and B in the
  // workspace and the device at A, an order for B passes the first test and is refused by the
  // second. A workspace without a device is refused too.
  if (!knowsBranch || workspace.device?.branchId !== order.branchId) {
    throw new Error("La sucursal del pedido publico no esta disponible en este dispositivo.");
  }
}

async function writeOrder(tx: LocalTransaction, input: PublicOrderImport): Promise<ImportedOrder> {
  const { order, openedByUserId, addItem } = input;
  // Order 42 becomes order_42 on each device that takes it in. If a row already has that id,
  // newOrderId is left undefined: openDelivery then makes a fresh local id through its default
  // parameter, and a takeout hands the undefined on to addItem.
  const sharedId = sharedOrderId(order.id);
  // Once cancelled here, the order may still be accepted anew.
  const newOrderId = (await findOrderRow(tx, sharedId)) ? undefined : sharedId;
  const orderNote = buildPublicOrderNote(order.id, order.customerName, order.customerNote);
  // With orderId the lines join the delivery that is already open. With newOrderId the first line
  // opens the takeout, under that id and with that note.
  const placement =
    order.fulfillmentType === "delivery"
      ? { serviceType: "delivery" as const, orderId: await openDelivery(tx, input, newOrderId) }
      : { serviceType: "takeout" as const, newOrderId, orderNote };
  const orderId = await addRequestedLines(tx, order, { ...placement, openedByUserId }, addItem);
  // Throwing inside the transaction, instead of returning null, also undoes what was written
  // before.
  if (!orderId) throw new Error("No se pudo crear la orden local del pedido publico.");
  return { orderId, serviceType: placement.serviceType };
}

async function openDelivery(
  tx: LocalTransaction,
  input: PublicOrderImport,
  newOrderId = createLocalId("order"),
): Promise<string> {
  const {
    order,
    openedByUserId,
    createCustomerRecord = createCustomerInTransaction,
    startDelivery = startDeliveryOrderInTransaction,
  } = input;
  // The customer and the delivery both take these fields, so they start with the same phone and
  // address.
  const contact = {
    organizationId: order.organizationId,
    branchId: order.branchId,
    phone: order.customerPhone,
    address: buildDeliveryAddress(order),
  };
  // The customer goes first because the delivery needs its id. That id is derived from the
  // order's, so it has to use the same newOrderId that startDelivery gets below.
  const customerId = await createCustomerRecord(tx, {
    ...contact,
    id: deliveryContactId(newOrderId),
    name: order.customerName,
    email: order.customerEmail,
    notes: buildPublicCustomerNotes(order.customerNote),
  });
  const orderId = await startDelivery(tx, {
    ...contact,
    newOrderId,
    customerId,
    customerName: order.customerName,
    notes: buildPublicDeliveryNotes(order),
    openedByUserId,
  });
  // A delivery's details stay on this device; the order's own note tells the others that it was imported.
  await updateOrder(tx, orderId, { note: buildPublicOrderNote(order.id, null, order.customerNote) });
  return orderId;
}
