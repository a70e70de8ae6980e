import { parseInstant } from "#src/lib/dates.ts";
import { IS_GUEST_LINE } from "#src/orders/data/lines/sharedLines.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { OperationalAggregateType } from "#src/store/rules/aggregateTypes.ts";
import { parseObject, readText } from "../../rules/payloadFields.ts";
import type { SyncPayload } from "../../rules/wire.ts";
import { IS_PREMATURE_LOYALTY_SEED } from "../loyaltySeed.ts";
import { withOrderChildren, withPaymentLines } from "./childLists.ts";

/** Spelled exactly as in the partial indexes of the root tables, or the engine would not use them. */
export const ROW_IS_WAITING = "sync_status IN ('pending', 'error')";

/**
 * Waiting orders that other devices may have changed, opened before the latest pull's reach (see `collectEvents.ts`).
 * They leave with their tickets and payments once a pull has brought those changes. A guest's order may be among them
 * before it ever left, since another device that took it in gave it the same id.
 */
const ORDERS_AWAITING_PULL = `
  SELECT id FROM orders WHERE ${ROW_IS_WAITING} AND +opened_at < (SELECT since FROM reach) AND (
    EXISTS (SELECT 1 FROM sync_applied_records WHERE aggregate_type = 'order' AND aggregate_id = orders.id)
    OR EXISTS (
      SELECT 1 FROM sync_outbox WHERE aggregate_type = 'order' AND aggregate_id = orders.id AND attempts > 0
    )
    OR EXISTS (SELECT 1 FROM order_lines WHERE order_id = orders.id AND ${IS_GUEST_LINE})
  )`;

const FOLLOWS_ITS_ORDER = `(order_id IN (${ORDERS_AWAITING_PULL}))`;

const UTC_INSTANT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(\.\d+)?Z$/;

/** How the waiting rows of a type's table become events. Columns and times are SQL over that table. */
export type SyncSource = {
  /** The column that holds the aggregate id. */
  key: string;
  branch: "branch_id" | "NULL";
  /** The payload's members, in order. They are the wire format: a change here changes every key. */
  columns: string;
  occurredAt: string;
  orderBy: string;
  /** SQL that holds for a waiting row which must not leave yet. */
  heldBack?: string;
  /** Turns what `occurredAt` selected into the event's time, where it is not the time itself. */
  toEventTime?: (selected: string) => string;
  /** Brings the selected rows into their final form, in the same order. */
  finish?: (payloads: SyncPayload[], db: SqlHandle) => SyncPayload[] | Promise<SyncPayload[]>;
};

const ORGANIZATION_WIDE = { branch: "NULL" } as const;
const PER_CUSTOMER = { ...ORGANIZATION_WIDE, key: "customer_id" };

/** Unless told otherwise, `time` is both the event time and the order of collection. */
function source(time: string, columns: string, rest: Partial<SyncSource> = {}): SyncSource {
  return { key: "id", branch: "branch_id", columns, occurredAt: time, orderBy: time, ...rest };
}

function withBoolean(member: string): SyncSource["finish"] {
  return (payloads) => payloads.map((payload) => ({ ...payload, [member]: payload[member] === 1 }));
}

function firstUtcInstant(candidatesJson: string): string {
  const candidates = (JSON.parse(candidatesJson) as unknown[]).map((candidate) => readText(candidate));
  const isValid = (time: string) => UTC_INSTANT.test(time) && parseInstant(time) !== null;
  return candidates.find(isValid) ?? new Date(0).toISOString();
}

