import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { toPayload } from "../../rules/payloadFields.ts";
import { createLocalSyncEvent } from "../../rules/syncEvents.ts";
import type { SyncEvent, SyncPayload } from "../../rules/wire.ts";
import { SNAPSHOT_LISTS } from "./snapshotLists.ts";

/** A picture of the whole workspace; null on a device that holds no restaurant. */
export async function buildWorkspaceSnapshotEvent(db: SqlHandle): Promise<SyncEvent | null> {
  const organization = await db.getFirstAsync<{ id: string; created_at: string }>(
    "SELECT id, name, country, currency, timezone, created_at FROM organizations ORDER BY created_at LIMIT 1",
  );
  if (!organization) return null;

  const payload: SyncPayload = { organization: toPayload(organization) };
  for (const [member, query] of Object.entries(SNAPSHOT_LISTS)) {
    payload[member] = (await db.getAllAsync<SyncPayload>(query)).map(toPayload);
  }
  return createLocalSyncEvent({
    organizationId: organization.id,
    branchId: null,
    aggregateType: "workspace_snapshot",
    aggregateId: organization.id,
    eventType: "workspace.snapshot",
    eventVersion: 1,
    payload,
    // A time that never moves, so that an unchanged workspace keeps its key and is not sent again.
    occurredAt: organization.created_at,
  });
}
