import * as read from "#src/lib/readers.ts";
import type { PublicOrderingCheckoutDraft } from "../rules/storefront/checkoutDraft.ts";
import type { PublicOrderingCustomer, PublicOrderingCustomerAccess } from "../rules/storefront/storefront.ts";

/** What a reload of the ordering page keeps. It ends with the browser's tab. */
export interface PublicOrderingPortalState {
  customer: PublicOrderingCustomer | null;
  session: PublicOrderingCustomerAccess | null;
  draft: PublicOrderingCheckoutDraft | null;
  /** While an order that was sent has no answer: the ids of those that the customer already had. */
  earlierOrderIds?: string[] | null;
}

type PortalStorage = Pick<Storage, "getItem" | "setItem" | "removeItem">;

const pageMemory = new Map<string, string>();

const memoryStorage: PortalStorage = {
  getItem: (key) => pageMemory.get(key) ?? null,
  setItem: (key, value) => void pageMemory.set(key, value),
  removeItem: (key) => void pageMemory.delete(key),
};

/** A damaged state is removed, so that the page starts as for a new visitor. */
export function loadPublicOrderingCustomerPortalState(
  token: string,
  storage = availableStorage(),
): PublicOrderingPortalState | null {
  const text = storage.getItem(keyOf(token));
  if (!text) return null;
  const stored = read.parseJson(text);
  if (!read.isRecord(stored)) {
    clearPublicOrderingCustomerPortalState(token, storage);
    return null;
  }
  const { customer, session, draft, earlierOrderIds } = stored as Partial<PublicOrderingPortalState>;
  return {
    customer: customer ?? null,
    session: session?.accessToken ? session : null,
    draft: draft ?? null,
    earlierOrderIds,
  };
}

export function savePublicOrderingCustomerPortalState(
  token: string,
  state: PublicOrderingPortalState,
  storage = availableStorage(),
): void {
  storage.setItem(keyOf(token), JSON.stringify(state));
}

export function clearPublicOrderingCustomerPortalState(token: string, storage = availableStorage()): void {
  storage.removeItem(keyOf(token));
}

function keyOf(token: string): string {
  return `dazirero:public-ordering:${token}`;
}

function availableStorage(): PortalStorage {
  try {
    return globalThis.sessionStorage ?? memoryStorage;
  } catch {
    // A browser that blocks site data throws at the mere mention of its storage.
    return memoryStorage;
  }
}
