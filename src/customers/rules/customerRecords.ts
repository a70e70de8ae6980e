/*
 * Declares the shapes in which customers, the choices of customer and driver, and new delivery
 * orders are passed around; nothing here runs.
 */
import type { UserRole } from "#src/store/rules/roles.ts";
import type { CampaignChannel } from "./engagement/customerSegments.ts";
import type { OptionalText } from "./inputText.ts";

/**
 * One yes or no for each campaign channel, with none left out.
 */
export type MarketingConsent = Record<CampaignChannel, boolean>;

export interface CustomerFields {
  /** Without a branch the customer belongs to all of them. */
  branchId?: string | null;
  name: string;
  phone?: OptionalText;
  email?: OptionalText;
  address?: OptionalText;
  notes?: OptionalText;
  birthday?: OptionalText;
  /**
   * Partial, so a caller may name just some of the channels.
   */
  marketingConsent?: Partial<MarketingConsent>;
  /**
   * Either a list or a single text.
   */
  tags?: readonly string[] | string;
}

export interface CustomerOption {
  id: string;
  branchId: string | null;
  branchName: string | null;
  name: string;
  phone: string;
  address: string;
}

export interface DeliveryDriverOption {
  id: string;
  displayName: string;
  role: UserRole;
}

export interface DeliveryOrderInput {
  /** For an order that another device may be opening too. */
  newOrderId?: string;
  organizationId: string;
  branchId: string;
  /**
   * May be left out or null, as the delivery carries its own name and address, which are required.
   */
  customerId?: string | null;
  customerName: string;
  phone?: OptionalText;
  address: string;
  notes?: OptionalText;
  promisedAt?: string | null;
  openedByUserId?: string | null;
}