export const SYNC_SOURCES: Record<OperationalAggregateType, SyncSource> = {
  order: source(
    "opened_at",
    `id, table_id, customer_id, service_type, status, guest_count, opened_by_user_id, note,
     merged_into_order_id, opened_at, sent_at, closed_at, subtotal, tip, total, sync_status`,
    {
      occurredAt: "COALESCE(closed_at, sent_at, opened_at)",
      finish: withOrderChildren,
      heldBack: `(id IN (${ORDERS_AWAITING_PULL}))`,
    },
  ),
  payment: source(
    "created_at",
    `id, order_id, method, amount, tip_amount, status, external_reference, payment_terminal_id, created_at,
     sync_status`,
    { finish: withPaymentLines, heldBack: FOLLOWS_ITS_ORDER },
  ),
  kitchen_ticket: source(
    "COALESCE(recalled_at, served_at, ready_at, started_at, created_at)",
    `id, order_id, station, preparation_area_id, preparation_area_name, status, course, expected_ready_at,
     started_at, ready_at, served_at, recalled_at, created_at, sync_status`,
    {
      occurredAt: "COALESCE(recalled_at, served_at, ready_at, started_at, expected_ready_at, created_at)",
      heldBack: FOLLOWS_ITS_ORDER,
    },
  ),
  cash_shift: source(
    "opened_at",
    `id, cash_register_id, status, opening_amount, expected_cash, counted_cash, difference, opened_at,
     closed_at, note, auto_closed, sync_status`,
    { occurredAt: "COALESCE(closed_at, opened_at)", finish: withBoolean("autoClosed") },
  ),
  staff_shift: source(
    "updated_at",
    `id, user_id, status, clock_in_at, clock_out_at, opened_by_user_id, closed_by_user_id, notes, created_at,
     updated_at, sync_status`,
  ),
  staff_break: source(
    "updated_at",
    "id, staff_shift_id, user_id, started_at, ended_at, reason, created_at, updated_at, sync_status",
  ),
  audit_event: source(
    "created_at",
    `id, actor_user_id, actor_display_name, actor_role, action, entity_type, entity_id, reason,
     metadata_json AS metadata, created_at, sync_status`,
    { finish: (events) => events.map((event) => ({ ...event, metadata: parseObject(event.metadata) })) },
  ),
  cash_movement: source(
    "created_at",
    "id, cash_register_id, cash_shift_id, order_id, type, method, amount, reason, created_at, sync_status",
  ),
  inventory_movement: source(
    "created_at",
    `id, ingredient_id, order_id, order_line_id, type, quantity_delta, unit, unit_cost, reason, created_at,
     sync_status`,
  ),
  customer: source(
    "updated_at",
    "id, branch_id, name, phone, email, address, notes, active, created_at, updated_at, sync_status",
    { finish: withBoolean("active") },
  ),
  loyalty_program: source(
    "updated_at",
    "id, name, spend_amount_per_point, redemption_value_per_point, min_redeem_points, active",
    { ...ORGANIZATION_WIDE, heldBack: IS_PREMATURE_LOYALTY_SEED },
  ),
  loyalty_account: source("updated_at", "customer_id AS id, points_balance, lifetime_points", PER_CUSTOMER),
  loyalty_ledger: source("created_at", "id, customer_id, order_id, type, points_delta, amount_basis, reason"),
  gift_card: source(
    "issued_at",
    "id, customer_id, code, initial_balance, current_balance, status, notes, expires_at",
  ),
  gift_card_movement: source(
    "created_at",
    "id, gift_card_id, order_id, payment_id, type, amount, balance_after, reason, created_by_user_id",
  ),
  promotion: source(
    "updated_at",
    "id, name, type, value, starts_at, ends_at, active, requires_authorization, created_at",
  ),
  promotion_redemption: source(
    "created_at",
    "id, promotion_id, order_id, discount_amount, created_by_user_id",
  ),
  customer_marketing_consent: source(
    "updated_at",
    "customer_id AS id, email_opt_in, sms_opt_in, whatsapp_opt_in, source",
    PER_CUSTOMER,
  ),
  customer_tag: source("created_at", "id, customer_id, tag", ORGANIZATION_WIDE),
  engagement_campaign: source(
    "updated_at",
    `id, promotion_id, name, channel, segment_id, message_template, provider, status, scheduled_at,
     launched_at, created_by_user_id, created_at`,
  ),
  engagement_campaign_recipient: source(
    "updated_at",
    `id, campaign_id, customer_id, channel, destination, consent_snapshot, status, provider_message_id,
     sent_at, delivered_at, redeemed_at, redeemed_order_id, attributed_sale_amount, last_error, created_at`,
  ),
  table_qr_code: source("generated_at", "id, table_id, code, url, active"),
  supplier: source(
    "updated_at",
    "id, name, contact_name, phone, email, notes, active, created_at, updated_at, sync_status",
    { ...ORGANIZATION_WIDE, finish: withBoolean("active") },
  ),
  supplier_purchase: source(
    "purchased_at",
    "id, supplier_id, total_amount, status, notes, purchased_at, created_at, sync_status",
  ),
  expense: source(
    "spent_at",
    `id, supplier_id, category, amount, tax_amount, payment_method, description, receipt_uri, spent_at,
     created_by_user_id, created_at, sync_status`,
  ),
  delivery_detail: source(
    "json_array(delivered_at, promised_at, (SELECT opened_at FROM orders WHERE orders.id = order_id))",
    `order_id, customer_id, customer_name, phone, address, delivery_status, driver_user_id, notes,
     promised_at, delivered_at, sync_status`,
    { key: "order_id", orderBy: "order_id", toEventTime: firstUtcInstant },
  ),
};
