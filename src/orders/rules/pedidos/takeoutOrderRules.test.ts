/*
 * Checks the takeout rules one status at a time, then the reading of the route parameter that
 * opens the sheet.
 */
import { expect, test } from "vitest";
import type { OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import {
  canChargeTakeoutOrder,
  canModifyTakeoutOrder,
  createTakeoutSheetRouteParams,
  getTakeoutOrderListAction,
  normalizeTakeoutSheetIntent,
} from "./takeoutOrderRules.ts";

test.each<[OrderStatus, string, boolean]>([
  ["open", "edit", true],
  ["sent", "mark_served", true],
  ["ready_for_payment", "charge", true],
  ["paid", "view", false],
  ["cancelled", "view", false],
])("a takeout order that is %s offers %s", (status, action, isChangeable) => {
  expect(getTakeoutOrderListAction(status)).toBe(action);
  // Both answers are compared in one array, so a status that allowed changing but not charging
  // would fail.
  expect([canModifyTakeoutOrder(status), canChargeTakeoutOrder(status)]).toEqual([
    isChangeable,
    isChangeable,
  ]);
});

test("only a first value that is not blank asks for the sheet", () => {
  const { takeoutIntent } = createTakeoutSheetRouteParams(42);
  // Blankness is tested on the trimmed text but the value comes back untrimmed, hence " 17 " with
  // its spaces. In ["", "18"] the blank first entry decides, and "18" is not tried.
  const values = [takeoutIntent, [" 17 ", "18"], undefined, "  ", ["", "18"]];
  expect(values.map(normalizeTakeoutSheetIntent)).toEqual(["42", " 17 ", null, null, null]);
});
