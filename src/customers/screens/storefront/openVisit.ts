import { loadPublicOrderingStorefront } from "../../api/publicOrderingClient.ts";
import { loadPublicOrderingCustomerPortalState } from "../../data/publicOrderingPortalState.ts";
import { openingDraft } from "../../rules/storefront/checkoutDraft.ts";

export type Visit = Awaited<ReturnType<typeof openVisit>>;

const NEW_VISITOR = { customer: null, session: null, draft: null };

/** The link's storefront, with whatever this tab remembers of the customer and the cart. */
export async function openVisit(token: string) {
  if (!token) throw new Error("Enlace de pedido invalido.");
  const stored = loadPublicOrderingCustomerPortalState(token) ?? NEW_VISITOR;
  const storefront = await loadPublicOrderingStorefront(token);
  return {
    token,
    storefront,
    customer: stored.customer,
    access: stored.session,
    draft: openingDraft(storefront, stored),
  };
}
