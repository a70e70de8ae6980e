/*
 * Checks what the capture screen allows and shows for an order: who may add products, when the
 * bill can be charged, the status on the action bar and the title of the account. The permission
 * table builds small order details from each row, so the line statuses, the order status and the
 * role can be varied one by one. The menu search of the same screen is tested here too.
 */
import { expect, test } from "vitest";
import { filterMenuItems } from "../menu/menuFilter.ts";
import type { OrderDetails } from "../orderRecords.ts";
import { accountTitle, getOrderActionBarStatus, resolveCapturePermissions } from "./orderCapture.ts";

const TABLE = { tableId: "table_1" };
const TAKEOUT = { serviceType: "takeout" };

// Each row holds the route, the order's service type and status, its lines, the role, and then the
// expected block and canCharge. The delivery row has an empty route, so there only the order
// itself tells that it is to go.
test.each([
  [TABLE, "table", "sent", ["served", "ready"], "server", null, false],
  [TABLE, "table", "sent", ["served", "cancelled"], "server", null, true],
  [TABLE, "table", "sent", ["served"], "cashier", "charge_only", true],
  [TABLE, "table", "sent", ["cancelled"], "server", null, false],
  [TABLE, "table", "ready_for_payment", ["cancelled"], "server", null, true],
  [TAKEOUT, "takeout", "open", ["draft"], "cashier", null, true],
  [TAKEOUT, "takeout", "sent", ["sent"], "cashier", null, true],
  [TAKEOUT, "takeout", "paid", ["served"], "manager", "order_closed", false],
  [{}, "delivery", "cancelled", ["cancelled"], "cashier", "order_cancelled", false],
  [TAKEOUT, "takeout", "cancelled", [], "cashier", null, false],
] as const)("%o on a %s order that is %s with lines %o, as %s", (...row) => {
  const [params, service_type, status, lines, role, block, canCharge] = row;
  // The two cancelled orders differ by this: the one with a sending time is blocked as cancelled,
  // while the one never sent still accepts products.
  const sent_at = lines.length > 0 ? "2026-03-10T18:00:00.000Z" : null;
  const details = {
    order: { service_type, status, sent_at },
    payments: [{ status: status === "ready_for_payment" ? "approved" : "cancelled" }],
    lines: lines.map((line) => ({ status: line })),
  };
  expect(resolveCapturePermissions(params, details as OrderDetails, role)).toEqual({ block, canCharge });
});

// The empty list has its own row because every() is true for it, and it must not read as served.
test.each([
  [[], "En cocina"],
  [["served", "in_preparation"], "En cocina"],
  [["served", "ready"], "Lista"],
  [["served", "served"], "Servida"],
] as const)("the bar shows lines %o as %s", (statuses, label) => {
  expect(getOrderActionBarStatus(statuses).label).toBe(label);
});

test("a bill that was charged elsewhere no longer reads as open", () => {
  expect(accountTitle({ status: "ready_for_payment" })).toBe("Cuenta abierta");
  expect(accountTitle({ status: "paid" })).toBe("Cuenta pagada");
});

test("the search ignores case, accents and spaces, within the chosen category", () => {
  const [tacos, combo, water] = [
    { name: "Tacos al pastor", categoryId: "tacos" },
    { name: "Combo de tacos", categoryId: "combos" },
    { name: "Agua  de limón", categoryId: "combos" },
  ];
  expect(filterMenuItems([tacos, combo, water], "all", "  TACO ")).toEqual([tacos, combo]);
  expect(filterMenuItems([tacos, combo, water], "combos", "taco")).toEqual([combo]);
  expect(filterMenuItems([tacos, combo, water], "all", "agua de limon")).toEqual([water]);
});
