import type { SyncAggregateType } from "#src/store/rules/aggregateTypes.ts";
import type { SyncPushEvent } from "#src/sync/rules/wire.ts";
import { type Json, objectsOf } from "../http/input.ts";
import type { Organization } from "../organization/organization.ts";
import { bookMissedRefunds } from "./missedRefunds.ts";
import { findRecord, putRecord, touchRecord } from "./records.ts";

export type Push = { organization: Organization; deviceId: string; verbatimEcho: boolean; plain?: boolean };

type ByType<Value> = Partial<Record<SyncAggregateType, Value>>;

/** These payloads leave their time to the envelope; the record carries it under its column's name. */
const EVENT_TIME_MEMBER: ByType<string> = {
  loyalty_program: "updatedAt",
  loyalty_account: "updatedAt",
  loyalty_ledger: "createdAt",
  gift_card: "issuedAt",
  gift_card_movement: "createdAt",
  promotion: "updatedAt",
  promotion_redemption: "createdAt",
  customer_marketing_consent: "updatedAt",
  customer_tag: "createdAt",
  engagement_campaign: "updatedAt",
  engagement_campaign_recipient: "updatedAt",
  table_qr_code: "generatedAt",
};

/** Members that only the server writes, which a device's snapshot must not erase. */
const SERVER_MEMBERS: ByType<string[]> = { order: ["source", "customerName"], customer: ["birthday"] };

/** Every device makes this program for itself when it has none. */
const DEVICE_LOYALTY_SEED: Json = {
  name: "Programa base",
  spendAmountPerPoint: 10,
  redemptionValuePerPoint: 1,
  minRedeemPoints: 50,
  active: 1,
};

/** When a pushed state can only come from a device that is behind. */
const IS_STALE: ByType<(stored: Json, pushed: Json) => boolean> = {
  cash_shift: (stored, pushed) => stored.status === "closed" && !isEarlierCount(pushed, stored),
  loyalty_program: (_, pushed) =>
    Object.entries(DEVICE_LOYALTY_SEED).every(([member, value]) => pushed[member] === value),
};

/** Only a count replaces a close: an automatic one, or a count that was made later. */
function isEarlierCount(shift: Json, closed: Json): boolean {
  if (typeof shift.countedCash !== "number") return false;
  return typeof closed.countedCash !== "number" || String(shift.closedAt) < String(closed.closedAt);
}

/** The last arrival wins. Event times can't decide: they run backwards for tickets and never move for payments. */
export function materialize({ organization, verbatimEcho, plain }: Push, event: SyncPushEvent): void {
  const { aggregateType: type, aggregateId: id, branchId, occurredAt } = event;
  const stored = findRecord(organization, type, id);
  if (!plain && stored && IS_STALE[type]?.(stored.payload, event.payload)) {
    // Touched all the same, so that the sender pulls the state that won.
    touchRecord(organization, stored);
    return;
  }
  const payload = verbatimEcho ? event.payload : completePayload(event, stored?.payload ?? {});
  putRecord(organization, { type, id, branchId, occurredAt, payload });
  if (!plain && payload.method === "integrated_card") bookMissedRefunds(organization);
}

function completePayload(event: SyncPushEvent, stored: Json): Json {
  const payload = { ...event.payload };
  for (const member of SERVER_MEMBERS[event.aggregateType] ?? []) {
    if (member in stored && !(member in payload)) payload[member] = stored[member];
  }
  const timeMember = EVENT_TIME_MEMBER[event.aggregateType];
  if (timeMember) payload[timeMember] = event.occurredAt;
  if (event.aggregateType === "order") payload.lines = objectsOf(payload.lines).map(nameComboParts);
  return payload;
}

/** Devices push a combo's parts under one set of names and read them under another. */
function nameComboParts(line: Json): Json {
  if (!Array.isArray(line.comboComponents)) return line;
  const comboComponents = objectsOf(line.comboComponents).map((part) => ({
    groupId: part.comboGroupId,
    optionId: part.comboOptionId,
    selectionQuantity: part.quantity,
    ...part,
  }));
  return { ...line, comboComponents };
}
