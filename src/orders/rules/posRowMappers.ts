/*
 * Turns snake_case database rows into the camelCase records that the order rules use, filling in
 * defaults where a column may be null. The line mapper groups the modifier, adjustment, payment
 * and component rows by line, then joins each line to its own groups. Adjustments without a line
 * id belong to the whole order and are summed separately, so a discount counts either for a line
 * or for the order, not for both.
 */
import { sumBy } from "#src/lib/numbers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import { normalizeKitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import { DEFAULT_PREP_MINUTES, DEFAULT_TAX_RATE_BPS } from "#src/store/rules/orderVocabulary.ts";
import type {
  KitchenTicketRecord,
  OrderLine,
  OrderLineComboComponent,
  OrderLineModifier,
  OrderPayment,
} from "./orderRecords.ts";
import type { OrderTotalsLine } from "./orderTotals.ts";
import type {
  KitchenTicketRow,
  LineComboComponentRow,
  LineModifierRow,
  OrderAdjustmentRow,
  OrderLineRow,
  PaymentLineRow,
  PaymentRow,
} from "./posRows.ts";

/** Rows that belong to other lines are ignored, so the rows of a whole order may be passed. */
export function mapOrderLineRows(
  lineRows: readonly OrderLineRow[],
  modifierRows: readonly LineModifierRow[] = [],
  adjustmentRows: readonly OrderAdjustmentRow[] = [],
  paymentLineRows: readonly PaymentLineRow[] = [],
  comboComponentRows: readonly LineComboComponentRow[] = [],
): OrderLine[] {
  // The groups are built once, before the loop, so that a line finds its rows by lookup instead of
  // scanning the whole order's arrays.
  const modifiersOf = byLine(modifierRows);
  const adjustmentsOf = byLine(adjustmentRows);
  const paymentLinesOf = byLine(paymentLineRows);
  const componentsOf = byLine(comboComponentRows);
  return lineRows.map((row) => {
    // One line's adjustments can hold discounts and a cancellation together; the discount sum
    // skips the cancel rows, and the cancel reason comes from the first of them.
    const adjustments = adjustmentsOf(row.id);
    const discount = summarizeDiscounts(adjustments);
    return {
      ...mapLineColumns(row),
      discountAmount: discount.amount,
      discountReason: discount.reason,
      cancelReason: adjustments.find(({ type }) => type === "cancel")?.reason ?? null,
      paidAmount: sumBy(paymentLinesOf(row.id), ({ amount }) => amount),
      modifiers: modifiersOf(row.id).map(mapModifier),
      comboComponents: componentsOf(row.id).map(mapComboComponent),
    };
  });
}

/** The discount on the order as a whole, out of all its adjustments. */
export function readOrderDiscount(adjustmentRows: readonly OrderAdjustmentRow[]) {
  // With a discount of 50 on no line and one of 20 on line "a", this gives 50, and the 20 appears
  // only in that line's discountAmount.
  return summarizeDiscounts(adjustmentRows.filter((row) => row.order_line_id === null));
}

export function mapPaymentRows(rows: readonly PaymentRow[]): OrderPayment[] {
  return rows.map((row) => ({
    id: row.id,
    orderId: row.order_id,
    method: row.method,
    amount: row.amount,
    tipAmount: row.tip_amount,
    status: row.status,
    externalReference: row.external_reference,
    paymentTerminalId: row.payment_terminal_id,
    createdAt: row.created_at,
    syncStatus: row.sync_status,
  }));
}

export function mapKitchenTicketRows(rows: readonly KitchenTicketRow[]): KitchenTicketRecord[] {
  // The table number and the opener's name may be missing from the row altogether; both undefined
  // and null become null, so readers of the record have one empty value to test.
  return rows.map((row) => ({
    id: row.id,
    orderId: row.order_id,
    tableNumber: row.table_number ?? null,
    openedByDisplayName: row.opened_by_display_name ?? null,
    station: row.station,
    preparationAreaId: row.preparation_area_id,
    preparationAreaName: row.preparation_area_name,
    status: row.status,
    course: normalizeKitchenCourse(row.course),
    expectedReadyAt: row.expected_ready_at,
    startedAt: row.started_at,
    readyAt: row.ready_at,
    servedAt: row.served_at,
    recalledAt: row.recalled_at,
    createdAt: row.created_at,
  }));
}

