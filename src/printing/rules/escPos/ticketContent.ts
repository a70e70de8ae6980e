import type { LogoRaster } from "#src/store/rules/printLogo.ts";
import type { PrinterStation } from "../printers/printerRules.ts";

export interface TicketModifier {
  name: string;
  priceDelta: number;
}

export interface TicketComboComponent {
  groupName: string;
  name: string;
  quantity: number;
  extraPrice: number;
}

export interface KitchenTicketLine {
  quantity: number;
  name: string;
  notes?: string | null;
  modifiers?: readonly TicketModifier[];
  comboComponents?: readonly TicketComboComponent[];
}

export interface SalesTicketLine extends KitchenTicketLine {
  unitPrice: number;
  discountAmount?: number;
}

interface TicketHeading {
  columns?: number;
  restaurantName: string;
  branchName: string;
  createdAt: string;
}

/** What tells one bag on the counter from the next: both are also on every device's screens. */
export interface TicketPickup {
  billNumber: string;
  /** Blank when nobody was named. */
  customerName: string;
}

interface OrderTicketHeading extends TicketHeading {
  tableLabel: string;
  pickup?: TicketPickup | null;
  orderId: string;
  folio?: string | null;
  waiterName?: string | null;
  guestCount?: number | null;
  logo?: LogoRaster | null;
}

export type KitchenOrderType = "dine_in" | "takeout" | "delivery" | "counter";

export interface KitchenTicketInput extends OrderTicketHeading {
  station?: PrinterStation;
  preparationAreaName?: string | null;
  orderType?: KitchenOrderType;
  lines: readonly KitchenTicketLine[];
  /** Printed under the title. */
  headerLines?: readonly string[];
  note?: string | null;
  correction?: { summary: string; reason: string } | null;
  cancellation?: { reason: string } | null;
  /** When the dish of such a notice was sent, which its first ticket bears: table and number may have changed since. */
  dishSentAt?: string | null;
}

/** Amounts are in cents; `subtotal` is already net of `discount`. */
export interface SalesTicketInput extends OrderTicketHeading {
  paymentMethod?: string;
  subtotal: number;
  discount?: number;
  tip: number;
  total: number;
  paid?: number;
  selfInvoiceUrl?: string | null;
  lines: readonly SalesTicketLine[];
}

export interface TestPageInput extends TicketHeading {
  printerName: string;
}

export function orderReference({ folio, orderId }: OrderTicketHeading): string {
  return folio?.trim() || orderId.slice(-10);
}

export function describeComboComponent({
  groupName,
  quantity,
  name,
}: Omit<TicketComboComponent, "extraPrice">): string {
  return quantity > 1 ? `${groupName}: ${quantity} x ${name}` : `${groupName}: ${name}`;
}

/** Equal lines become the first of them, with their quantities and discounts added up. */
export function mergeEqualLines<Line extends KitchenTicketLine & Partial<SalesTicketLine>>(
  lines: readonly Line[],
): Line[] {
  const merged = new Map<string, Line>();
  for (const line of lines) {
    const key = lineKey(line);
    const first = merged.get(key);
    const quantity = (first?.quantity ?? 0) + line.quantity;
    const discountAmount = (first?.discountAmount ?? 0) + (line.discountAmount ?? 0);
    merged.set(key, { ...(first ?? line), quantity, discountAmount });
  }
  return [...merged.values()];
}

function lineKey(line: KitchenTicketLine & Partial<SalesTicketLine>): string {
  const modifiers = (line.modifiers ?? []).map(({ name, priceDelta }) => `${name}:${priceDelta}`);
  const components = (line.comboComponents ?? []).map(
    ({ groupName, name, quantity, extraPrice }) => `${groupName}:${name}:${quantity}:${extraPrice}`,
  );
  return JSON.stringify([
    line.name,
    line.unitPrice,
    modifiers.sort(),
    components.sort(),
    line.notes?.trim() ?? "",
  ]);
}
