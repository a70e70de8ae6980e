/*
 * Turns an online order, received as unchecked data, into the bytes of an ordinary kitchen ticket.
 * The payload, settings and context are first reduced to known shapes, `describeOrder` then fits
 * the order into the heading fields that a ticket from the restaurant would use, and the shared
 * kitchen builder does the layout.
 */
import { nowIso } from "#src/lib/dates.ts";
import * as read from "#src/lib/readers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import { resolvePrinterColumns } from "#src/store/rules/paperProfiles.ts";
import { isValidLogoRaster } from "#src/store/rules/printLogo.ts";
import { buildKitchenTicketEscPos } from "../escPos/kitchenTicket.ts";
import type { KitchenTicketInput, KitchenTicketLine } from "../escPos/ticketContent.ts";
import { resolveTicketSettings, sanitizeTicketSettings } from "../ticketSettingsDocuments.ts";

/** As the server sent it: checked here, so that a bad member spoils no more than itself. */
export interface AgentTicketContext {
  charsPerLine?: unknown;
  restaurantName?: unknown;
  branchName?: unknown;
  logo?: unknown;
}

/**
 * Blank text becomes null, so that the `??` fallbacks in `describeOrder` take effect.
 */
const textOrNone = (value: unknown): string | null => read.textOrEmpty(value).trim() || null;

/**
 * A line that ends up without a name is dropped, while the rest of the order still prints.
 */
const readPayload = read.record({
  title: textOrNone,
  customerName: textOrNone,
  fulfillmentLabel: textOrNone,
  orderNumber: textOrNone,
  folio: textOrNone,
  placedAtIso: textOrNone,
  note: textOrNone,
  lines: read.map(read.list(readLine), (lines) => lines.filter((line) => line.name)),
});

type AgentTicketPayload = ReturnType<typeof readPayload>;

/** The kitchen ticket of an online order. Throws when the payload is not an object. */
export function buildAgentTicketEscPos(
  payload: unknown,
  comanda?: unknown,
  context: AgentTicketContext = {},
): Uint8Array {
  const overrides = sanitizeTicketSettings({ comanda });
  const logo = isValidLogoRaster(context.logo) ? context.logo : null;
  // These flags are read from the overrides before defaults are filled in, so a name is added only
  // when the sent settings ask for it. The filter removes what `&&` leaves behind when a flag is
  // off or a name is missing.
  const headerLines = [
    overrides.comanda?.showRestaurantName && textOrNone(context.restaurantName),
    overrides.comanda?.showBranchName && textOrNone(context.branchName),
  ].filter((line) => typeof line === "string");

  const ticket = {
    ...describeOrder(readPayload(payload)),
    columns: resolvePrinterColumns(context.charsPerLine),
    headerLines,
    logo,
  };
  // The fixed flags come after the spread so that they win: a valid logo prints whatever the
  // settings say.
  return buildKitchenTicketEscPos(ticket, {
    ...resolveTicketSettings(overrides).comanda,
    // These two lines say that the order is an online one and how it leaves, so they always print.
    showRestaurantName: true,
    showBranchName: true,
    showLogo: logo !== null,
  });
}

/**
 * The restaurant and branch fields carry the notice and the way of delivery here; the real names
 * travel in `headerLines`.
 */
function describeOrder(order: AgentTicketPayload): KitchenTicketInput {
  return {
    preparationAreaName: order.title ?? "COCINA",
    restaurantName: "PEDIDO EN LINEA",
    branchName: order.fulfillmentLabel ?? "",
    tableLabel: order.customerName ? `Cliente: ${order.customerName}` : "Pedido en linea",
    orderId: order.orderNumber ?? "ONLINE",
    folio: order.folio,
    createdAt: order.placedAtIso ?? nowIso(),
    note: order.note,
    lines: order.lines,
  };
}

function readLine(value: unknown): KitchenTicketLine {
  const { name, quantity, notes, modifiers } = read.recordOrEmpty(value);
  // An entry without a usable name reads as "" and is filtered out.
  const modifierNames = read.list(readName)(modifiers, "modifiers").filter(Boolean);
  return {
    name: textOrNone(name) ?? "",
    quantity: wholeUnits(read.numberOrNull(quantity)),
    notes: read.textOrNull(notes),
    modifiers: modifierNames.map((name) => ({ name, priceDelta: 0 })),
  };
}

function readName(value: unknown): string {
  return textOrNone(read.recordOrEmpty(value).name) ?? "";
}
