/*
 * Answers a device's request for records in one of two ways. With a cursor it returns the next
 * page of what changed and says where to go on; without one it gives a single answer that has no
 * next page. Credentials are left out unless the query names their type.
 */
import type { MaterializedRecordsPage } from "#src/sync/rules/wire.ts";
import { badRequest } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { listRecords, tick } from "./records.ts";

const CREDENTIAL = "user_credential";

type PullQuery = { types: string[]; since?: string; after?: string };

type Cursor = { since: string; afterSequence: number };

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
    ({ sequence, changedAt }) => sequence > cursor.afterSequence && changedAt >= cursor.since,
  );
  const records = unread.slice(0, pageSize);
  const hasMore = unread.length > pageSize;
  // With three unread and pages of two, the second record's sequence becomes the cursor; with
  // exactly two unread there is none.
  return { records, readAt, hasMore, nextAfter: hasMore ? String(records.at(-1)?.sequence) : null };
}

function readCursor({ since, after }: PullQuery): Cursor | null {
  if (after) {
    const afterSequence = Number(after);
    if (!Number.isInteger(afterSequence)) throw badRequest("La posición de lectura no es válida.");
    return { since: "", afterSequence };
  }
  if (!since) return null;
  if (Number.isNaN(Date.parse(since))) throw badRequest("La fecha de lectura no es válida.");
  // The date is compared with changedAt as text, so an offset has to go: 12:00 at -06:00 becomes
  // 18:00Z.
  return { since: new Date(since).toISOString(), afterSequence: 0 };
}
