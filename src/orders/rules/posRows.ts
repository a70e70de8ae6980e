/*
 * Describes the database rows that posRowMappers.ts turns into records, with flags as numbers and
 * times as strings. These are types only and check nothing at run time, so a renamed column has to
 * be changed here and in the mapper together.
 */
import type {
  KitchenTicketStatus,
  OrderLineStatus,
  PaymentMethod,
  PaymentStatus,
} from "#src/store/rules/orderVocabulary.ts";

export type OrderLineRow = {
  id: string;
  organization_id: string;
  branch_id: string;
  order_id: string;
  menu_item_id: string;
  name: string;
  /**
   * Null or blank means that the plain name is used, as for customer_name.
   */
  kitchen_name: string | null;
  customer_name: string | null;
  quantity: number;
  unit_price: number;
  /**
   * In basis points; null takes the default rate, while 0 is a rate of its own.
   */
  tax_rate_bps: number | null;
  station: string;
  /**
   * Only 0 hides the line; null and other numbers show it.
   */
  show_on_sales_ticket: number | null;
  requires_preparation: number | null;
  preparation_area_id: string | null;
  preparation_area_name: string | null;
  course: string | null;
  expected_prep_minutes: number | null;
  status: OrderLineStatus;
  notes: string | null;
  created_at: string;
  sent_at: string | null;
  fired_at: string | null;
  ready_at: string | null;
  served_at: string | null;
  revision: number;
};

export type LineModifierRow = {
  id: string;
  order_line_id: string;
  modifier_group_id: string;
  modifier_id: string;
  group_name: string;
  name: string;
  price_delta: number;
};

export type LineComboComponentRow = {
  id: string;
  order_line_id: string;
  combo_group_id: string;
  combo_option_id: string;
  menu_item_id: string;
  group_name: string;
  name: string;
  kitchen_name: string | null;
  customer_name: string | null;
  quantity: number;
  included_quantity: number;
  extra_price: number;
};

/**
 * The mappers sum the amounts of discounts, but take only the reason from a cancel row.
 */
export type OrderAdjustmentType = "discount" | "cancel";

export type OrderAdjustmentRow = {
  id: string;
  /** Null when the adjustment is on the whole order. */
  order_line_id: string | null;
  type: OrderAdjustmentType;
  amount: number;
  reason: string;
};

export type PaymentRow = {
  id: string;
  order_id: string;
  method: PaymentMethod;
  amount: number;
  tip_amount: number;
  status: PaymentStatus;
  external_reference: string | null;
  payment_terminal_id: string | null;
  created_at: string;
  sync_status: string;
};

/**
 * A line may have several of these rows; their amounts add up to its paidAmount.
 */
export type PaymentLineRow = { id: string; order_line_id: string; amount: number };

export type KitchenTicketRow = {
  id: string;
  order_id: string;
  /**
   * Optional as well as nullable, so a query that does not select the column still fits the type.
   */
  table_number?: string | null;
  opened_by_display_name?: string | null;
  station: string;
  preparation_area_id: string | null;
  preparation_area_name: string | null;
  status: KitchenTicketStatus;
  course: string | null;
  expected_ready_at: string | null;
  started_at: string | null;
  ready_at: string | null;
  served_at: string | null;
  recalled_at: string | null;
  created_at: string;
};
