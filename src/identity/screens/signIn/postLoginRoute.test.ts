import { beforeEach, expect, test } from "vitest";
import { createCashRestaurant, march, seedShift } from "#dev/testing/testCash.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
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
  await db.runAsync("UPDATE organizations SET cash_auto_close_enabled = 1");
  expect(await land("branch_centro", "user_unknown")).toBe("/cash-gate");
  expect(await land()).toBe(USUAL_ROUTE);
  expect(await db.getAllAsync("SELECT status FROM cash_shifts")).toEqual([{ status: "closed" }]);
});

test("a failed lookup keeps nobody out", async () => {
  await land();
  db.failStatement(/cash_shifts/);
  expect(await land()).toBe(USUAL_ROUTE);
});
