/*
 * Picks the recipients of a campaign and sums up what came of it. To find recipients it builds the
 * segments afresh from the given customers, takes the members of the wanted one, and keeps those
 * with consent and a usable address for the channel. The summary is separate and works only on the
 * outcomes handed to it.
 */
import { sumBy, wholeAmount } from "#src/lib/numbers.ts";
import { buildCustomerSegments, type CampaignChannel, type SegmentCustomer } from "./customerSegments.ts";

export interface CampaignRecipientDraft {
  customerId: string;
  customerName: string;
  channel: CampaignChannel;
  destination: string;
  consentSnapshot: "granted";
}

/** The segment's customers who agreed to the channel and can be reached on it. */
export function buildCampaignRecipientDrafts(campaign: {
  customers: readonly SegmentCustomer[];
  segmentId: string;
  channel: CampaignChannel;
  nowIso?: string;
}): CampaignRecipientDraft[] {
  const { customers, segmentId, channel } = campaign;
  // An unknown segment id finds nothing, and a Set made from undefined is empty, so the result is
  // an empty list and not an error.
  const memberIds = new Set(buildCustomerSegments(campaign).find(({ id }) => id === segmentId)?.customerIds);
  return customers
    .filter((customer) => memberIds.has(customer.id) && customer.consent[channel])
    .map<CampaignRecipientDraft>((customer) => ({
      customerId: customer.id,
      customerName: customer.name,
      channel,
      destination: destinationOf(customer, channel),
      consentSnapshot: "granted",
    }))
    .filter((draft) => draft.destination !== "");
}

function destinationOf(customer: SegmentCustomer, channel: CampaignChannel): string {
  // Phones keep only digits and plus signs, so "+52 (55) 1234-5678" becomes "+525512345678". An
  // address with nothing left becomes empty, and the caller's last filter drops it.
  return channel === "email" ? customer.email.trim().toLowerCase() : customer.phone.replace(/[^\d+]/g, "");
}

type CampaignRecipientStatus = "queued" | "sent" | "delivered" | "failed" | "redeemed";

interface RecipientOutcome {
  status: CampaignRecipientStatus;
  redeemedOrderId: string | null;
  attributedSaleAmount: number;
}

export interface CampaignAttribution {
  totalRecipients: number;
  sentCount: number;
  deliveredCount: number;
  redeemedCount: number;
  attributedSales: number;
}

/** A funnel: who redeemed was also delivered to, and who was delivered to was also sent to. */
export function summarizeCampaignAttribution(recipients: readonly RecipientOutcome[]): CampaignAttribution {
  // A recipient holds one status at a time, so an earlier stage has to list the later ones as
  // well.
  const countWith = (...statuses: CampaignRecipientStatus[]) =>
    recipients.filter((recipient) => statuses.includes(recipient.status)).length;
  return {
    totalRecipients: recipients.length,
    sentCount: countWith("sent", "delivered", "redeemed"),
    deliveredCount: countWith("delivered", "redeemed"),
    redeemedCount: recipients.filter((each) => each.status === "redeemed" || each.redeemedOrderId).length,
    attributedSales: sumBy(recipients, (recipient) => wholeAmount(recipient.attributedSaleAmount)),
  };
}
