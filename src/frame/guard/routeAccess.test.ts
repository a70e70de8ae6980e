/*
 * Checks where the guard sends each combination of address, workspace status and role. Addresses
 * go through matchRoute first, so the cases also cover how a trailing slash, a hash or a query is
 * resolved to a path.
 */
import { expect, test } from "vitest";
import { matchRoute } from "#src/ui/navigation/routes.ts";
import { resolveGuardRedirect } from "./routeAccess.ts";

// A null redirect means that the route may stay. Signed out, "/admin-cash/" leads to the root with
// returnTo "/admin-cash", without the slash, while "/order" leads to the plain root because it
// isn't a protected admin route.
test.each([
  ["/admin-cash", "loading", undefined, null],
  ["/", "empty", undefined, "/welcome"],
  ["/home", "empty", "owner", "/welcome"],
  ["/device-claim", "empty", undefined, null],
  ["/public-ordering/abc", "empty", undefined, null],
  ["/public-ordering/..", "empty", undefined, "/welcome"],
  ["/welcome", "error", undefined, null],
  ["/home", "error", undefined, "/"],
  ["/order", "ready", undefined, "/"],
  ["/admin-cash/", "ready", undefined, { pathname: "/", params: { returnTo: "/admin-cash" } }],
  ["/admin-inventory", "ready", "kitchen_manager", null],
  ["/admin-menu", "ready", "manager", "/(tabs)/home"],
  ["/admin-sync", "ready", "cashier", "/(tabs)/pedidos"],
  ["/admin-cash/", "ready", "server", "/(tabs)/tables"],
  ["/admin-cash#x", "ready", "server", "/(tabs)/tables"],
  ["/kds/", "ready", "server", "/(tabs)/tables"],
  ["/(tabs)/home", "ready", "kitchen", "/(tabs)/kds"],
  ["/report-detail?id=sales", "ready", "cashier", "/(tabs)/pedidos"],
  ["/report-detail?id=sales", "ready", "reportViewer", null],
  ["/tables", "ready", "intern", "/(tabs)/more"],
] as const)("%s with a workspace that is %s, as %s, leads to %j", (address, status, role, redirect) => {
  expect(resolveGuardRedirect(matchRoute(address).path, status, role)).toEqual(redirect);
});
