/*
 * Keeps the ordering channels of each organization and builds what a customer sees of one. A token
 * leads through `requireShop` to a `Shop`, the pair that `storefrontOf` and `offeredItems` work
 * from. Names and prices are read from the organization's menu at each call, so a menu edit shows
 * in the next storefront without touching the channel.
 */
import type { PublicPaymentMode } from "#src/customers/rules/publicOrders.ts";
import type {
  DeliveryMethod,
  PublicOrderingChannel,
  PublicOrderingStorefront,
  StorefrontItem,
} from "#src/customers/rules/storefront/storefront.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { notFound, requireById } from "../http/errors.ts";
import type { Organization } from "../organization/organization.ts";
import { defineSection } from "../organization/sections.ts";

/** One ordering link of one branch. */
export interface Channel extends PublicOrderingChannel {
  token: string;
  branchId: string;
  paymentModes: PublicPaymentMode[];
  deliveryMethods: DeliveryMethod[];
}

/** A channel together with its restaurant. */
export type Shop = { organization: Organization; channel: Channel };

const orderingChannels = defineSection("orderingChannels", (): Channel[] => []);

/** By default open, for pickup only and without a minimum. */
export function addOrderingChannel(
  organization: Organization,
  fields: Pick<Channel, "token" | "branchId"> & Partial<Channel>,
): Channel {
  // The given fields are spread last and win over the defaults, even a member passed explicitly as
  // undefined.
  const channel: Channel = {
    id: createLocalId("channel"),
    displayName: "",
    status: "active",
    acceptingOrders: true,
    pickupEnabled: true,
    deliveryEnabled: false,
    minPickupOrderCents: 0,
    basePickupEtaMinutes: 20,
    baseDeliveryEtaMinutes: 45,
    customerEmailRequired: true,
    customerPhoneRequired: false,
    paymentModes: ["pay_at_pickup"],
    deliveryMethods: [],
    ...fields,
  };
  orderingChannels(organization).push(channel);
  return channel;
}

export function requireShop(organizations: readonly Organization[], token: string | undefined): Shop {
  for (const organization of organizations) {
    const channel = orderingChannels(organization).find((candidate) => candidate.token === token);
    // Only a revoked channel counts as missing. One that has stopped accepting orders still opens,
    // so its menu can be seen while `placeOrder` refuses the order.
    if (channel && channel.status !== "revoked") return { organization, channel };
  }
  throw notFound("Este enlace de pedidos no existe o ya no está disponible.");
}

export function storefrontOf(shop: Shop): PublicOrderingStorefront {
  const { organization } = shop;
  // The token is taken out so that it stays out of the reply. Whatever remains in `channel` is
  // published as it is, so a private member added to `Channel` must be taken out here too.
  const { token: _token, branchId, paymentModes, deliveryMethods, ...channel } = shop.channel;
  const branch = requireById(organization.branches, branchId, "La sucursal ya no existe.");
  return {
    restaurant: { id: organization.id, name: organization.profile.name },
    branch: { id: branch.id, name: branch.name },
    channel,
    paymentModes,
    deliveryMethods,
    menu: { items: offeredItems(shop) },
    generatedAt: nowIso(),
  };
}

/** No modifiers are offered, so a product that requires a choice can be ordered but never imported. */
export function offeredItems({ organization, channel }: Shop): StorefrontItem[] {
  // An empty public name falls back to the internal one, which is why this uses `||` and not `??`.
  return organization.menuItems
    .filter((item) => item.branchId === channel.branchId && item.active)
    .map((item) => ({ id: item.id, name: item.publicName || item.name, priceCents: item.price }));
}
