/*
 * Checks the choices behind the cash screen: the branch it shows, the register to close first and
 * the calendar date a day close should use. Cases hand over objects holding little more than the
 * fields the rule reads, and pass the current instant in, so no result hangs on the real clock.
 * Shift lists are written newest first, the order findDayJustWorked needs.
 */
import { expect, test } from "vitest";
import { march } from "#dev/testing/testCash.ts";
import { chooseCashBranchId, findDayJustWorked, findRegisterToClose, sharesNight } from "./cashAdminView.ts";
import type { CashAdminRegister } from "./cashRecords.ts";

test.each([
  ["the chosen branch", ["sur", "norte"], "sur"],
  ["the employee's branch before the first", ["", "norte"], "norte"],
  ["the first when neither exists", ["gone", null], "centro"],
])("the screen shows %s", (_name, wanted, expected) => {
  expect(chooseCashBranchId([{ id: "centro" }, { id: "norte" }, { id: "sur" }], wanted)).toBe(expected);
});

test("the register to close is one left open on an earlier day, else the device's own, else any open one", () => {
  const now = "2026-03-10T18:00:00.000Z";
  const yesterday = "2026-03-09T18:00:00.000Z";
  const register = (id: string, openedAt: string) => ({ openShift: { id, openedAt } }) as CashAdminRegister;
  // A register without an open shift leads each list, so the empty call also proves that it is
  // skipped and not returned as a fallback.
  const toClose = (...registers: CashAdminRegister[]) =>
    findRegisterToClose([{ openShift: null } as CashAdminRegister, ...registers], now, "own")?.openShift?.id;

  expect(toClose()).toBeUndefined();
  expect(toClose(register("other", now))).toBe("other");
  expect(toClose(register("other", now), register("own", now))).toBe("own");
  // Once one register is stale, only stale ones compete, so the device's own shift loses although
  // its id matches.
  expect(toClose(register("own", now), register("other", yesterday))).toBe("other");
});

// No shift here is closed, so the newest opening decides. A relief at 00:15 on the 11th still
// belongs to the business day of the 10th, whose earliest shift opened at 17:00 on the 10th, hence
// the 10th. Without that earlier shift, the 00:15 one is itself the earliest, hence the 11th.
test.each([
  ["after midnight", "11 00:30", ["10 09:00", "09 09:00"], "2026-03-10"],
  ["the next morning", "11 09:00", ["10 09:00"], "2026-03-10"],
  ["once today has a shift", "11 22:00", ["11 09:00", "10 09:00"], "2026-03-11"],
  ["with a relief shift after midnight", "11 02:00", ["11 00:15", "10 17:00"], "2026-03-10"],
  ["with only a shift opened after midnight", "11 03:00", ["11 00:15", "10 00:15"], "2026-03-11"],
  ["without shifts", "11 00:30", [], "2026-03-10"],
])("the day just worked, %s", (_name, now, openings, expected) => {
  const shifts = openings.map((opening) => ({ openedAt: march(opening), closedAt: null }));
  expect(findDayJustWorked(shifts, march(now))).toBe(expected);
});

test("the morning's corte leaves last night as the day to close, until today has a corte of its own", () => {
  const shift = (opened: string, closed?: string) => ({
    openedAt: march(opened),
    closedAt: closed ? march(closed) : null,
  });
  const lastNight = shift("09 19:00", "10 09:00");
  // Last night's shift was closed today, so its opening day beats the newer shift's. At 22:05 two
  // closings fall on today and the later one, 22:00, decides.
  expect(findDayJustWorked([shift("10 09:00"), lastNight], march("10 09:05"))).toBe("2026-03-09");
  expect(findDayJustWorked([shift("10 09:00", "10 22:00"), lastNight], march("10 22:05"))).toBe("2026-03-10");
  expect(findDayJustWorked([shift("11 09:00"), shift("10 09:00", "10 22:00")], march("11 13:00"))).toBe(
    "2026-03-11",
  );
});

test("a relief after midnight puts one night on two dates, and an early opening doesn't", () => {
  const sharing = (...openings: string[]) =>
    ["2026-03-09", "2026-03-10", "2026-03-11"].filter((date) =>
      sharesNight(
        date,
        openings.map((opening) => ({ openedAt: march(opening) })),
      ),
    );
  expect(sharing("11 00:05", "10 19:00", "09 19:00")).toEqual(["2026-03-10", "2026-03-11"]);
  // Openings 24 hours apart fall on three different nights, so no two dates share one.
  expect(sharing("11 03:30", "10 03:30", "09 03:30")).toEqual([]);
});
