/*
 * Checks where an employee lands after the PIN when the branch has a shift left open from an
 * earlier day. Each test starts with such a shift, seeded on 9 March, and calls the route resolver
 * through `land`. The server test builds two synced devices of its own and switches the page to
 * one of them.
 */
import { beforeEach, expect, test } from "vitest";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { PULL_CALL, pairDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { BY_CASHIER, createCashRestaurant, march, seedShift } from "#dev/testing/testCash.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { closeCashShift } from "#src/checkout/data/cash/cashShifts.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getDefaultTabRouteForRole } from "../../rules/roleAccess.ts";
import { resolvePostLoginRoute } from "./postLoginRoute.ts";

const USUAL_ROUTE = getDefaultTabRouteForRole("cashier");

let db: TestDatabase;
beforeEach(async () => {
  db = await createCashRestaurant();
  installTestPage(db);
  await seedShift(db, "stale", march("09 09:00"));
});

const land = (branchId: string | null = "branch_centro", userId = "user_cashier") =>
  resolvePostLoginRoute("cashier", branchId, userId);

test("a stale shift sends only its own branch's staff to the gate", async () => {
  expect([await land(), await land("branch_norte"), await land(null)]).toEqual([
    "/cash-gate",
    USUAL_ROUTE,
    USUAL_ROUTE,
  ]);
});

test("with automatic closing the gate is left for a close that fails", async () => {
  // The unknown user goes first because a successful close would leave no stale shift to fail on.
  // His close throws and leads to the gate, then the cashier's succeeds.
  await db.runAsync("UPDATE organizations SET cash_auto_close_enabled = 1");
  expect(await land("branch_centro", "user_unknown")).toBe("/cash-gate");
  expect(await land()).toBe(USUAL_ROUTE);
  expect(await db.getAllAsync("SELECT status FROM cash_shifts")).toEqual([{ status: "closed" }]);
});

test.each([
  [
    "asks the server first, even while the workspace is being stored",
    true,
    { counted_cash: 70000, auto_closed: 0 },
  ],
  ["waits only briefly for a silent server", false, { counted_cash: null, auto_closed: 1 }],
])("an automatic close %s", async (_name, answers, shift) => {
  const server = await startDemoServer();
  server.edit(DEMO.organizationId, (organization) => {
    organization.profile.cashAutoCloseEnabled = true;
  });
  const till = await pairDevice(server, "device_till");
  const office = await pairDevice(server, "device_office");
  await seedShift(till.db, "night", march("09 09:00"), {
    organization_id: DEMO.organizationId,
    cash_register_id: DEMO.cashRegisterId,
    sync_status: "pending",
  });
  // Both devices now hold the shift as open. The till then closes it with 700 counted, stored as
  // 70000, and only the till syncs, so the office still believes it open.
  await settle(till, office);
  await closeCashShift(till.db, { shiftId: "night", countedCash: "700", ...BY_CASHIER });
  await till.sync();

  installTestPage(office.db);
  setCurrentBackendSession(office.session);
  // Held before `land` starts, so that the office's sign-in stores its workspace while the pull is
  // under way. That drops the pull, and a second one has to fetch the till's count. If the reply
  // stays held, the three-second wait wins and the office closes the shift itself, with no count.
  const pull = server.faults.holdReply(PULL_CALL);
  const landing = land();
  await pull.reached;
  await office.signIn();
  if (answers) pull.release();

  expect(await landing).toBe(USUAL_ROUTE);
  expect(await office.db.getAllAsync("SELECT * FROM cash_shifts")).toMatchObject([shift]);
});

test("a failed lookup keeps nobody out", async () => {
  await land();
  // The lookup's error becomes null, which is not "still_open", so the usual route is given
  // although the shift is still stale.
  db.failStatement(/cash_shifts/);
  expect(await land()).toBe(USUAL_ROUTE);
});
