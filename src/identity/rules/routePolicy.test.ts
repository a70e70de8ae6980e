import { expect, test } from "vitest";
import { requiresLocalSession } from "#src/store/rules/screenPaths.ts";
import { isProtectedAdminRoute, resolveAllowedAdminReturnRoute } from "./routePolicy.ts";

test("only the start screen, the set-up screens and a customer's link need no session", () => {
  const open = [undefined, "", "//", "/welcome/", "/welcome?x=1", "/onboarding#top", "/public-ordering/abc"];
  const closed = ["/home", "/public-ordering/", "/public-ordering/../admin-cash", "/public-ordering/./x"];
  expect(open.filter(requiresLocalSession)).toEqual([]);
  expect(closed.filter(requiresLocalSession)).toEqual(closed);
});

test("an admin route is recognised exactly, with or without a query", () => {
  const paths = ["/admin-cash?from=push", "admin-cash", "/admin-cash/", "/admin-cash#x", "/order", undefined];
  expect(paths.filter(isProtectedAdminRoute)).toEqual(["/admin-cash?from=push"]);
});

test.each([
  ["/admin-cash?x=1", "cashier", "/admin-cash?x=1"],
  ["/admin-recipes", "owner", "/admin-recipes"],
  ["/admin-recipes", "manager", null],
  ["/admin-cash", "constructor", null],
  ["https://example.com/admin-cash", "owner", null],
])("returning to %s as %s gives %s", (path, role, expected) => {
  expect(resolveAllowedAdminReturnRoute(path, role)).toBe(expected);
});
