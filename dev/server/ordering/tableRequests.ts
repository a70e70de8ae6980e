/*
 * Creates the waiter calls and QR orders that guests send from a table, and keeps them with the QR
 * settings in one section of the organization. Both kinds start from `requestFrom`, which ties the
 * request to its table, branch and room. QR orders also have their lines priced from the menu. An
 * unknown table or item throws before anything is stored.
 */
import type { RequestedLine } from "#src/customers/rules/publicOrders.ts";
import type {
  QrOrder,
  QrOrderLine,
  QrOrderSettings,
  TableRequest,
  WaiterCall,
} from "#src/customers/rules/tableRequests.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { requireById } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { defineSection } from "../organization/sections.ts";

// The stand-in serves no public menu, so tests play the guests through `addWaiterCall` and `addQrOrder`.

type Wish = Pick<RequestedLine, "menuItemId"> & Partial<RequestedLine>;

interface TableRequests {
  settings: Omit<QrOrderSettings, "organizationId">;
  waiterCalls: WaiterCall[];
  qrOrders: QrOrder[];
}

export const tableRequests = defineSection(
  "tableRequests",
  (): TableRequests => ({
    settings: { qrOrderMode: "manual_acceptance", updatedAt: nowIso(), updatedByUserId: null },
    waiterCalls: [],
    qrOrders: [],
  }),
);

export function addWaiterCall(
  organization: Organization,
  fields: Pick<WaiterCall, "tableId"> & Partial<WaiterCall>,
): WaiterCall {
  // `fields` comes last, so a test can create a call that is already claimed or resolved.
  const call: WaiterCall = {
    ...requestFrom(organization, fields.tableId, "call"),
    status: "open",
    note: null,
    requesterLabel: null,
    claimedByUserId: null,
    claimedAt: null,
    ...fields,
  };
  tableRequests(organization).waiterCalls.push(call);
  return call;
}

/** The order carries the acceptance mode in force, unless given another. */
export function addQrOrder(
  organization: Organization,
  { lines: wishes, ...fields }: { tableId: string; lines: Wish[] } & Partial<Omit<QrOrder, "lines">>,
): QrOrder {
  const { settings, qrOrders } = tableRequests(organization);
  const lines = wishes.map((wish) => priceLine(organization, wish));
  // Members given in `fields` win over the computed ones, including `subtotal` and
  // `acceptanceMode`. The mode is copied into the order, so a later change of settings leaves
  // existing orders as they were.
  const order: QrOrder = {
    ...requestFrom(organization, fields.tableId, "qrorder"),
    status: "pending",
    acceptanceMode: settings.qrOrderMode,
    customerName: null,
    customerNote: null,
    acceptedByUserId: null,
    acceptedAt: null,
    subtotal: sumBy(lines, (line) => line.lineTotal),
    lines,
    rejectionReason: null,
    ...fields,
  };
  qrOrders.push(order);
  return order;
}

function requestFrom(organization: Organization, tableId: string, idPrefix: string): TableRequest {
  const table = requireById(organization.tables, tableId, `Unknown table ${tableId}`);
  const now = nowIso();
  // The branch comes from the table and not from the caller. A table whose room isn't found gets a
  // null room name instead of an error.
  return {
    id: createLocalId(idPrefix),
    organizationId: organization.id,
    branchId: table.branchId,
    tableId,
    tableNumber: table.number,
    roomName: organization.rooms.find(({ id }) => id === table.roomId)?.name ?? null,
    preferredWaiterUserId: null,
    preferredAssignmentId: null,
    createdAt: now,
    updatedAt: now,
    resolvedAt: null,
    resolvedByUserId: null,
  };
}

function priceLine(organization: Organization, { quantity = 1, ...wish }: Wish): QrOrderLine {
  const item = requireById(organization.menuItems, wish.menuItemId, `Unknown item ${wish.menuItemId}`);
  // Filtering the organization's modifiers keeps their own order, counts a repeated id once and
  // drops unknown ids silently.
  const modifiers = organization.modifiers
    .filter(({ id }) => wish.modifierIds?.includes(id))
    .map(({ id, name, priceDelta }) => ({ modifierId: id, name, priceDelta }));
  // Modifiers are charged per unit: an item at 10000 with modifiers of 1500 and 500 costs 12000,
  // and two of them make a line of 24000.
  const unitPrice = item.price + sumBy(modifiers, (modifier) => modifier.priceDelta);
  // `wish` supplies `menuItemId` and replaces the empty defaults, such as `notes` and
  // `modifierIds`, where it has them. `quantity` was taken out of it above, so the default of 1
  // holds.
  return {
    name: item.name,
    quantity,
    unitPrice,
    lineTotal: unitPrice * quantity,
    notes: null,
    modifierIds: [],
    modifiers,
    comboSelections: [],
    comboComponents: [],
    ...wish,
  };
}
