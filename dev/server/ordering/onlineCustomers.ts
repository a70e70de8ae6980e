/*
 * Registers the customers of an ordering channel and recognizes them by bearer token.
 * `registerCustomer` stores an account with its token and expiry in the organization's section,
 * and `requireCustomer` later looks the header up there. Expired accounts stay in the list and are
 * simply refused.
 */
import { randomUUID } from "node:crypto";
import type {
  PublicOrderingCustomer,
  PublicOrderingCustomerSession,
  PublicOrderingRegistration,
} from "#src/customers/rules/storefront/storefront.ts";
import { DAY_MS, nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { isLive, isoFromNow } from "../expiry.ts";
import { ApiError } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { defineSection } from "../organization/sections.ts";
import type { Shop } from "./channels.ts";

const ACCESS_LIFETIME_MS = DAY_MS;

type Account = { customer: PublicOrderingCustomer; accessToken: string; expiresAt: string };

const accounts = defineSection("onlineCustomers", (): Account[] => []);

/** Nothing proves whose an e-mail is, so each registration is a new customer who sees no earlier order. */
export function registerCustomer(
  shop: Shop,
  registration: PublicOrderingRegistration,
): PublicOrderingCustomerSession {
  const { organization, channel } = shop;
  const now = nowIso();
  // The timestamps follow the registration and so win over it, while the ids before it would give
  // way to members of the same name.
  const customer = {
    id: createLocalId("pcustomer"),
    organizationId: organization.id,
    branchId: channel.branchId,
    channelId: channel.id,
    ...registration,
    createdAt: now,
    updatedAt: now,
  };
  const accessToken = randomUUID();
  accounts(organization).push({ customer, accessToken, expiresAt: isoFromNow(ACCESS_LIFETIME_MS) });
  // The lifetime is kept in milliseconds but told to the client in seconds.
  return {
    customer,
    session: { accessToken, tokenType: "Bearer", expiresInSeconds: ACCESS_LIFETIME_MS / 1000 },
  };
}

export function requireCustomer({ organization, channel }: Shop, authorization = ""): PublicOrderingCustomer {
  const account = accounts(organization).find(({ accessToken }) => authorization === `Bearer ${accessToken}`);
  // A token is good only for the channel it was issued on, even within one organization. All three
  // failures give the same 401.
  if (!account || account.customer.channelId !== channel.id || !isLive(account)) {
    throw new ApiError(401, "Tu acceso expiró. Regístrate de nuevo para continuar.", {
      code: "UNAUTHORIZED",
    });
  }
  return account.customer;
}

/** For tests. */
export function expireCustomerAccesses(organization: Organization): void {
  // `isLive` wants a time strictly after now, so the present instant already ends the access.
  for (const account of accounts(organization)) account.expiresAt = nowIso();
}