/** @public */
export function toOrderTotalsLine(line: OrderLine | OrderLineRow): OrderTotalsLine {
  // The camelCase key tells a mapped line from a raw row, which has unit_price instead. A raw row
  // comes without its adjustments and payments, so both amounts are 0; pass a mapped line when
  // they must count.
  const { id, quantity, status, unitPrice, taxRateBps, discountAmount, paidAmount } =
    "unitPrice" in line ? line : { ...mapLineColumns(line), discountAmount: 0, paidAmount: 0 };
  return { id, quantity, status, unitPrice, taxRateBps, discountAmount, paidAmount };
}

export function normalizeTaxRate(basisPoints: number | null): number {
  // Only null takes the default, so a stored rate of 0 stays 0. A rate of 1599.6 rounds to 1600,
  // and -5 is raised to 0.
  return Math.max(0, Math.round(basisPoints ?? DEFAULT_TAX_RATE_BPS));
}

function byLine<Row extends { order_line_id: string | null }>(rows: readonly Row[]) {
  // Rows keep their order within a group, which the "first reason" lookups rely on. Rows with a
  // null line id land under the key null, which a lookup by string cannot reach.
  const groups = Map.groupBy(rows, (row) => row.order_line_id);
  return (lineId: string): Row[] => groups.get(lineId) ?? [];
}

function summarizeDiscounts(rows: readonly OrderAdjustmentRow[]): { amount: number; reason: string | null } {
  const discounts = rows.filter(({ type }) => type === "discount");
  // Amounts add up but only the first reason survives: discounts of 30 for "A" and 20 for "B" give
  // 50 with reason "A". Without discounts the reason is null.
  return { amount: sumBy(discounts, ({ amount }) => amount), reason: discounts[0]?.reason ?? null };
}

/**
 * Holds what can be read from the line's row alone, so that the full mapping and the totals
 * mapping share the same defaults. A null show_on_sales_ticket counts as shown, since only 0 hides
 * the line.
 */
function mapLineColumns(row: OrderLineRow) {
  return {
    id: row.id,
    orderId: row.order_id,
    menuItemId: row.menu_item_id,
    ...mapNames(row),
    quantity: row.quantity,
    unitPrice: row.unit_price,
    taxRateBps: normalizeTaxRate(row.tax_rate_bps),
    station: row.station,
    showOnSalesTicket: row.show_on_sales_ticket !== 0,
    preparationAreaId: row.preparation_area_id,
    preparationAreaName: row.preparation_area_name,
    course: normalizeKitchenCourse(row.course),
    expectedPrepMinutes: wholeUnits(row.expected_prep_minutes, DEFAULT_PREP_MINUTES),
    status: row.status,
    notes: row.notes,
    createdAt: row.created_at,
    sentAt: row.sent_at,
    firedAt: row.fired_at,
    readyAt: row.ready_at,
    servedAt: row.served_at,
    revision: row.revision,
  };
}

/** A product's three names; the kitchen's and the customer's fall back to the plain one. */
export function mapNames(row: { name: string; kitchen_name: string | null; customer_name: string | null }) {
  // The || is needed because a name of blanks trims to an empty string, which ?? would keep. A
  // kitchen name of "  " therefore gives the plain name, which is itself passed on untrimmed.
  return {
    name: row.name,
    kitchenName: row.kitchen_name?.trim() || row.name,
    customerName: row.customer_name?.trim() || row.name,
  };
}

function mapModifier(row: LineModifierRow): OrderLineModifier {
  return {
    id: row.id,
    lineId: row.order_line_id,
    groupId: row.modifier_group_id,
    modifierId: row.modifier_id,
    groupName: row.group_name,
    name: row.name,
    priceDelta: row.price_delta,
  };
}

function mapComboComponent(row: LineComboComponentRow): OrderLineComboComponent {
  return {
    id: row.id,
    lineId: row.order_line_id,
    groupId: row.combo_group_id,
    optionId: row.combo_option_id,
    menuItemId: row.menu_item_id,
    groupName: row.group_name,
    ...mapNames(row),
    quantity: row.quantity,
    includedQuantity: row.included_quantity,
    extraPrice: row.extra_price,
  };
}
