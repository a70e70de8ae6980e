/*
 * Lists staff shifts for managers, worked out at request time from synced records. A stored shift
 * is first shaped by present, which joins in its breaks and the user's name; filters, sort and
 * slice then run on that shaped row.
 */
import { MINUTE_MS } from "#src/lib/dates.ts";
import { canReachBranch, MANAGER_ROLES, requireRole } from "../access/callers.ts";
import { matchesFilter, sliceOf } from "../http/lists.ts";
import { createRoutes } from "../http/routes.ts";
import type { Organization, StoredRecord } from "../organization/organization.ts";
import { listRecords } from "../sync/records.ts";

export const staffShiftRoutes = createRoutes();

staffShiftRoutes.get("/v1/admin/operations/staff/shifts", (c) => {
  const { organization, user } = requireRole(c, MANAGER_ROLES);
  const { from, to } = c.req.query();
  // Shaping comes first because status exists only on the presented row. The from and to bounds
  // are inclusive and compared as strings, like the newest-first sort, so they follow time only
  // while the timestamps share one ISO format and zone.
  const shifts = listRecords(organization, "staff_shift")
    .map((record) => present(organization, record))
    .filter(({ branchId }) => canReachBranch(user, branchId) && matchesFilter(c, "branchId", branchId))
    .filter(({ userId, status }) => matchesFilter(c, "userId", userId) && matchesFilter(c, "status", status))
    .filter(({ clockInAt }) => (!from || clockInAt >= from) && (!to || clockInAt <= to))
    .sort((a, b) => b.clockInAt.localeCompare(a.clockInAt));
  return c.json(sliceOf(c, shifts));
});

function present(organization: Organization, { aggregateId: id, branchId, payload }: StoredRecord) {
  const clockInAt = String(payload.clockInAt);
  // Without a text clockOutAt the shift is open and its duration null. From 09:00:00 to 17:30:40
  // it is closed with 511 minutes, as 510.67 rounds up.
  const clockOutAt = typeof payload.clockOutAt === "string" ? payload.clockOutAt : null;
  const breaks = listRecords(organization, "staff_break").filter(
    (pause) => pause.payload.staffShiftId === id,
  );
  return {
    id,
    organizationId: organization.id,
    branchId: branchId ?? "",
    userId: String(payload.userId),
    userDisplayName: organization.users.find((user) => user.id === payload.userId)?.displayName ?? null,
    clockInAt,
    clockOutAt,
    status: clockOutAt ? "closed" : "open",
    correctedAt: null,
    correctedBy: null,
    durationMinutes: clockOutAt
      ? Math.round((Date.parse(clockOutAt) - Date.parse(clockInAt)) / MINUTE_MS)
      : null,
    breakCount: breaks.length,
  };
}
