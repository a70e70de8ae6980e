/*
 * Describes what the public ordering page exchanges with the server: the storefront it offers, the
 * customer who registers, the access he gets and the orders he places. The storefront is what the
 * cart and checkout rules read, and amounts are whole cents by name. Apart from choosing a title,
 * there is no logic here.
 */
import type { PublicCustomerOrder, PublicPaymentMode } from "../publicOrders.ts";

export interface PublicOrderingChannel {
  id: string;
  /** Shown in place of the restaurant's name, unless empty. */
  displayName: string;
  status: "active" | "paused" | "revoked";
  acceptingOrders: boolean;
  pickupEnabled: boolean;
  deliveryEnabled: boolean;
  /**
   * Compared with the subtotal of a pickup; a delivery is held to its zone's minimumOrderCents
   * instead.
   */
  minPickupOrderCents: number;
  basePickupEtaMinutes: number;
  baseDeliveryEtaMinutes: number;
  customerEmailRequired: boolean;
  customerPhoneRequired: boolean;
}

export interface DeliveryZone {
  id: string;
  name: string;
  deliveryFeeCents: number;
  minimumOrderCents: number;
  etaMinutes: number;
}

export interface DeliveryMethod {
  id: string;
  name: string;
  type: "own_delivery" | "external_manual";
  /**
   * May be empty, and such a method is passed over when a delivery route is chosen.
   */
  zones: DeliveryZone[];
}

export interface StorefrontItem {
  id: string;
  name: string;
  priceCents: number;
}

/** All that an ordering link offers. */
export interface PublicOrderingStorefront {
  restaurant: { id: string; name: string };
  branch: { id: string; name: string };
  channel: PublicOrderingChannel;
  /**
   * The order matters: a new cart starts with the first mode.
   */
  paymentModes: PublicPaymentMode[];
  /**
   * The order matters here too, as the first zone found sets the fee and the minimum.
   */
  deliveryMethods: DeliveryMethod[];
  menu: { items: StorefrontItem[] };
  generatedAt: string;
}

export interface PublicOrderingRegistration {
  name: string;
  email: string;
  phone: string | null;
}

export interface PublicOrderingCustomer extends PublicOrderingRegistration {
  id: string;
  organizationId: string;
  branchId: string;
  channelId: string;
  createdAt: string;
  updatedAt: string;
}

/** Its expiry is found out from the server's refusal, never from the phone's clock. */
export interface PublicOrderingCustomerAccess {
  accessToken: string;
  tokenType: "Bearer";
  expiresInSeconds: number;
}

export interface PublicOrderingCustomerSession {
  customer: PublicOrderingCustomer;
  session: PublicOrderingCustomerAccess;
}

export interface PublicOrderingCustomerOrder extends PublicCustomerOrder {
  /** The customer's tracking code. */
  statusToken: string;
}

export function storefrontTitle({ channel, restaurant }: PublicOrderingStorefront): string {
  // An empty display name must fall through to the restaurant's, which ?? would not do.
  return channel.displayName || restaurant.name;
}
