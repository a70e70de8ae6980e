/*
 * Lists the QR orders, resolves them, and reads or saves the mode in which they are accepted.
 * Requests go through the staff API and replies through lenient readers, so a missing field
 * becomes a default instead of an error. Without a session the reads still return, with an empty
 * list or default settings, whereas the changes fail.
 */
import * as read from "#src/lib/readers.ts";
import { platformFetch } from "#src/store/api/http.ts";
import {
  QR_ORDER_MODES,
  QR_ORDER_STATUSES,
  type QrOrder,
  type QrOrderMode,
  type QrOrderSettings,
  type QrOrderStatus,
} from "../rules/tableRequests.ts";
import {
  COMBO_COMPONENT_IDS,
  comboComponentFields,
  comboSelections,
  count,
  listIn,
  listWith,
  MODIFIER_FIELDS,
  textEntries,
} from "./lineReaders.ts";
import { createStaffApi } from "./staffApi.ts";
import { TABLE_REQUEST_FIELDS } from "./tableRequestReaders.ts";

const ORDERS_PATH = "/v1/public-menu/orders";
const SETTINGS_PATH = "/v1/public-menu/settings";

const api = createStaffApi("pedidos QR");

/**
 * Text is converted first, so "2.9" is 2.9. What yields no number, such as "abc", becomes 0.
 */
const amount = (value: unknown) => read.numberOrNull(typeof value === "string" ? Number(value) : value) ?? 0;

/**
 * Serves both the settings and the single order, so an unknown mode is never taken for automatic
 * acceptance.
 */
const readMode = read.oneOfOr(QR_ORDER_MODES, "manual_acceptance");

/**
 * `textOrNull` keeps a note of blanks as it is, unlike the online orders, where it turns into
 * null.
 */
const readLine = read.lenientRecord({
  menuItemId: read.textOrEmpty,
  name: read.textOrEmpty,
  quantity: count(amount),
  unitPrice: amount,
  lineTotal: amount,
  notes: read.textOrNull,
  modifierIds: textEntries,
  modifiers: listWith(["modifierId"], read.lenientRecord({ ...MODIFIER_FIELDS, priceDelta: amount })),
  comboSelections: comboSelections(amount),
  comboComponents: listWith(
    COMBO_COMPONENT_IDS,
    read.lenientRecord({ ...comboComponentFields(amount), extraPrice: amount }),
  ),
});

/**
 * An unknown or missing status reads as pending, which keeps the order in the list of those to be
 * resolved.
 */
const readOrder = read.lenientRecord({
  ...TABLE_REQUEST_FIELDS,
  status: read.oneOfOr(QR_ORDER_STATUSES, "pending"),
  acceptanceMode: readMode,
  customerName: read.textOrNull,
  customerNote: read.textOrNull,
  acceptedByUserId: read.textOrNull,
  acceptedAt: read.textOrNull,
  subtotal: amount,
  lines: read.list(readLine),
  rejectionReason: read.textOrNull,
});

const readSettings = read.lenientRecord({
  organizationId: read.textOrEmpty,
  qrOrderMode: readMode,
  updatedAt: read.textOrEmpty,
  updatedByUserId: read.textOrNull,
});

/** The QR orders, whatever became of them. None without a backend session. */
export async function loadQrOrders(http = platformFetch): Promise<QrOrder[]> {
  return listIn(await api.get(http, ORDERS_PATH), "orders", readOrder);
}

export async function loadPendingQrOrders(http = platformFetch): Promise<QrOrder[]> {
  return (await loadQrOrders(http)).filter((order) => order.status === "pending");
}

/** Without a backend session the defaults, under which nothing is accepted automatically. */
export async function loadQrOrderSettings(http = platformFetch): Promise<QrOrderSettings> {
  return readSettings(await api.get(http, SETTINGS_PATH));
}

/**
 * Returns the settings as read from the reply, not the mode passed in; an unreadable reply
 * therefore shows manual acceptance even though the change went through.
 */
export async function saveQrOrderSettings(mode: QrOrderMode, http = platformFetch): Promise<QrOrderSettings> {
  return readSettings(await api.send(http, "PATCH", SETTINGS_PATH, { qrOrderMode: mode }));
}

export async function resolveQrOrder(
  orderId: string,
  status: Exclude<QrOrderStatus, "pending">,
  reason?: string | null,
  http = platformFetch,
): Promise<QrOrder> {
  // False unless the order is rejected, so "accepted" with the reason "No" sends the status alone,
  // while "rejected" with " No" sends "No". A blank reason is left out too.
  const rejectionReason = status === "rejected" && reason?.trim();
  const body = rejectionReason ? { status, rejectionReason } : { status };
  return readOrder(
    await api.send(http, "POST", `${ORDERS_PATH}/${encodeURIComponent(orderId)}/resolve`, body),
  );
}
