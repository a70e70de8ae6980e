import { expect, test } from "vitest";
import { ROLES, type UserRole } from "#src/store/rules/roles.ts";
import {
  assertSensitiveActionAuthorized,
  canAuthorizeSensitiveAction,
  canEnterDineInOrders,
  canEnterOrders,
  getTableActionAuthorization,
  type SensitiveAction,
  type TableAction,
} from "./sensitiveActions.ts";

const MANAGERS = ["owner", "admin", "manager"];

test.each<[string, number | undefined, string[]]>([
  ["order.discount.apply", 10_000, [...MANAGERS, "cashier", "server"]],
  ["order.discount.apply", Number.NaN, [...MANAGERS, "cashier", "server"]],
  ["order.discount.apply", 10_000.5, MANAGERS],
  ["order.line.discount.apply", 10_001, MANAGERS],
  ["cash.movement.create", 50_000, [...MANAGERS, "cashier"]],
  ["cash.movement.create", 50_001, MANAGERS],
  ["order.payment.register", 9_000_000, [...MANAGERS, "cashier", "server"]],
  ["order.merge", undefined, [...MANAGERS, "server"]],
  ["order.line.cancel", undefined, MANAGERS],
  ["staff.clock.manage", undefined, ROLES.filter((role) => role !== "reportViewer")],
  ["Order.Merge", undefined, []],
  ["constructor", undefined, []],
])("%s of %s cents is open to %j", (action, amount, roles) => {
  const request = { action: action as SensitiveAction, amount };
  expect(ROLES.filter((role) => canAuthorizeSensitiveAction(role, request))).toEqual(roles);
});

test.each<[SensitiveAction, string]>([
  ["cash.shift.open", "Propietario, Administrador, Gerente o Cajero"],
  ["user.create", "Propietario o Administrador"],
  ["account.delete", "Propietario"],
])("refusing %s names who could authorize it", (action, names) => {
  expect(() => assertSensitiveActionAuthorized("owner", { action })).not.toThrow();
  expect(() => assertSensitiveActionAuthorized("server", { action })).toThrow(
    new Error(`Esta acción requiere autorización de ${names}.`),
  );
});

test("a cashier takes orders, but not at tables", () => {
  expect(ROLES.filter(canEnterOrders)).toEqual([...MANAGERS, "cashier", "server"]);
  expect(ROLES.filter(canEnterDineInOrders)).toEqual([...MANAGERS, "server"]);
});

test.each<[UserRole, TableAction, (string | null)[], string]>([
  ["cashier", "order.table.move", ["ana"], "forbidden"],
  ["manager", "order.waiter.transfer", ["luis"], "allowed"],
  ["server", "order.table.move", ["ana", "ana"], "allowed"],
  ["server", "order.merge", [], "allowed"],
  ["server", "order.merge", ["ana", "luis"], "requires_manager_pin"],
  ["server", "order.table.move", [null], "requires_manager_pin"],
  ["server", "order.waiter.transfer", ["ana"], "requires_manager_pin"],
])("Ana as %s doing %s on orders of %j: %s", (role, action, openers, answer) => {
  const orders = openers.map((openedByUserId) => ({ openedByUserId }));
  expect(getTableActionAuthorization(action, role, "ana", orders)).toBe(answer);
});
