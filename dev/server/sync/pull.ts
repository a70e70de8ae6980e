import { DAY_MS } from "#src/lib/dates.ts";
import type { MaterializedRecordsPage } from "#src/sync/rules/wire.ts";
import { badRequest } from "../http/errors.ts";
import type { Organization, StoredRecord } from "../organization/organization.ts";
import { findRecord, listRecords, tick } from "./records.ts";

const CREDENTIAL = "user_credential";
const CLOSED_SALES_KEPT_MS = 8 * DAY_MS;

/** Follows the sequence number in the positions of a replay, whose later pages arrive without `since`. */
const REPLAY_MARK = "-replay";

type PullQuery = { types: string[]; since?: string; after?: string };

type Cursor = { sinceMs: number; afterSequence: number; isReplay: boolean };

export function pullRecords(
  organization: Organization,
  query: PullQuery,
  pageSize: number,
): MaterializedRecordsPage {
  const readAt = tick(organization);
  const wanted = listRecords(organization).filter(({ aggregateType }) =>
    query.types.length > 0 ? query.types.includes(aggregateType) : aggregateType !== CREDENTIAL,
  );
  const cursor = readCursor(query);
  if (!cursor) {
    // Without a cursor a device reads a single page, and it needs every credential.
    const records = query.types.includes(CREDENTIAL) ? wanted : wanted.slice(-pageSize);
    return { records, readAt, hasMore: false, nextAfter: null };
  }

  const unread = wanted.filter(
    (record) =>
      record.sequence > cursor.afterSequence &&
      Date.parse(record.changedAt) >= cursor.sinceMs &&
      !(cursor.isReplay && isHistory(organization, record)),
  );
  const records = unread.slice(0, pageSize);
  const hasMore = unread.length > pageSize;
  const position = `${records.at(-1)?.sequence}${cursor.isReplay ? REPLAY_MARK : ""}`;
  return { records, readAt, hasMore, nextAfter: hasMore ? position : null };
}

function readCursor({ since, after }: PullQuery): Cursor | null {
  if (after) {
    const afterSequence = Number(after.replace(REPLAY_MARK, ""));
    if (!Number.isInteger(afterSequence)) throw badRequest("La posición de lectura no es válida.");
    return { sinceMs: 0, afterSequence, isReplay: after.endsWith(REPLAY_MARK) };
  }
  if (!since) return null;
  const sinceMs = Date.parse(since);
  if (Number.isNaN(sinceMs)) throw badRequest("La fecha de lectura no es válida.");
  return { sinceMs, afterSequence: 0, isReplay: sinceMs <= 0 };
}

/**
 * Every online sign-in replays from the epoch, so sales that closed long ago are left out of a replay.
 * Age counts from arrival: a sale made during a long outage still reaches the other devices.
 */
function isHistory(organization: Organization, record: StoredRecord | undefined): boolean {
  if (!record || Date.parse(record.changedAt) >= Date.now() - CLOSED_SALES_KEPT_MS) return false;
  const { payload } = record;
  switch (record.aggregateType) {
    case "order":
      return payload.status === "paid" || payload.status === "cancelled";
    case "cash_shift":
      return payload.status === "closed";
    case "payment":
    case "kitchen_ticket":
    case "inventory_movement":
      return isHistory(organization, findRecord(organization, "order", payload.orderId));
    case "cash_movement":
      return isHistory(organization, findRecord(organization, "cash_shift", payload.cashShiftId));
    default:
      return false;
  }
}
