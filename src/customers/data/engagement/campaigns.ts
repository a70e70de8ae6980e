// No screen leads here.

import type { AuditActor } from "#src/identity/rules/audit/auditEvent.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, insertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import {
  buildCampaignRecipientDrafts,
  type CampaignAttribution,
  type CampaignRecipientDraft,
} from "../../rules/engagement/campaigns.ts";
import { buildCustomerSegments, type CampaignChannel } from "../../rules/engagement/customerSegments.ts";
import type { EngagementCampaign } from "../../rules/engagement/engagementRecords.ts";
import { type OptionalText, trimmedOrNull } from "../../rules/inputText.ts";
import { auditEngagement, requireConfigurer, resolveAuditBranchId } from "./engagementAudit.ts";
import { BRANCH_JOIN, loadEngagementCustomers, SCOPE_COLUMNS } from "./engagementLists.ts";

/** The device sends no message itself: the server does, once the campaign has synced. */
const PROVIDER = "local_outbox";

/**
 * The segmentId must be one that buildCustomerSegments produces for the organization's customers.
 * Otherwise the launch is refused.
 */
interface CampaignInput {
  organizationId: string;
  branchId?: string | null;
  promotionId?: string | null;
  name: string;
  channel: CampaignChannel;
  segmentId: string;
  messageTemplate: string;
  scheduledAt?: OptionalText;
}

interface CampaignLaunchResult {
  campaignId: string;
  /**
   * Equal to sentRecipients, since a launch marks each eligible recipient as sent at once.
   */
  eligibleRecipients: number;
  sentRecipients: number;
  /** Members of the segment without consent or contact for the channel. */
  skippedRecipients: number;
}

export async function loadCampaigns(db: SqlHandle, organizationId: string): Promise<EngagementCampaign[]> {
  // The statuses are cumulative: one recipient sent, one delivered and one redeemed give a
  // sentCount of 3, a deliveredCount of 2 and a redeemedCount of 1. The left joins keep campaigns
  // that have no promotion or no recipients. For the latter, COUNT(r.id) skips the null row and
  // gives 0, and COALESCE turns the empty sum into 0.
  const rows = await db.getAllAsync<Omit<EngagementCampaign, "attribution"> & CampaignAttribution>(
    `SELECT ${SCOPE_COLUMNS}, listed.promotion_id AS promotionId, p.name AS promotionName, listed.name,
       listed.channel, listed.segment_id AS segmentId, listed.message_template AS messageTemplate,
       listed.provider, listed.status, listed.scheduled_at AS scheduledAt, listed.launched_at AS launchedAt,
       listed.created_by_user_id AS createdByUserId, listed.created_at AS createdAt,
       listed.updated_at AS updatedAt, COUNT(r.id) AS totalRecipients,
       COUNT(*) FILTER (WHERE r.status IN ('sent', 'delivered', 'redeemed')) AS sentCount,
       COUNT(*) FILTER (WHERE r.status IN ('delivered', 'redeemed')) AS deliveredCount,
       COUNT(*) FILTER (WHERE r.status = 'redeemed') AS redeemedCount,
       COALESCE(SUM(r.attributed_sale_amount), 0) AS attributedSales
     FROM engagement_campaigns listed ${BRANCH_JOIN}
     LEFT JOIN promotions p ON p.id = listed.promotion_id
     LEFT JOIN engagement_campaign_recipients r ON r.campaign_id = listed.id
     WHERE listed.organization_id = ? GROUP BY listed.id ORDER BY listed.updated_at DESC LIMIT 80`,
    organizationId,
  );
  // SQL returns flat columns, so the five totals are lifted out of each row and nested under
  // attribution.
  return rows.map(
    ({ totalRecipients, sentCount, deliveredCount, redeemedCount, attributedSales, ...campaign }) => ({
      ...campaign,
      attribution: { totalRecipients, sentCount, deliveredCount, redeemedCount, attributedSales },
    }),
  );
}

export function launchEngagementCampaign(
  db: LocalDatabase,
  input: Authorized & CampaignInput,
): Promise<CampaignLaunchResult> {
  // Opens the transaction and checks the authorization, the two things launchCampaign leaves to
  // its caller.
  return withLocalTransaction(db, async (tx) =>
    launchCampaign(tx, await requireConfigurer(tx, input), input),
  );
}

/**
 * Needs an open transaction and an actor who has already been authorized, since it checks neither.
 * This lets the assistant launch a campaign within its own transaction.
 */
