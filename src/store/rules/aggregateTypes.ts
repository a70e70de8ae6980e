/** Customers and all that is offered to them. These travel both ways. */
const ENGAGEMENT_TABLES = {
  customer: "customers",
  loyalty_program: "loyalty_programs",
  loyalty_account: "customer_loyalty_accounts",
  loyalty_ledger: "loyalty_ledger",
  gift_card: "gift_cards",
  gift_card_movement: "gift_card_movements",
  promotion: "promotions",
  promotion_redemption: "promotion_redemptions",
  customer_marketing_consent: "customer_marketing_consents",
  customer_tag: "customer_tags",
  engagement_campaign: "engagement_campaigns",
  engagement_campaign_recipient: "engagement_campaign_recipients",
  table_qr_code: "table_qr_codes",
} as const;
const ENGAGEMENT_AGGREGATE_TYPES = Object.keys(ENGAGEMENT_TABLES) as (keyof typeof ENGAGEMENT_TABLES)[];

/** The types that a device pushes, in the order of collection, with the tables whose rows wait in `sync_status`. */
export const PUSHED_TABLES = {
  order: "orders",
  payment: "payments",
  kitchen_ticket: "kitchen_tickets",
  cash_shift: "cash_shifts",
  staff_shift: "staff_shifts",
  staff_break: "staff_breaks",
  audit_event: "audit_events",
  cash_movement: "cash_movements",
  inventory_movement: "inventory_movements",
  ...ENGAGEMENT_TABLES,
  supplier: "suppliers",
  supplier_purchase: "supplier_purchases",
  expense: "expenses",
  delivery_detail: "order_delivery_details",
} as const;
export type OperationalAggregateType = keyof typeof PUSHED_TABLES;
export const OPERATIONAL_AGGREGATE_TYPES = Object.keys(PUSHED_TABLES) as OperationalAggregateType[];

/** Every type that a device pushes. */
export type SyncAggregateType = OperationalAggregateType | "workspace_snapshot";

const MENU_AND_FLOOR_AGGREGATE_TYPES = [
  "menu_item",
  "menu_category",
  "modifier_group",
  "modifier",
  "branch",
  "room",
  "dining_table",
] as const;

/** The pulled types whose rows a stored workspace overwrites. */
export const WORKSPACE_AGGREGATE_TYPES = [
  "user",
  "device",
  ...MENU_AND_FLOOR_AGGREGATE_TYPES,
] as const satisfies SyncPulledAggregateType[];

/** The types of the operational pull, in the order they are asked for. Credentials are read apart. */
export const PULLED_AGGREGATE_TYPES = [
  "user",
  "device",
  "order",
  "kitchen_ticket",
  "payment",
  "cash_shift",
  "cash_movement",
  "inventory_movement",
  "staff_shift",
  "staff_break",
  ...ENGAGEMENT_AGGREGATE_TYPES,
  ...MENU_AND_FLOOR_AGGREGATE_TYPES,
] as const;

type SyncPulledAggregateType = (typeof PULLED_AGGREGATE_TYPES)[number];

/** Every type that a device can restore. */
export type RestoredAggregateType = SyncPulledAggregateType | "user_credential";

export function isOperationalAggregateType(type: string): type is OperationalAggregateType {
  return Object.hasOwn(PUSHED_TABLES, type);
}
