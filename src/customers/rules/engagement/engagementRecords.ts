/*
 * Describes the engagement records as types only, so nothing here checks a value at run time.
 * Programs, promotions and customers extend the types that the calculations take, and can
 * therefore be passed to them directly. EngagementState gathers everything for one organization,
 * including segments and insights already worked out, while ChargeEngagementOptions holds a
 * narrower set with a selected customer.
 */
import type { BusinessAssistantInsight } from "./businessAssistant.ts";
import type { CampaignAttribution } from "./campaigns.ts";
import type { CampaignChannel, CustomerSegment, SegmentCustomer } from "./customerSegments.ts";
import type { LoyaltyProgramRules } from "./loyalty.ts";
import type { PromotionRules } from "./promotions.ts";

export interface LoyaltyProgram extends LoyaltyProgramRules {
  id: string;
  organizationId: string;
  name: string;
  updatedAt: string;
}

/** Its statistics count paid orders only. */
export interface EngagementCustomer extends SegmentCustomer {
  branchId: string | null;
  pointsBalance: number;
  lifetimePoints: number;
}

/** A record of one branch, or of all of them when it names none. */
interface BranchScoped {
  id: string;
  organizationId: string;
  branchId: string | null;
  branchName: string | null;
}

export interface EngagementGiftCard extends BranchScoped {
  customerId: string | null;
  customerName: string | null;
  code: string;
  initialBalance: number;
  currentBalance: number;
  /**
   * calculateGiftCardRedemption sees balances only, so a void or expired card has to be ruled out
   * before it is called.
   */
  status: "active" | "redeemed" | "void" | "expired";
  notes: string;
  issuedAt: string;
  expiresAt: string | null;
}

/**
 * Required makes both date bounds present on the record, though they may still be null, which
 * isPromotionActive takes as no limit.
 */
export interface EngagementPromotion extends BranchScoped, Required<PromotionRules> {
  name: string;
  /** Only stored and synced: an applied promotion is authorized as any other order discount. */
  requiresAuthorization: boolean;
  createdAt: string;
  updatedAt: string;
}

export interface EngagementCampaign extends BranchScoped {
  promotionId: string | null;
  promotionName: string | null;
  name: string;
  channel: CampaignChannel;
  /**
   * Holds the id of a computed segment. One such as "tag:vip" exists only while some active
   * customer carries the tag.
   */
  segmentId: string;
  messageTemplate: string;
  provider: string;
  status: "draft" | "queued" | "sent" | "paused" | "completed";
  scheduledAt: string | null;
  launchedAt: string | null;
  createdByUserId: string | null;
  createdAt: string;
  updatedAt: string;
  attribution: CampaignAttribution;
}

/** A table that has no code yet has empty `id`, `code`, `url` and `generatedAt`. */
export interface TableQrRow {
  id: string;
  organizationId: string;
  branchId: string;
  branchName: string;
  tableId: string;
  tableNumber: string;
  roomName: string;
  code: string;
  url: string;
  active: boolean;
  generatedAt: string;
}

export interface EngagementState {
  organizationId: string;
  branches: { id: string; name: string }[];
  program: LoyaltyProgram;
  customers: EngagementCustomer[];
  giftCards: EngagementGiftCard[];
  promotions: EngagementPromotion[];
  segments: CustomerSegment[];
  campaigns: EngagementCampaign[];
  tableQrs: TableQrRow[];
  assistantInsights: BusinessAssistantInsight[];
}

/**
 * Picking from the customer type keeps the field types in step with it and leaves out consent,
 * email and spending.
 */
export type CustomerChoice = Pick<EngagementCustomer, "id" | "name" | "phone" | "pointsBalance">;

export interface ChargeEngagementOptions {
  customers: CustomerChoice[];
  giftCards: EngagementGiftCard[];
  promotions: EngagementPromotion[];
  /**
   * Null when no customer is selected. The type does not guarantee that the id is among the
   * customers listed.
   */
  selectedCustomerId: string | null;
}
