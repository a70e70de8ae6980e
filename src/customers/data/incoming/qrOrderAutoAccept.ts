import { createLock } from "#src/lib/createLock.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { hasGuestLines } from "#src/orders/data/lines/sharedLines.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { loadPendingQrOrders, loadQrOrders, resolveQrOrder } from "../../api/qrOrdersClient.ts";
import { AlreadyAnsweredError, ORDER_ALREADY_IMPORTED, QR_ORDER_ANSWERED } from "../../rules/orderAnswers.ts";
import { POS_REJECTION_REASON } from "../../rules/publicOrders.ts";
import type { QrOrder, QrOrderMode } from "../../rules/tableRequests.ts";
import { acceptGuestOrder } from "./acceptGuestOrder.ts";
import { findBillOfQrOrder, rememberQrOrder } from "./importedQrOrders.ts";
import { type AddItem, addRequestedLines, sharedOrderId } from "./requestedLines.ts";
import { assertIsPending } from "./stillPending.ts";

interface QrOrderAcceptance {
  db: LocalDatabase;
  order: QrOrder;
  openedByUserId: string | null;
  /** Somebody asks for the dishes, so they come back if all have been deleted from their bill since. */
  restoresDeleted?: boolean;
  loadWorkspace?: typeof loadLocalWorkspace;
  addItem?: AddItem;
}

interface QrOrderPass {
  db: LocalDatabase;
  /** The organization's mode, for an order that carries none of its own. */
  mode: QrOrderMode;
  orders: readonly QrOrder[];
  openedByUserId: string | null;
  acceptOrder?: typeof acceptQrOrderIntoLocalOrder;
  resolveOrder?: (orderId: string, status: "accepted") => Promise<unknown>;
}

export interface QrOrderPassResult {
  /** Those left for the staff: the manual ones and those that failed. */
  visibleOrders: QrOrder[];
  acceptedOrderIds: string[];
  failedOrderIds: string[];
  /** The message of the first failure. */
  errorMessage: string | null;
}

const onePassAtATime = createLock();

/**
 * Adds a QR order's lines to its table's bill, all or none. The server is told afterwards and may not
 * hear, so the order is remembered: accepting it again only gives the bill that received it.
 */
export async function acceptQrOrderIntoLocalOrder(input: QrOrderAcceptance): Promise<{ orderId: string }> {
  const { db, order, openedByUserId, restoresDeleted, loadWorkspace = loadLocalWorkspace, addItem } = input;
  if (order.status !== "pending") throw new AlreadyAnsweredError(QR_ORDER_ANSWERED);
  if (order.lines.length === 0) throw new Error("El pedido QR no tiene productos.");

  return withLocalTransaction(db, async (tx) => {
    const earlierOrderId = await findBillOfQrOrder(tx, order);
    const isThere = earlierOrderId && (!restoresDeleted || (await hasGuestLines(tx, order.id)));
    if (isThere) return { orderId: earlierOrderId };

    assertTableIsAvailable(order, await loadWorkspace(tx));
    const newOrderId = earlierOrderId ? undefined : sharedOrderId(order.id);
    const placement = { newOrderId, tableId: order.tableId, serviceType: "table", openedByUserId } as const;
    // Under their first names, the device that deleted the dishes would take them for an old copy.
    const id = earlierOrderId ? `${order.id}_again` : order.id;
    const orderId = await addRequestedLines(tx, { id, lines: withGuestNote(order) }, placement, addItem);
    if (!orderId) throw new Error("No se pudo crear la orden local del pedido QR.");
    await rememberQrOrder(tx, order.id, orderId);
    return { orderId };
  });
}

/** The bill has other guests too, so what this one wrote, such as an allergy, goes on each of his dishes. */
function withGuestNote({ lines, customerNote }: QrOrder): QrOrder["lines"] {
  const forAll = customerNote?.trim();
  if (!forAll) return lines;
  return lines.map((line) => ({
    ...line,
    notes: [line.notes?.trim(), `Cliente: ${forAll}`].filter(Boolean).join(" - "),
  }));
}

export async function acceptQrOrderIfPending(input: QrOrderAcceptance): Promise<{ orderId: string }> {
  await assertIsPending(input.order.id, loadPendingQrOrders, QR_ORDER_ANSWERED);
  return acceptQrOrderIntoLocalOrder(input);
}

export function acceptQrOrder({
  onImported,
  ...input
}: QrOrderAcceptance & { onImported(): unknown }): Promise<{ orderId: string }> {
  const { db, order } = input;
  return acceptGuestOrder({
    db,
    orderId: order.id,
    answered: QR_ORDER_ANSWERED,
    loadOrders: loadQrOrders,
    takeIn: async () => {
      const bill = await acceptQrOrderIntoLocalOrder({ ...input, restoresDeleted: true });
      onImported();
      return bill;
    },
    findBill: async () => {
      const orderId = await findBillOfQrOrder(db, order);
      return orderId ? { orderId } : null;
    },
    accept: () => resolveQrOrder(order.id, "accepted"),
  });
}

export async function rejectQrOrder(db: LocalDatabase, order: QrOrder): Promise<void> {
  await assertIsPending(order.id, loadPendingQrOrders, QR_ORDER_ANSWERED);
  const isOnBill = (await findBillOfQrOrder(db, order)) && (await hasGuestLines(db, order.id));
  if (isOnBill) throw new Error(ORDER_ALREADY_IMPORTED);
  await resolveQrOrder(order.id, "rejected", POS_REJECTION_REASON);
}

/** Accepts the pending orders that need no one's approval. A failed one never stops the others. */
export function processQrOrdersForMode(pass: QrOrderPass): Promise<QrOrderPassResult> {
  return onePassAtATime(() => runPass(pass));
}

async function runPass(pass: QrOrderPass): Promise<QrOrderPassResult> {
  const {
    db,
    openedByUserId,
    acceptOrder = acceptQrOrderIntoLocalOrder,
    resolveOrder = resolveQrOrder,
  } = pass;
  const result: QrOrderPassResult = {
    visibleOrders: [],
    acceptedOrderIds: [],
    failedOrderIds: [],
    errorMessage: null,
  };
  for (const order of pass.orders.filter(({ status }) => status === "pending")) {
    if ((order.acceptanceMode ?? pass.mode) === "manual_acceptance") {
      result.visibleOrders.push(order);
      continue;
    }
    try {
      await acceptOrder({ db, order, openedByUserId });
      await resolveOrder(order.id, "accepted");
      result.acceptedOrderIds.push(order.id);
    } catch (error) {
      if (error instanceof AlreadyAnsweredError) continue;
      result.visibleOrders.push(order);
      result.failedOrderIds.push(order.id);
      result.errorMessage ??= errorMessage(error, "No se pudo ingresar un pedido QR automaticamente.");
    }
  }
  return result;
}

function assertTableIsAvailable(order: QrOrder, workspace: Workspace | null): void {
  const table = workspace?.tables.find(({ id }) => id === order.tableId);
  const isOrdersTable = table?.branchId === order.branchId && table.organizationId === order.organizationId;
  if (!isOrdersTable || table.status === "disabled") {
    throw new Error("La mesa del pedido QR no esta disponible en este dispositivo.");
  }
}