export async function launchCampaign(
  tx: LocalTransaction,
  actor: AuditActor,
  input: CampaignInput,
): Promise<CampaignLaunchResult> {
  const { organizationId, segmentId, channel } = input;
  // Resolved for the audit event, which gets a branch even when the input names none. The campaign
  // row keeps the input's own branch, or null.
  const branchId = await resolveAuditBranchId(tx, input.branchId);
  // One instant serves for the segments, the launch and the row timestamps, so they agree exactly.
  const now = nowIso();
  // Runs before the campaign row is built, so an audience without recipients is reported ahead of
  // a missing name or message.
  const { drafts, memberCount } = await chooseRecipients(tx, input, now);

  const campaign = campaignRow(input, actor, now);
  const recipients = drafts.map((draft) => recipientRow(campaign, draft));
  // The campaign goes in before its recipients, which refer to it by id.
  await insertRow(tx, "engagement_campaigns", campaign);
  await insertRows(tx, "engagement_campaign_recipients", recipients);
  await auditEngagement(tx, actor, {
    organizationId,
    branchId,
    action: "engagement.campaign.launched",
    entityType: "engagement_campaign",
    entityId: campaign.id,
    reason: "Campana enviada",
    metadata: { channel, segmentId, promotionId: campaign.promotion_id, sentRecipients: drafts.length },
  });
  // With 5 members in the segment and 3 drafts, 3 are sent and 2 skipped.
  return {
    campaignId: campaign.id,
    eligibleRecipients: drafts.length,
    sentRecipients: drafts.length,
    skippedRecipients: memberCount - drafts.length,
  };
}

async function chooseRecipients(tx: LocalTransaction, input: CampaignInput, now: string) {
  // Drafts and segments are worked out from the same customers and the same instant. Otherwise the
  // member count could disagree with the drafts, and the skipped number would be wrong.
  const audience = { customers: await loadEngagementCustomers(tx, input.organizationId), nowIso: now };
  const drafts = buildCampaignRecipientDrafts({
    ...audience,
    segmentId: input.segmentId,
    channel: input.channel,
  });
  const segment = buildCustomerSegments(audience).find(({ id }) => id === input.segmentId);
  // An unknown segment and one in which nobody can be contacted give the same message. Past this
  // point there is at least one recipient.
  if (!segment || drafts.length === 0) {
    throw new Error("No hay clientes con contacto y consentimiento para ese segmento.");
  }
  return { drafts, memberCount: segment.customerIds.length };
}

/**
 * Built in full before the first insert, so a name or message that is refused stops the launch
 * with nothing written. An empty promotionId is stored as null, which loadCampaigns can join to no
 * promotion.
 */
function campaignRow(input: CampaignInput, actor: AuditActor, now: string) {
  return {
    id: createLocalId("campaign"),
    organization_id: input.organizationId,
    branch_id: trimmedOrNull(input.branchId),
    promotion_id: input.promotionId || null,
    name: requiredText(input.name, "Captura el nombre de la campana."),
    channel: input.channel,
    segment_id: input.segmentId,
    message_template: requiredText(input.messageTemplate, "Captura el mensaje de la campana."),
    provider: PROVIDER,
    status: "sent",
    scheduled_at: trimmedOrNull(input.scheduledAt),
    launched_at: now,
    created_by_user_id: actor.userId,
    created_at: now,
    updated_at: now,
    sync_status: "pending",
  };
}

/**
 * Organization, branch and times are copied from the campaign row rather than from the input, so a
 * recipient cannot differ from its campaign. Attributed sales start at 0.
 */
function recipientRow(campaign: ReturnType<typeof campaignRow>, draft: CampaignRecipientDraft) {
  // Made ahead of the row because the provider_message_id contains it as well.
  const id = createLocalId("campaign_recipient");
  return {
    id,
    organization_id: campaign.organization_id,
    branch_id: campaign.branch_id,
    campaign_id: campaign.id,
    customer_id: draft.customerId,
    channel: draft.channel,
    destination: draft.destination,
    consent_snapshot: draft.consentSnapshot,
    status: "sent",
    provider_message_id: `${PROVIDER}_${id}`,
    sent_at: campaign.launched_at,
    attributed_sale_amount: 0,
    created_at: campaign.launched_at,
    updated_at: campaign.launched_at,
    sync_status: "pending",
  };
}
