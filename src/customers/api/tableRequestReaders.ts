import * as read from "#src/lib/readers.ts";

/** What waiter calls and QR orders have in common. */
export const TABLE_REQUEST_FIELDS = {
  id: read.textOrEmpty,
  organizationId: read.textOrEmpty,
  branchId: read.textOrEmpty,
  tableId: read.textOrEmpty,
  tableNumber: read.textOrEmpty,
  roomName: read.textOrNull,
  preferredWaiterUserId: read.textOrNull,
  preferredAssignmentId: read.textOrNull,
  createdAt: read.textOrEmpty,
  updatedAt: read.textOrEmpty,
  resolvedAt: read.textOrNull,
  resolvedByUserId: read.textOrNull,
};
