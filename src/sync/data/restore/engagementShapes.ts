/*
 * Describes, for each kind of customer engagement record, how a pulled payload becomes a local
 * row. An entry names its table and gives a reader for each column, which turns the payload's
 * value into the stored one or supplies a fallback. Two helpers add the identity columns and the
 * sync status, so that the entries list only what is their own. The code here is purely
 * declarative: it neither reads nor writes the database.
 */
import { textOrNull } from "#src/lib/readers.ts";
import { readOptionalNumber, readText } from "../../rules/payloadFields.ts";
import {
  type ColumnReader,
  type ColumnReaders,
  eventTime,
  flag,
  int,
  num,
  oneOf,
  optionalText,
  orKept,
  orUpdatedAt,
  required,
  requiredText,
  requiredTrimmed,
  synced,
  text,
} from "../../rules/restore/columnReaders.ts";
import { IS_LOYALTY_SEED } from "../loyaltySeed.ts";
import { ORGANIZATION_ROW_COLUMNS, type RowShape } from "./restoreRow.ts";

/**
 * Shared by campaigns and their recipients, so that both accept the same three channels. It names
 * no fallback, unlike the status columns beside it.
 */
const channel = oneOf(["whatsapp", "sms", "email"]);
/**
 * Consent must be explicit: `true` and 1 are stored as 1, while `false`, 2 or an absent value is
 * stored as 0. A payload that says nothing therefore never opts a customer in.
 */
const optIn: ColumnReader = (value) => Number(value === true || readOptionalNumber(value) === 1);

/**
 * For tables whose rows have an id of their own. The order of the spreads matters: an entry may
 * replace one of the common organization columns, but `sync_status` comes last, so no entry can
 * override it.
 */
function byId(table: string, columns: ColumnReaders): RowShape {
  return { table, columns: { ...ORGANIZATION_ROW_COLUMNS, ...columns, sync_status: synced } };
}

/**
 * For tables that hold one row per customer. The customer's id is the key here, and the
 * organization's id is listed by hand because the common organization columns are not spread in.
 * Both are required. Here, too, `sync_status` comes last and cannot be overridden.
 */
function byCustomer(table: string, columns: ColumnReaders): RowShape {
  const identity = { customer_id: requiredText, organization_id: requiredText };
  return { table, key: "customer_id", columns: { ...identity, ...columns, sync_status: synced } };
}

/**
 * The keys are the names by which a shape is looked up, and `satisfies` checks each entry while
 * keeping those exact names in the type. Second arguments to `oneOf` are fallbacks: a gift card
 * falls back to "active", a campaign and its recipients to "sent". The types of ledger entries,
 * gift card movements and promotions have none, as a guess there would change what an amount
 * means. Tags are trimmed and put in lower case, so " VIP " is stored as "vip" and spellings that
 * differ only in that way become equal.
 */
export const ENGAGEMENT_SHAPES = {
  customer: byId("customers", {
    name: requiredTrimmed,
    branch_id: optionalText,
    phone: text(),
    email: text(),
    address: text(),
    notes: text(),
    birthday: orKept(textOrNull, ""),
    active: flag(true),
    created_at: orUpdatedAt,
    updated_at: orUpdatedAt,
  }),
  customer_marketing_consent: byCustomer("customer_marketing_consents", {
    email_opt_in: optIn,
    sms_opt_in: optIn,
    whatsapp_opt_in: optIn,
    source: text("admin"),
    updated_at: eventTime,
  }),
  customer_tag: byId("customer_tags", {
    customer_id: requiredText,
    tag: required((value) => readText(value).trim().toLowerCase()),
    created_at: eventTime,
  }),
  loyalty_program: {
    ...byId("loyalty_programs", {
      name: requiredTrimmed,
      spend_amount_per_point: int(0),
      redemption_value_per_point: int(0),
      min_redeem_points: int(0),
      active: flag(true),
      updated_at: eventTime,
    }),
    // Left beside a program of another id, the seed would be the newer one and so the one in force.
    placeholder: IS_LOYALTY_SEED,
  },
  loyalty_account: byCustomer("customer_loyalty_accounts", {
    points_balance: int(0),
    lifetime_points: int(0),
    updated_at: eventTime,
  }),
  loyalty_ledger: byId("loyalty_ledger", {
    customer_id: requiredText,
    type: oneOf(["earn", "redeem", "adjust"]),
    branch_id: optionalText,
    order_id: optionalText,
    points_delta: int(0),
    amount_basis: int(0),
    reason: text(),
    created_at: eventTime,
  }),
  gift_card: byId("gift_cards", {
    code: requiredTrimmed,
    status: oneOf(["active", "redeemed", "void", "expired"], "active"),
    branch_id: optionalText,
    customer_id: optionalText,
    initial_balance: int(0),
    current_balance: int(0),
    notes: text(),
    issued_at: eventTime,
    expires_at: optionalText,
  }),
  gift_card_movement: byId("gift_card_movements", {
    gift_card_id: requiredText,
    type: oneOf(["issue", "redemption", "adjust", "void"]),
    branch_id: optionalText,
    order_id: optionalText,
    payment_id: optionalText,
    amount: int(0),
    balance_after: int(0),
    reason: text(),
    created_by_user_id: optionalText,
    created_at: eventTime,
  }),
  promotion: byId("promotions", {
    name: requiredTrimmed,
    type: oneOf(["percent_order", "fixed_order"]),
    branch_id: optionalText,
    value: int(0),
    starts_at: optionalText,
    ends_at: optionalText,
    active: flag(true),
    requires_authorization: flag(false),
    created_at: orUpdatedAt,
    updated_at: eventTime,
  }),
  promotion_redemption: byId("promotion_redemptions", {
    branch_id: requiredText,
    promotion_id: requiredText,
    order_id: requiredText,
    discount_amount: int(0),
    created_by_user_id: optionalText,
    created_at: eventTime,
  }),
  engagement_campaign: byId("engagement_campaigns", {
    name: requiredTrimmed,
    segment_id: requiredTrimmed,
    channel,
    status: oneOf(["draft", "queued", "sent", "paused", "completed"], "sent"),
    branch_id: optionalText,
    promotion_id: optionalText,
    message_template: text(),
    provider: text("local_outbox"),
    scheduled_at: optionalText,
    launched_at: optionalText,
    created_by_user_id: optionalText,
    created_at: orUpdatedAt,
    updated_at: eventTime,
  }),
  engagement_campaign_recipient: byId("engagement_campaign_recipients", {
    campaign_id: requiredText,
    customer_id: requiredText,
    destination: requiredTrimmed,
    channel,
    status: oneOf(["queued", "sent", "delivered", "failed", "redeemed"], "sent"),
    branch_id: optionalText,
    consent_snapshot: text("granted"),
    provider_message_id: optionalText,
    sent_at: optionalText,
    delivered_at: optionalText,
    redeemed_at: optionalText,
    redeemed_order_id: optionalText,
    last_error: optionalText,
    attributed_sale_amount: num(0),
    created_at: orUpdatedAt,
    updated_at: eventTime,
  }),
  table_qr_code: byId("table_qr_codes", {
    branch_id: requiredText,
    table_id: requiredText,
    code: requiredTrimmed,
    url: requiredTrimmed,
    active: flag(true),
    generated_at: eventTime,
  }),
} satisfies Record<string, RowShape>;
