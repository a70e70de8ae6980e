/*
 * Declares the shapes in which an order, its lines, its payments and its kitchen tickets are
 * handed around. OrderDetails joins one order row to its lines, payments and computed totals, and
 * a line carries its own modifiers and combo components, which point back to it by `lineId`. The
 * order row has snake_case names and the other records camelCase, so a field may be spelled
 * differently from one to the next. EDITED_COLUMNS is the one value here that exists at run time.
 */
import type { KitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import type {
  KitchenTicketStatus,
  OrderLineStatus,
  OrderStatus,
  PaymentMethod,
  PaymentStatus,
  ServiceType,
} from "#src/store/rules/orderVocabulary.ts";
import type { ResolvedComboComponent } from "./menu/comboRules.ts";
import type { OrderTotals } from "./orderTotals.ts";

/** An order as stored: the screens read it by its column names. */
export type OrderRow = {
  id: string;
  organization_id: string;
  branch_id: string;
  /**
   * When this is null or not above zero, formatOrderFolio shows the last four characters of the id
   * instead.
   */
  folio: number | null;
  folio_date: string | null;
  table_id: string | null;
  customer_id: string | null;
  service_type: ServiceType;
  status: OrderStatus;
  guest_count: number;
  opened_by_user_id: string | null;
  note: string | null;
  /**
   * Once set, assertOrderIsStanding throws, and awaitsNextProduct no longer lets a cancelled order
   * to go open again.
   */
  merged_into_order_id: string | null;
  opened_at: string;
  /**
   * Must be empty for awaitsNextProduct to let a cancelled order to go take products again.
   */
  sent_at: string | null;
  closed_at: string | null;
  subtotal: number;
  tip: number;
  total: number;
  sync_status: string;
};

/** What the staff decides about an order as a whole. */
export const EDITED_COLUMNS = [
  "table_id",
  "opened_by_user_id",
  "customer_id",
  "guest_count",
  "note",
] as const;

export type OrderLineModifier = {
  id: string;
  lineId: string;
  groupId: string;
  modifierId: string;
  groupName: string;
  name: string;
  priceDelta: number;
};

export type OrderLineComboComponent = ResolvedComboComponent & { id: string; lineId: string };

export type OrderLine = {
  id: string;
  orderId: string;
  menuItemId: string;
  name: string;
  kitchenName: string;
  customerName: string;
  quantity: number;
  /** Cents, with tax, modifiers and combo extras included. */
  unitPrice: number;
  /**
   * Hundredths of a percent, so 1600 is 16%. The tax is taken out of the price, not added to it.
   */
  taxRateBps: number;
  station: string;
  showOnSalesTicket: boolean;
  preparationAreaId: string | null;
  preparationAreaName: string | null;
  course: KitchenCourse;
  expectedPrepMinutes: number;
  status: OrderLineStatus;
  notes: string | null;
  createdAt: string;
  sentAt: string | null;
  firedAt: string | null;
  readyAt: string | null;
  servedAt: string | null;
  /** How many times the line was corrected. */
  revision: number;
  /**
   * Cents off the line as a whole, not off each unit. calculateOrderTotals caps it at quantity
   * times unit price.
   */
  discountAmount: number;
  discountReason: string | null;
  cancelReason: string | null;
  /**
   * Anything above zero makes getOrderLineRemovalAction answer "locked", even for a draft.
   */
  paidAmount: number;
  modifiers: OrderLineModifier[];
  comboComponents: OrderLineComboComponent[];
};

export type OrderPayment = {
  id: string;
  orderId: string;
  method: PaymentMethod;
  /** Cents, tip included. */
  amount: number;
  tipAmount: number;
  status: PaymentStatus;
  externalReference: string | null;
  paymentTerminalId: string | null;
  createdAt: string;
  syncStatus: string;
};

export type KitchenTicketRecord = {
  id: string;
  orderId: string;
  tableNumber: string | null;
  openedByDisplayName: string | null;
  station: string;
  preparationAreaId: string | null;
  preparationAreaName: string | null;
  status: KitchenTicketStatus;
  course: KitchenCourse;
  expectedReadyAt: string | null;
  startedAt: string | null;
  readyAt: string | null;
  servedAt: string | null;
  recalledAt: string | null;
  createdAt: string;
};

export type OrderDetails = {
  order: OrderRow;
  lines: OrderLine[];
  payments: OrderPayment[];
  totals: OrderTotals;
  orderDiscountAmount: number;
  orderDiscountReason: string | null;
};
