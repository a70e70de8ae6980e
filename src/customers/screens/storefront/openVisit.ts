import { loadPublicOrderingStorefront } from "../../api/publicOrderingClient.ts";
import {
  loadPublicOrderingCustomerPortalState,
  type PublicOrderingPortalState,
} from "../../data/publicOrderingPortalState.ts";
import { openingDraft, takeOrderOutOfCart } from "../../rules/storefront/checkoutDraft.ts";
import { findArrivedOrder } from "./sendOrder.ts";

export type Visit = Awaited<ReturnType<typeof openVisit>>;

const NEW_VISITOR: PublicOrderingPortalState = { customer: null, session: null, draft: null };

/**
 * The link's storefront, with whatever this tab remembers of the customer and the cart. A cart that was sent before
 * the page was reloaded is not offered again if the order arrived.
 */
export async function openVisit(token: string) {
  if (!token) throw new Error("Enlace de pedido invalido.");
  const stored = loadPublicOrderingCustomerPortalState(token) ?? NEW_VISITOR;
  const [storefront, sentOrder] = await Promise.all([
    loadPublicOrderingStorefront(token),
    findSentOrder(token, stored).catch(() => null),
  ]);
  const draft = openingDraft(storefront, stored);
  return {
    token,
    storefront,
    customer: stored.customer,
    access: stored.session,
    earlierOrderIds: (!sentOrder && stored.earlierOrderIds) || null,
    ...(sentOrder ? takeOrderOutOfCart(sentOrder, draft) : { draft, arrival: null }),
  };
}

async function findSentOrder(token: string, { session, earlierOrderIds }: PublicOrderingPortalState) {
  return (session && earlierOrderIds && (await findArrivedOrder(token, session, earlierOrderIds))) || null;
}
