// No screen leads here.

import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { buildBusinessAssistantInsights } from "../../rules/engagement/businessAssistant.ts";
import { buildCustomerSegments } from "../../rules/engagement/customerSegments.ts";
import type { EngagementState } from "../../rules/engagement/engagementRecords.ts";
import { dropDecidedInsights } from "./assistantDecisions.ts";
import { loadAssistantSignals } from "./assistantEvidence.ts";
import { loadCampaigns } from "./campaigns.ts";
import { loadEngagementCustomers, loadGiftCards, loadPromotions } from "./engagementLists.ts";
import { ensureLoyaltyProgram } from "./loyaltyProgram.ts";
import { loadTableQrRows } from "./tableQrCodes.ts";

/** Null on a device that is not paired. The first call stores the default loyalty program. */
export async function loadEngagementState(db: SqlHandle): Promise<EngagementState | null> {
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) return null;

  const organizationId = workspace.organization.id;
  // One instant serves both the assistant's signals and the segments, so the two cannot disagree
  // about how long ago something happened.
  const now = new Date();
  // The awaits in this literal run one after another, in the order written. With no branch in the
  // workspace, the program is stored as local. Gift cards and promotions are asked for without a
  // branch, so void cards and disabled promotions are included.
  const stored = {
    organizationId,
    branches: workspace.branches.map(({ id, name }) => ({ id, name })),
    program: await ensureLoyaltyProgram(db, organizationId, workspace.branches[0]?.id),
    customers: await loadEngagementCustomers(db, organizationId),
    giftCards: await loadGiftCards(db, { organizationId }),
    promotions: await loadPromotions(db, { organizationId }),
    campaigns: await loadCampaigns(db, organizationId),
    tableQrs: await loadTableQrRows(db, organizationId),
  };
  // The signals are drawn from the lists just loaded, so this has to follow them.
  const insights = buildBusinessAssistantInsights(await loadAssistantSignals(db, stored, now));
  // Segments are worked out anew on each call from the loaded customers. Insights pass through the
  // stored decisions last, once they have all been built.
  return {
    ...stored,
    segments: buildCustomerSegments({ customers: stored.customers, nowIso: now.toISOString() }),
    assistantInsights: await dropDecidedInsights(db, organizationId, insights),
  };
}
