import { BackendApiError } from "#src/store/api/errors.ts";
import {
  createPublicOrderingCustomerOrder,
  loadPublicOrderingCustomerOrders,
} from "../../api/publicOrderingClient.ts";
import type { PublicOrderingCustomerOrderInput } from "../../rules/storefront/publicOrderingCheckout.ts";
import type {
  PublicOrderingCustomerAccess,
  PublicOrderingCustomerOrder,
} from "../../rules/storefront/storefront.ts";

const UNKNOWN_OUTCOME =
  "No sabemos si tu pedido llegó. Cuando tengas conexión, presiona otra vez Enviar pedido: no se duplicará.";

interface Sending {
  token: string;
  access: PublicOrderingCustomerAccess;
  input: PublicOrderingCustomerOrderInput;
  /** The ids of the orders that the customer had before an attempt that got no answer. */
  earlierOrderIds: readonly string[] | null;
  /** Keeps those ids for the next attempt, which may follow a reload of the page; null forgets them. */
  remember(earlierOrderIds: string[] | null): void;
}

/**
 * The server takes a repeated request for a second order, and the restaurant would cook both. So the customer's own
 * history tells whether an attempt without an answer arrived, before anything is sent again.
 */
export async function sendOrderOnce(sending: Sending): Promise<PublicOrderingCustomerOrder> {
  const order = await findOrSend(sending);
  sending.remember(null);
  return order;
}

async function findOrSend(sending: Sending): Promise<PublicOrderingCustomerOrder> {
  const { token, access, input, earlierOrderIds, remember } = sending;
  const listed = await loadPublicOrderingCustomerOrders(token, access);
  const arrived = earlierOrderIds && findNewOrder(listed, earlierOrderIds);
  if (arrived) return arrived;

  const listedIds = listed.map(({ id }) => id);
  remember(listedIds);
  let failure: unknown;
  try {
    const order = await createPublicOrderingCustomerOrder(token, input, access);
    if (order.id) return order;
  } catch (error) {
    if (error instanceof BackendApiError && error.status < 500) {
      remember(null);
      throw error;
    }
    failure = error;
  }
  const unknown = new Error(UNKNOWN_OUTCOME);
  const found = await findArrivedOrder(token, access, listedIds).catch(() => Promise.reject(unknown));
  if (!found) throw failure ?? unknown;
  return found;
}

export async function findArrivedOrder(
  token: string,
  access: PublicOrderingCustomerAccess,
  earlierOrderIds: readonly string[],
): Promise<PublicOrderingCustomerOrder | undefined> {
  return findNewOrder(await loadPublicOrderingCustomerOrders(token, access), earlierOrderIds);
}

function findNewOrder(listed: readonly PublicOrderingCustomerOrder[], earlierIds: readonly string[]) {
  return listed.find(({ id }) => !earlierIds.includes(id));
}
