import { expect, test } from "vitest";
import { chooseCashBranchId, findRegisterToClose } from "./cashAdminView.ts";
import type { CashAdminRegister } from "./cashRecords.ts";

test.each([
  ["the chosen branch", ["sur", "norte"], "sur"],
  ["the employee's branch before the first", ["", "norte"], "norte"],
  ["the first when neither exists", ["gone", null], "centro"],
])("the screen shows %s", (_name, wanted, expected) => {
  expect(chooseCashBranchId([{ id: "centro" }, { id: "norte" }, { id: "sur" }], wanted)).toBe(expected);
});

test("the register to close is one left open on an earlier day, else any open one", () => {
  const now = "2026-03-10T18:00:00.000Z";
  const register = (openedAt?: string) =>
    ({ openShift: openedAt ? { openedAt } : null }) as CashAdminRegister;
  const [closed, today, stale] = [register(), register(now), register("2026-03-09T18:00:00.000Z")] as const;

  expect(findRegisterToClose([closed, today, stale], now)).toBe(stale);
  expect(findRegisterToClose([closed, today], now)).toBe(today);
  expect(findRegisterToClose([closed], now)).toBeUndefined();
});
