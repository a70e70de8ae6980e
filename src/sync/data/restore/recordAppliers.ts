/*
 * Chooses how a record from the server is written to the local database, by its aggregate type.
 * One table gives each restored type both its place in the order of work and its applier, so the
 * two cannot drift apart. Callers ask `restoreTypePriority` for the place and hand the record to
 * `applyMaterializedRecord` within their transaction. Types with plain rows share a generic
 * applier, fed by one of three small functions that settle the row's identity.
 */
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import type { RestoredAggregateType } from "#src/store/rules/aggregateTypes.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";
import { restoreDeviceStatusRecord, restoreUserRecord } from "./access.ts";
import { restoreUserCredentialRecord } from "./credentials.ts";
import { ENGAGEMENT_SHAPES } from "./engagementShapes.ts";
import { restoreBranchRecord, restoreDiningTableRecord, restoreRoomRecord } from "./floor.ts";
import { restoreKitchenTicketRecord } from "./kitchenTickets.ts";
import { addingUncountedPoints } from "./loyaltyPoints.ts";
import { restoreMenuItemRecord } from "./menuItems.ts";
import {
  restoreMenuCategoryRecord,
  restoreModifierGroupRecord,
  restoreModifierRecord,
} from "./menuOptions.ts";
import { restoreOrderRecord } from "./orders.ts";
import {
  restoreCashMovementRecord,
  restoreCashShiftRecord,
  restorePaymentRecord,
} from "./paymentsAndCash.ts";
import { type RecordApplier, type RestoreOutcome, rowApplier } from "./restoreRow.ts";
import {
  restoreInventoryMovementRecord,
  restoreStaffBreakRecord,
  restoreStaffShiftRecord,
} from "./stockAndStaff.ts";

/**
 * Higher than the priorities in the table, which end at 99, so unknown types come last.
 */
const UNKNOWN_TYPE_PRIORITY = 100;

// For the customer side, the envelope overrules what the payload says of a row's identity.

function byId({ payload, organizationId, aggregateId }: MaterializedRecord): SyncPayload {
  // The spread has to come first: a payload with its own `id` or `organizationId` would otherwise
  // win over the envelope.
  return { ...payload, organizationId, id: aggregateId };
}

/**
 * For rows that hang on a customer: the aggregate id is the customer's, so it goes to
 * `customerId`, and an `id` in the payload is left as it is.
 */
function byCustomer({ payload, organizationId, aggregateId }: MaterializedRecord): SyncPayload {
  return { ...payload, organizationId, customerId: aggregateId };
}

function byIdInBranch(record: MaterializedRecord): SyncPayload {
  // The branch is also taken from the envelope, so a differing `branchId` in the payload has no
  // effect.
  return { ...byId(record), branchId: record.branchId };
}

/** Each type's priority (the lowest is applied first) and its applier. */
const RESTORED_TYPES: Record<RestoredAggregateType, [priority: number, apply: RecordApplier]> = {
  user: [1, restoreUserRecord],
  user_credential: [1.5, restoreUserCredentialRecord],
  device: [2, restoreDeviceStatusRecord],
  cash_shift: [10, restoreCashShiftRecord],
  staff_shift: [11, restoreStaffShiftRecord],
  staff_break: [12, restoreStaffBreakRecord],
  order: [20, restoreOrderRecord],
  kitchen_ticket: [25, restoreKitchenTicketRecord],
  payment: [30, restorePaymentRecord],
  cash_movement: [40, restoreCashMovementRecord],
  inventory_movement: [50, restoreInventoryMovementRecord],
  customer: [60, rowApplier(ENGAGEMENT_SHAPES.customer, byId)],
  loyalty_program: [65, rowApplier(ENGAGEMENT_SHAPES.loyalty_program, byId)],
  loyalty_account: [66, rowApplier(ENGAGEMENT_SHAPES.loyalty_account, byCustomer)],
  loyalty_ledger: [67, addingUncountedPoints(rowApplier(ENGAGEMENT_SHAPES.loyalty_ledger, byIdInBranch))],
  gift_card: [70, rowApplier(ENGAGEMENT_SHAPES.gift_card, byIdInBranch)],
  gift_card_movement: [71, rowApplier(ENGAGEMENT_SHAPES.gift_card_movement, byIdInBranch)],
  promotion: [75, rowApplier(ENGAGEMENT_SHAPES.promotion, byIdInBranch)],
  promotion_redemption: [76, rowApplier(ENGAGEMENT_SHAPES.promotion_redemption, byIdInBranch)],
  customer_marketing_consent: [80, rowApplier(ENGAGEMENT_SHAPES.customer_marketing_consent, byCustomer)],
  customer_tag: [81, rowApplier(ENGAGEMENT_SHAPES.customer_tag, byId)],
  engagement_campaign: [85, rowApplier(ENGAGEMENT_SHAPES.engagement_campaign, byIdInBranch)],
  engagement_campaign_recipient: [
    86,
    rowApplier(ENGAGEMENT_SHAPES.engagement_campaign_recipient, byIdInBranch),
  ],
  table_qr_code: [90, rowApplier(ENGAGEMENT_SHAPES.table_qr_code, byIdInBranch)],
  branch: [93, restoreBranchRecord],
  room: [94, restoreRoomRecord],
  menu_category: [95, restoreMenuCategoryRecord],
  dining_table: [96, restoreDiningTableRecord],
  menu_item: [97, restoreMenuItemRecord],
  modifier_group: [98, restoreModifierGroupRecord],
  modifier: [99, restoreModifierRecord],
};

/**
 * The type arrives as a plain string. A map finds only the listed keys, whereas indexing the
 * object with a word such as `constructor` would find an inherited member.
 */
const restoredTypes = new Map(Object.entries(RESTORED_TYPES));

/**
 * Priorities are compared as numbers and need not be whole: `user_credential` at 1.5 falls between
 * `user` and `device`. An order at 20 precedes its payments at 30, so its row can be there when a
 * payment wants to mark it.
 */
export function restoreTypePriority(aggregateType: string): number {
  const [priority] = restoredTypes.get(aggregateType) ?? [UNKNOWN_TYPE_PRIORITY];
  return priority;
}

/**
 * Nothing is caught here: an applier that throws passes its error to the caller, who owns the
 * transaction and its rollback.
 */
export async function applyMaterializedRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  // The empty array leaves `apply` undefined for an unknown type, which is then reported as
  // skipped with nothing written.
  const [, apply] = restoredTypes.get(record.aggregateType) ?? [];
  return apply ? apply(tx, record) : "skipped";
}
