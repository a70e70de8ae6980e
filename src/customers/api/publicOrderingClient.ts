import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import * as read from "#src/lib/readers.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import {
  type HttpFunction,
  jsonRequest,
  platformFetch,
  readJsonBody,
  requireJsonBody,
  serverMessage,
} from "#src/store/api/http.ts";
import { authorizationOf } from "#src/store/rules/sessions.ts";
import type { PublicOrderingCustomerOrderInput } from "../rules/storefront/publicOrderingCheckout.ts";
import type {
  PublicOrderingCustomerAccess as Access,
  PublicOrderingCustomerOrder,
  PublicOrderingCustomerSession,
  PublicOrderingRegistration,
  PublicOrderingStorefront,
} from "../rules/storefront/storefront.ts";
import { listIn, textEntries } from "./lineReaders.ts";
import { readCustomerOrder, readCustomerSession, readStorefront } from "./storefrontReaders.ts";

const TIME_LIMIT_MS = 25_000;

export async function loadPublicOrderingStorefront(
  token: string,
  http = platformFetch,
): Promise<PublicOrderingStorefront> {
  return readStorefront(await callChannel(http, token, ""));
}

export async function registerPublicOrderingCustomer(
  token: string,
  registration: PublicOrderingRegistration,
  http = platformFetch,
): Promise<PublicOrderingCustomerSession> {
  return readCustomerSession(
    await callChannel(http, token, "/customers/register", jsonRequest("POST", registration)),
  );
}

/** Never retry it unasked: the server takes a repeated request for a second order. */
export async function createPublicOrderingCustomerOrder(
  token: string,
  input: PublicOrderingCustomerOrderInput,
  access: Access,
  http = platformFetch,
): Promise<PublicOrderingCustomerOrder> {
  return readCustomerOrder(
    await callChannel(http, token, "/orders", jsonRequest("POST", input, headersOf(access))),
  );
}

export async function loadPublicOrderingCustomerOrders(
  token: string,
  access: Access,
  http = platformFetch,
): Promise<PublicOrderingCustomerOrder[]> {
  const body = await callChannel(http, token, "/orders", { headers: headersOf(access) });
  return listIn(body, "orders", readCustomerOrder);
}

export async function loadPublicOrderingCustomerOrder(
  token: string,
  orderId: string,
  access: Access,
  http = platformFetch,
): Promise<PublicOrderingCustomerOrder> {
  const path = `/orders/${encodeURIComponent(orderId)}`;
  return readCustomerOrder(await callChannel(http, token, path, { headers: headersOf(access) }));
}

/** The customer must register again before the server takes his calls. */
export function isAccessRefused(error: unknown): boolean {
  return error instanceof BackendApiError && error.status === 401;
}

function headersOf(access: Access) {
  return { authorization: authorizationOf(access) };
}

/** On a phone's dead connection a request may never end, and its button would stay busy for ever. */
function callChannel(http: HttpFunction, token: string, path: string, request?: RequestInit) {
  const url = `${getDarvoApiBaseUrl()}/v1/public/ordering/${encodeURIComponent(token)}${path}`;
  return withFetchTimeout(
    async (signal) => readReply(await http(url, { ...request, signal }), request?.method),
    TIME_LIMIT_MS,
    "El restaurante tardó demasiado en responder. Revisa tu conexión e intenta de nuevo.",
  );
}

async function readReply(response: Response, method: string | undefined): Promise<unknown> {
  if (!response.ok) {
    throw new BackendApiError(refusalText(await readJsonBody(response), response.status), response.status);
  }
  // A reply cut short must not pass for an empty menu, which would empty the cart. After a POST it is
  // no failure: the order was taken, and sending it again would make a second one.
  return method === "POST" ? readJsonBody(response) : requireJsonBody(response);
}

function refusalText(body: unknown, status: number): string {
  const issues = textEntries(read.recordOrEmpty(body).issues).filter((issue) => issue.trim());
  return issues.join(" ") || serverMessage(body, `No se pudo completar el pedido. Código ${status}`);
}
