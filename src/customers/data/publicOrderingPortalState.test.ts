/*
 * Checks how the ordering page's saved state is read back, first from a fake storage with fixed
 * text and then from the fallback in memory.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import {
  clearPublicOrderingCustomerPortalState,
  loadPublicOrderingCustomerPortalState,
  savePublicOrderingCustomerPortalState,
} from "./publicOrderingPortalState.ts";

/**
 * It answers whatever key it is asked for with the same text; the mocks only record their calls.
 */
const storageHolding = (text: string) => ({ getItem: () => text, setItem: vi.fn(), removeItem: vi.fn() });

it("drops an access without a token, and removes a damaged state", () => {
  const tokenless = storageHolding('{"customer":{"name":"Ana"},"session":{"accessToken":""}}');
  // The result also has an undefined earlierOrderIds, which toEqual treats as absent.
  expect(loadPublicOrderingCustomerPortalState("t", tokenless)).toEqual({
    customer: { name: "Ana" },
    session: null,
    draft: null,
  });

  const damaged = storageHolding('{"customer"');
  expect(loadPublicOrderingCustomerPortalState("a/b", damaged)).toBeNull();
  expect(damaged.removeItem).toHaveBeenCalledWith("dazirero:public-ordering:a/b");
});

it("keeps each link's state in memory where there is no session storage", () => {
  vi.stubGlobal("sessionStorage", undefined);
  // Registered before the assertions, so the real storage returns even when one of them fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  const state = { customer: null, session: null, draft: null };
  savePublicOrderingCustomerPortalState("t", state);
  expect(["t", "other"].map((token) => loadPublicOrderingCustomerPortalState(token))).toEqual([state, null]);
  // The memory belongs to the module and outlives the test, so this also empties it.
  clearPublicOrderingCustomerPortalState("t");
  expect(loadPublicOrderingCustomerPortalState("t")).toBeNull();
});
