/*
 * Lists the online orders for the staff and sends their answers to them. Reads and changes go
 * through the staff API, which supplies the session, time limits and error texts, and replies then
 * pass through `readOrder`. Status updates are queued by order id before they are sent, while
 * accepting and rejecting are sent at once.
 */
import { createJobQueues } from "#src/lib/jobQueues.ts";
import * as read from "#src/lib/readers.ts";
import { type HttpFunction, platformFetch } from "#src/store/api/http.ts";
import type { PublicCustomerOrder, PublicOrderStatus } from "../rules/publicOrders.ts";
import {
  COMBO_COMPONENT_IDS,
  comboComponentFields,
  comboSelections,
  listIn,
  listWith,
  MODIFIER_FIELDS,
} from "./lineReaders.ts";
import { publicLineFields, publicOrderFields } from "./publicOrderReaders.ts";
import { createStaffApi } from "./staffApi.ts";

const ORDERS_PATH = "/v1/public-ordering/orders";

const api = createStaffApi("pedidos externos");

/**
 * Text does not count as a number here: a total of "150" is read as 0.
 */
const amount = read.numberOrZero;

const readLine = read.lenientRecord({
  ...publicLineFields(amount),
  modifiers: listWith(["modifierId"], read.lenientRecord({ ...MODIFIER_FIELDS, priceDeltaCents: amount })),
  comboSelections: comboSelections(amount),
  comboComponents: listWith(
    COMBO_COMPONENT_IDS,
    read.lenientRecord({ ...comboComponentFields(amount), extraPriceCents: amount }),
  ),
});

/**
 * An unknown status is read as `pending_confirmation`, so such an order shows up among those
 * awaiting an answer rather than getting lost.
 */
const readOrder = read.lenientRecord({ ...publicOrderFields(amount), lines: read.list(readLine) });

/** The online orders, whatever became of them. None without a backend session. */
export async function loadCustomerOrders(
  http: HttpFunction = platformFetch,
  branchId?: string | null,
): Promise<PublicCustomerOrder[]> {
  const orders = listIn(await api.get(http, ORDERS_PATH), "orders", readOrder);
  // Without a branch id, whether null, undefined or empty, the orders of all branches stay in.
  return orders.filter((order) => !branchId || order.branchId === branchId);
}

/** Those that await the restaurant's answer. */
export async function loadPendingCustomerOrders(
  http?: HttpFunction,
  branchId?: string | null,
): Promise<PublicCustomerOrder[]> {
  const orders = await loadCustomerOrders(http, branchId);
  return orders.filter(({ status }) => status === "pending_confirmation");
}

export function acceptCustomerOrder(orderId: string, http = platformFetch) {
  return changeOrder(http, orderId, "accept", {});
}

export function rejectCustomerOrder(orderId: string, reason?: string | null, http = platformFetch) {
  // A reason of blanks trims to an empty text and is left out of the body.
  const rejectionReason = reason?.trim();
  return changeOrder(http, orderId, "reject", rejectionReason ? { rejectionReason } : {});
}

/**
 * Kept at module level so that all callers share the queues; one made per call would order
 * nothing.
 */
const inOrder = createJobQueues();

/** Not everybody waits for it, so an order's later step could overtake an earlier one. */
export function updateCustomerOrderStatus(orderId: string, status: PublicOrderStatus, http = platformFetch) {
  return inOrder(orderId, () => changeOrder(http, orderId, "status", { status }));
}

/**
 * A successful change with an unreadable reply still resolves, but with default fields, so the
 * returned order may lack even its id.
 */
async function changeOrder(
  http: HttpFunction,
  orderId: string,
  step: "accept" | "reject" | "status",
  body: object,
): Promise<PublicCustomerOrder> {
  return readOrder(
    await api.send(http, "POST", `${ORDERS_PATH}/${encodeURIComponent(orderId)}/${step}`, body),
  );
}
