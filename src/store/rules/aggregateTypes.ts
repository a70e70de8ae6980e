/** Customers and all that is offered to them. These travel both ways. */
const ENGAGEMENT_AGGREGATE_TYPES = [
  "customer",
  "loyalty_program",
  "loyalty_account",
  "loyalty_ledger",
  "gift_card",
  "gift_card_movement",
  "promotion",
  "promotion_redemption",
  "customer_marketing_consent",
  "customer_tag",
  "engagement_campaign",
  "engagement_campaign_recipient",
  "table_qr_code",
] as const;

/** The types whose waiting rows the outbox collects, in the order of collection. */
export const OPERATIONAL_AGGREGATE_TYPES = [
  "order",
  "payment",
  "kitchen_ticket",
  "cash_shift",
  "staff_shift",
  "staff_break",
  "audit_event",
  "cash_movement",
  "inventory_movement",
  ...ENGAGEMENT_AGGREGATE_TYPES,
  "supplier",
  "supplier_purchase",
  "expense",
  "delivery_detail",
] as const;

export type OperationalAggregateType = (typeof OPERATIONAL_AGGREGATE_TYPES)[number];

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
  return (OPERATIONAL_AGGREGATE_TYPES as readonly string[]).includes(type);
}
