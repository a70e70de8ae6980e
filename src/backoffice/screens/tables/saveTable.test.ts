/*
 * Saves tables through a demo server and checks what reaches it: what a half-finished creation
 * leaves behind, and how many calls a save costs. The server's injected faults and its request log
 * serve as the evidence.
 */
import { expect, test } from "vitest";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { openDemoBackOffice } from "#dev/testing/testAdminApi.ts";
import type { AdminTableForm } from "../../rules/adminTableRules.ts";
import { saveEditedTable, saveNewTable } from "./saveTable.ts";

const FORM: AdminTableForm = {
  branchId: DEMO.branchId,
  roomId: demoId("room", "Terraza"),
  number: " T5 ",
  seats: "6",
  status: "reserved",
  shape: "round",
};

// The status pattern ends at the table's id, so the layout call before it still succeeds.
test.each([
  ["layout", /^PATCH .*\/layout$/],
  ["status", /^PATCH .*\/mesas\/[^/]+$/],
])("saving again after the %s call failed finishes the same table", async (_, call) => {
  const { server, organization, api } = await openDemoBackOffice();
  const before = organization.tables.length;
  // Both saves must share this object: the first writes `tableId` into it, which turns the second
  // from a POST into PATCH calls.
  const creation = { tableCount: 4 };

  server.faults.fail(call);
  await expect(saveNewTable(FORM, creation, api)).rejects.toThrow("Falla simulada");
  await saveNewTable({ ...FORM, number: "T6" }, creation, api);

  expect(organization.tables.slice(before)).toMatchObject([
    { number: "T6", seats: 6, status: "reserved", shape: "round", layoutX: 6, layoutY: 28 },
  ]);
});

test("only what differs costs a further call, and a new shape keeps the table's place", async () => {
  const { server, api } = await openDemoBackOffice();
  // Emptying the log makes each reading cover only the calls since the last one.
  const methodsSinceLast = () => server.requests.splice(0).map((request) => request.split(" ")[0]);

  const table = await saveNewTable({ ...FORM, status: "free" }, { tableCount: 23 }, api);
  expect(methodsSinceLast()).toEqual(["POST", "PATCH"]);
  await saveEditedTable(FORM, table, api);
  expect(methodsSinceLast()).toEqual(["PATCH"]);
  const { layout } = await saveEditedTable({ ...FORM, shape: "rect" }, table, api);
  // The place given at creation stays; only the shape differs.
  expect(layout).toEqual({ x: 78, y: 92, width: 140, height: 90, shape: "rect" });
});
