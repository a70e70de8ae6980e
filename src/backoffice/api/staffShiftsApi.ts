/*
 * Asks the back office API for one page of staff shifts. The two ends of the date range are
 * widened first, then the filters go into the query string, and the reply is read against the
 * record shapes declared here. The exported types are derived from those same shapes, so a field
 * added or changed there reaches the callers' types with no second edit.
 */
import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";

const staffShift = read.record({
  id: read.text,
  organizationId: read.text,
  branchId: read.text,
  userId: read.text,
  userDisplayName: read.nullable(read.text),
  clockInAt: read.text,
  clockOutAt: read.nullable(read.text),
  status: read.oneOf(["open", "closed"]),
  correctedAt: read.nullable(read.text),
  correctedBy: read.nullable(read.text),
  durationMinutes: read.nullable(read.number),
  breakCount: read.number,
});

const staffShiftPage = read.record({
  items: read.list(staffShift),
  total: read.number,
  limit: read.number,
  offset: read.number,
});

export type AdminStaffShift = read.Result<typeof staffShift>;
export type AdminStaffShiftPage = read.Result<typeof staffShiftPage>;

interface StaffShiftQuery {
  limit?: number;
  offset?: number;
  branchId?: string;
  userId?: string;
  /** An instant, or a `YYYY-MM-DD` date that stands for its whole day in UTC. */
  from?: string;
  to?: string;
  status?: AdminStaffShift["status"] | "";
}

export function listStaffShifts({
  params = {},
  ...options
}: AdminApiOptions & { params?: StaffShiftQuery }): Promise<AdminStaffShiftPage> {
  const { limit, offset, branchId, userId, status } = params;
  // A bare day starts at midnight UTC here and ends at its last millisecond below, so the same day
  // in both fields covers that one whole day.
  const from = widenDate(params.from, "T00:00:00.000Z");
  const to = widenDate(params.to, "T23:59:59.999Z");
  const query = { limit, offset, branchId, userId, from, to, status };
  return readAdminApi(staffShiftPage, {
    ...options,
    path: withListQuery("/v1/admin/operations/staff/shifts", query),
  });
}

/**
 * Adds the time only to text that is a bare date after trimming. Other text, such as a full
 * instant, comes back trimmed, and undefined becomes an empty string.
 */
function widenDate(typed: string | undefined, time: string): string {
  const text = typed?.trim() ?? "";
  return /^\d{4}-\d{2}-\d{2}$/.test(text) ? text + time : text;
}
