/*
 * Pulls the seeded demo's workspace over the API into an empty device database, then replays the
 * server's records on top of it to check that the two sources agree.
 */
import { expect, it } from "vitest";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { replaceWorkspace } from "#src/store/workspace/storeWorkspace.ts";
import { restoreOperationalRecordsFromBackendMaterializedRecords } from "#src/sync/data/restore/restoreRecords.ts";
import { call, startTestServer } from "../server/testClient.ts";
import { createTestDatabase } from "../testing/testDatabase.ts";
import { DEMO } from "./demoRestaurant.ts";
import { seedDemoRestaurant } from "./seedDemo.ts";

it("fits a device's database, and replaying its records changes nothing in the workspace", async () => {
  const server = await startTestServer();
  seedDemoRestaurant(server);
  const { accessToken } = server.issueSession({ organizationId: DEMO.organizationId });
  const pulled = await call<Workspace>(server, "GET /v1/device/workspace", { token: accessToken });

  const db = await createTestDatabase();
  await replaceWorkspace(db, pulled.body);
  // Read back before the replay, to be the baseline for the comparison below. Comparing with the
  // pulled body instead would also measure how storing reshapes it.
  const stored = await loadLocalWorkspace(db);
  const records = server.records(DEMO.organizationId);
  const { minSkippedChangedAt } = await restoreOperationalRecordsFromBackendMaterializedRecords(db, records);

  expect(minSkippedChangedAt).toBeNull();
  expect(await loadLocalWorkspace(db)).toEqual(stored);
  // SQLite returns one row for each broken reference, so an empty list means that every foreign
  // key finds its parent.
  expect(await db.getAllAsync("PRAGMA foreign_key_check")).toEqual([]);
});
