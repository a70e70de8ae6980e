/*
 * Checks which branch the manager panel reports on, and who may open it, by running the real
 * loader against a seeded test database.
 */
import { expect, test } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import {
  createTestRestaurant,
  signInAs,
  TEST_SCOPE,
  testBranch,
  testUser,
} from "#dev/testing/testRestaurant.ts";
import { nowIso } from "#src/lib/dates.ts";
import { loadManagerPanel } from "./managerPanel.ts";

test("a manager on another branch's device gets his own branch's name and figures from the first load", async () => {
  const db = await createTestRestaurant({
    branches: [testBranch(TEST_SCOPE.branchId), testBranch("Roma")],
    users: [testUser("manager", { branchIds: ["Roma"] })],
  });
  installTestPage(db);
  await seedRows(db, "orders", { id: "order" });
  // Dated now so that both payments fall within today's report. The amounts differ, so the total
  // tells which branch was read: 40 for Roma, 900 for the other payment.
  const payment = { order_id: "order", method: "cash", status: "approved", created_at: nowIso() };
  await seedRows(
    db,
    "payments",
    { ...payment, id: "1", amount: 900 },
    { ...payment, id: "2", amount: 40, branch_id: "Roma" },
  );
  signInAs("manager");

  const own = { scope: { activeBranchName: "Roma" }, report: { grossSales: 40 } };
  expect(await loadManagerPanel(null)).toMatchObject(own);
  // Asking for the device's branch by id changes nothing, because this manager is assigned to Roma
  // alone.
  expect(await loadManagerPanel(TEST_SCOPE.branchId)).toMatchObject(own);
});

test("a cashier is refused before anything is read", async () => {
  signInAs("cashier");
  expect(await loadManagerPanel(null)).toEqual({ status: "denied" });
});
