/*
 * Obtains the address where a customer can invoice a sale. With a signed-in session it asks the
 * server for a ticket link, then prefers the public address in the reply and otherwise builds one
 * from the configured base address and the ticket's token. `buildSelfInvoiceUrl` is a separate
 * route that needs no request: it puts the order id in the query of a given base.
 */
import * as read from "#src/lib/readers.ts";
import { getDarvoApiBaseUrl, normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, platformFetch, readJsonBody } from "#src/store/api/http.ts";
import { buildSetting } from "#src/store/buildSettings.ts";
import { authorizationOf, type BackendSession } from "#src/store/rules/sessions.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";

const ticketLink = read.record({
  orderId: read.nonEmptyText,
  token: read.nonEmptyText,
  expiresAt: read.nonEmptyText,
  publicUrl: read.textOrNull,
});

type SelfInvoiceTicketLink = read.Result<typeof ticketLink>;

interface LinkRequest {
  orderId: string;
  fetchImpl?: HttpFunction;
  getApiBaseUrl?: () => string;
  getBackendSession?: () => Promise<BackendSession | null>;
  getFallbackBaseUrl?: () => string | null;
}

/** The page where the customer invoices this sale. Any failure gives null: the ticket prints without it. */
export async function createSelfInvoiceTicketPublicUrl({
  orderId,
  fetchImpl = platformFetch,
  getApiBaseUrl = getDarvoApiBaseUrl,
  getBackendSession = waitForCurrentBackendSession,
  getFallbackBaseUrl = getSelfInvoiceBaseUrl,
}: LinkRequest): Promise<string | null> {
  const id = orderId.trim();
  // A blank order id skips waiting for the session, and without a session no request is made.
  const session = id ? await getBackendSession() : null;
  if (!session) return null;
  try {
    const url = `${getApiBaseUrl()}/v1/admin/facturacion/tickets/${encodeURIComponent(id)}/autofactura`;
    const response = await fetchImpl(url, {
      method: "POST",
      headers: { authorization: authorizationOf(session) },
    });
    // The body of a refused response is not read; it leads to null like a reply that does not fit
    // `ticketLink`.
    const link = response.ok ? read.attempt(ticketLink, await readJsonBody(response)) : null;
    return link && resolveSelfInvoicePublicUrl(link, getFallbackBaseUrl());
  } catch {
    return null;
  }
}

function resolveSelfInvoicePublicUrl(link: SelfInvoiceTicketLink, baseUrl: string | null): string | null {
  // `||` rather than `??`, so that an address which normalizes to an empty string also falls back
  // to the token.
  return normalizeBaseUrl(link.publicUrl ?? "") || buildSelfInvoiceTokenUrl(baseUrl, link.token);
}

function buildSelfInvoiceTokenUrl(baseUrl: string | null, token: string): string | null {
  const base = normalizeBaseUrl(baseUrl ?? "");
  // The token becomes the last path segment, trimmed and encoded: " a/b " ends the address with
  // `/a%2Fb`.
  return base && token.trim() ? `${base}/${encodeURIComponent(token.trim())}` : null;
}

export function buildSelfInvoiceUrl(baseUrl: string | null, orderId: string): string | null {
  if (!baseUrl) return null;
  // A base that already has a query is extended: `page?x=1` with order 7 gives
  // `page?x=1&orderId=7`, and plain `page` gives `page?orderId=7`.
  return `${baseUrl}${baseUrl.includes("?") ? "&" : "?"}orderId=${encodeURIComponent(orderId)}`;
}

function getSelfInvoiceBaseUrl(): string | null {
  return getSelfInvoiceBaseUrlFromEnv({ selfInvoiceUrl: buildSetting("VITE_SELF_INVOICE_URL") });
}

function getSelfInvoiceBaseUrlFromEnv(settings: { selfInvoiceUrl?: string }): string | null {
  return normalizeBaseUrl(settings.selfInvoiceUrl ?? "") || null;
}
