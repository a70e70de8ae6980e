/*
 * Drives the shared `router` and reads the result back from `navigation`, besides checking
 * `matchRoute` on its own. History lives at module level, so it is reset to a single tab before
 * each test. Back guards sit in a separate map that a reset doesn't touch, so whoever adds one
 * must also remove it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { topEntry } from "./navigationState.ts";
import { addBackGuard, type BackGuard, goBackOr, navigation, router } from "./router.ts";
import { matchRoute } from "./routes.ts";

const paths = () => navigation.get().stack.map(({ path }) => path);
const top = () => topEntry(navigation.get());

beforeEach(() => router.reset("/(tabs)/tables"));

// A trailing slash and the hash are dropped, and the path's token wins over one in the query.
// "%E0" can't be decoded, so it stays as written. Matching is case-sensitive and resolves no "..",
// and an unknown address loses its params too.
test.each([
  ["/admin-cash/?tab=corte#x", "/admin-cash", { tab: "corte" }],
  ["/pedidos", "/(tabs)/pedidos", {}],
  ["/public-ordering/a%20b?token=other", "/public-ordering/[token]", { token: "a b" }],
  ["/public-ordering/%E0", "/public-ordering/[token]", { token: "%E0" }],
  ["/public-ordering/../admin-cash", "/", {}],
  ["/ADMIN-CASH?returnTo=/order", "/", {}],
])("%s is the route %s", (address, path, params) => {
  expect(matchRoute(address)).toEqual({ path, params });
});

test("each entry keeps its own params, a double tap pushes once, and replace starts a fresh instance", () => {
  const order = { pathname: "/order", params: { orderId: "a" } };
  router.push(order);
  router.push(order);
  router.push("/charge?orderId=b");
  router.back();
  expect(paths()).toEqual(["/(tabs)/tables", "/order"]);
  expect(top().params).toEqual({ orderId: "a" });

  const replaced = top();
  router.replace(order);
  expect(paths()).toHaveLength(2);
  // The route is equal but the key differs, which is what makes it a fresh instance.
  expect(top().key).not.toBe(replaced.key);
});

test("going to a tab closes the screens above and returns to the tab's own instance", () => {
  const tables = top();
  router.push("/pedidos?takeoutIntent=1");
  router.push("/order");
  router.push("/charge");
  router.replace("/(tabs)/tables");
  expect(navigation.get().stack).toEqual([tables]);

  router.push("/pedidos?takeoutIntent=2");
  expect(navigation.get().tabs).toEqual([tables, top()]);
  expect(top().params).toEqual({ takeoutIntent: "2" });
});

test("nothing stays mounted beneath the PIN screen or the gate that follows it", () => {
  router.push("/order");
  router.replace("/");
  router.back();
  expect(navigation.get()).toMatchObject({ stack: [{ path: "/" }], tabs: [] });

  router.replace("/cash-gate");
  router.back();
  expect(paths()).toEqual(["/cash-gate"]);
});

test("dismissTo and goBackOr fall back to replacing a screen that was opened first", () => {
  router.push("/admin-menu");
  const menu = top();
  router.push("/admin-recipes");
  router.dismissTo("/admin-menu");
  // `toBe` checks identity: the entry opened earlier is uncovered, not rebuilt.
  expect(top()).toBe(menu);

  // A reset leaves one entry, so there is no menu to go down to and, later, nothing to go back to.
  router.reset("/admin-recipes");
  router.dismissTo("/admin-menu");
  expect(paths()).toEqual(["/admin-menu"]);
  goBackOr(router, "/(tabs)/more");
  expect(paths()).toEqual(["/(tabs)/more"]);
});

test("a held back action is replayed once, a lock passes, and a late answer closes nothing else", () => {
  // The mock never calls `leave`, so each back stays held until the test calls it.
  const guard = vi.fn<BackGuard>();
  function openOrderAndGoBack(): () => void {
    router.push("/order");
    onTestFinished(addBackGuard(top().key, guard));
    router.back();
    expect(top().path).toBe("/order");
    return guard.mock.lastCall?.[0] ?? expect.unreachable();
  }

  router.push("/manager");
  const leave = openOrderAndGoBack();
  leave();
  // The first call closed the order, so the top key is now the manager's and this one does
  // nothing.
  leave();
  expect(top().path).toBe("/manager");

  const leaveLate = openOrderAndGoBack();
  // Replacing isn't a back action, so the guard isn't asked. Without the key check, the late
  // answer would close "/device-claim".
  router.replace("/");
  router.push("/device-claim");
  leaveLate();
  expect(paths()).toEqual(["/", "/device-claim"]);
});
