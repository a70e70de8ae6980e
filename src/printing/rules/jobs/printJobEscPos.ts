/*
 * Chooses the ticket for a print job and gathers its input. `buildEscPosForPrintJob` branches on
 * the job's type; the helpers below it pick the lines, assemble heading and order details, and
 * resolve the settings, and the builders in `escPos` make the bytes. Nothing is fetched or stored
 * on the way: the context holds it all.
 */
import { buildKitchenTicketEscPos } from "../escPos/kitchenTicket.ts";
import { buildAccountTicketEscPos, buildCustomerTicketEscPos } from "../escPos/receiptTickets.ts";
import { buildTestPageEscPos } from "../escPos/testPage.ts";
import type { KitchenOrderType, KitchenTicketLine, SalesTicketInput } from "../escPos/ticketContent.ts";
import { KITCHEN_SAMPLE, RECEIPT_SAMPLE } from "../sampleTickets.ts";
import { resolveTicketSettings } from "../ticketSettingsDocuments.ts";
import type { PrintJobContext, PrintOrder, PrintOrderLine } from "./printJobContext.ts";
import { NOTHING_TO_COOK } from "./printJobs.ts";

type Job = PrintJobContext["job"];

/**
 * A service that is not listed gives undefined, and the ticket then carries no order type.
 */
const ORDER_TYPE_OF_SERVICE: Partial<Record<string, KitchenOrderType>> = {
  table: "dine_in",
  takeout: "takeout",
  delivery: "delivery",
  counter: "counter",
};

/** Throws, with a sentence for the staff, when the job has nothing that can be printed. */
export function buildEscPosForPrintJob(context: PrintJobContext): Uint8Array {
  const { job, order } = context;
  // Comes before the check of the order, since a test page has none to show.
  if (job.type === "test_page") return buildTestTicket(context);
  if (!order) throw new Error("No hay datos de orden para imprimir el ticket.");
  switch (job.type) {
    case "kitchen_ticket":
      return buildOrderKitchenTicket(context, order);
    case "customer_ticket":
      return buildCustomerTicketEscPos(receiptOf(context, order), receiptSettings(context));
    case "account_ticket":
      return buildAccountTicketEscPos(receiptOf(context, order), receiptSettings(context));
    default:
      throw new Error("Tipo de impresion no soportado.");
  }
}

function buildTestTicket(context: PrintJobContext): Uint8Array {
  const { job, printerName } = context;
  if (job.kitchenSample) {
    // The sample is spread last, so its own fields replace those of the heading wherever both have
    // them.
    return buildKitchenTicketEscPos(
      { ...kitchenHeading(context), ...KITCHEN_SAMPLE },
      comandaSettings(context),
    );
  }
  if (job.receiptSample) {
    return buildCustomerTicketEscPos({ ...heading(context), ...RECEIPT_SAMPLE }, receiptSettings(context));
  }
  return buildTestPageEscPos({ ...heading(context), printerName });
}

function buildOrderKitchenTicket(context: PrintJobContext, order: PrintOrder): Uint8Array {
  const { job } = context;
  // With neither of them set, `isOfSend` would have nothing to match lines against. The "kitchen"
  // default in `kitchenHeading` serves the heading only and does not select dishes.
  if (!job.preparationAreaId && !job.station) {
    throw new Error("No hay area de preparacion para imprimir la comanda.");
  }
  const settings = comandaSettings(context);
  const lines = selectKitchenLines(job, order);
  if (lines.length === 0) throw new Error(NOTHING_TO_COOK);

  // Delivery details outrank the service: a "takeout" order that has them is marked as delivery.
  const ticket = {
    ...kitchenHeading(context),
    ...identify(order),
    orderType: order.hasDeliveryDetails ? "delivery" : ORDER_TYPE_OF_SERVICE[order.serviceType],
    lines,
    note: order.customerNote,
    correction: job.correction,
    cancellation: job.cancellation,
    dishSentAt: job.dishSentAt,
  } as const;
  return buildKitchenTicketEscPos(ticket, settings);
}

function selectKitchenLines(job: Job, order: PrintOrder): KitchenTicketLine[] {
  const { cancellation, correction } = job;
  // The cancelled dish is taken from the job itself, so the notice prints even if the order no
  // longer has that line. Its modifiers are bare names, hence the price of 0.
  if (cancellation) {
    const { quantity, name, notes, modifiers } = cancellation;
    return [{ quantity, name, notes, modifiers: modifiers.map((name) => ({ name, priceDelta: 0 })) }];
  }
  // A correction finds its one line by id, whatever its area, course or time of sending.
  const lines = order.lines.filter((line) =>
    correction ? line.id === correction.orderLineId : isOfSend(line, job),
  );
  // Without their prices, so that the same dish at two prices is one row for the cook.
  return lines.map(({ quantity, name, notes, modifiers, comboComponents }) => ({
    quantity,
    name,
    notes,
    modifiers,
    comboComponents,
  }));
}

/** A send stamps its lines and its jobs with one instant, which is all that links them. */
function isOfSend(line: PrintOrderLine, job: Job): boolean {
  // The area decides alone when the job names one; the station counts only for jobs without an
  // area.
  const isOfArea = job.preparationAreaId
    ? line.preparationAreaId === job.preparationAreaId
    : line.station === job.station;
  // A job without a course takes lines of every course. The instant must match exactly, so dishes
  // sent earlier to the same area are not printed again.
  return isOfArea && (!job.course || line.course === job.course) && line.sentAt === job.createdAt;
}

/**
 * The amounts are passed on as the order holds them, so leaving a line out of the list changes no
 * total.
 */
function receiptOf(context: PrintJobContext, order: PrintOrder): SalesTicketInput {
  const { paymentMethod = "cash", subtotal, discount, tip, total, paid } = order;
  return {
    ...heading(context),
    ...identify(order),
    paymentMethod,
    subtotal,
    discount,
    tip,
    total,
    paid,
    selfInvoiceUrl: context.job.selfInvoiceUrl,
    lines: order.lines.filter((line) => line.showOnSalesTicket),
  };
}

/**
 * The time on the ticket is when the job was created, not when it reaches the printer.
 */
function heading(context: PrintJobContext) {
  return {
    columns: context.printerColumns,
    restaurantName: context.organizationName,
    branchName: context.branchName,
    createdAt: context.job.createdAt,
    logo: context.printLogo,
  };
}

function kitchenHeading(context: PrintJobContext) {
  const { station = "kitchen", preparationAreaName } = context.job;
  return { ...heading(context), station, preparationAreaName };
}

/**
 * Renames `id` to `orderId`, whose last ten characters serve as the reference when the folio is
 * blank.
 */
function identify({ id, folio, tableLabel, pickup, waiterName, guestCount }: PrintOrder) {
  return { orderId: id, folio, tableLabel, pickup, waiterName, guestCount };
}

/**
 * Kitchen tickets combine the organization's settings with those of the preparation area, receipts
 * with those of the branch.
 */
function comandaSettings({ ticketSettings }: PrintJobContext) {
  return resolveTicketSettings(ticketSettings.organization, ticketSettings.preparationArea).comanda;
}

function receiptSettings({ ticketSettings }: PrintJobContext) {
  return resolveTicketSettings(ticketSettings.organization, ticketSettings.branch).receipt;
}
