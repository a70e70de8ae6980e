/*
 * Assembles the support report from figures gathered elsewhere, then turns it into file text and a
 * file name. `describeWorkspace` first reduces the workspace to counts and a few device fields,
 * and `buildSupportDiagnosticReport` joins these with the sync, queue and server state. Error
 * messages are free text, so they pass through `sanitizeDiagnosticText` on the way in.
 * `buildSupportDiagnosticText` does no filtering of its own: whatever the report holds is written
 * out.
 */
import { redactSecrets } from "#src/lib/redactSecrets.ts";
import { slug, truncate } from "#src/lib/text.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import type { SyncIssueEvent } from "../outboxEvents.ts";
import type { BackendDiagnostic } from "./cloudStatus.ts";
import type { OperationalHealthCounts } from "./healthRows.ts";
import type { LocalSyncStatus } from "./localSyncStatus.ts";
import { buildSyncIssueSummary, findLatestIssue } from "./syncIssues.ts";

const MAX_TEXT_LENGTH = 240;

export type LocalSyncHealth = {
  syncStatus: LocalSyncStatus;
  issues: SyncIssueEvent[];
  operationalCounts: OperationalHealthCounts;
};

type DiagnosticInput = LocalSyncHealth & {
  generatedAt: string;
  app: {
    name: string;
    version: string;
    runtimeVersion: string | null;
    platform: string;
    appOwnership: string | null;
  };
  /**
   * Taken from the return type of `describeWorkspace`, so the lists of users, tables and menu
   * items are already down to counts here.
   */
  workspace: ReturnType<typeof describeWorkspace>;
  schemaVersion: number;
  backend: BackendDiagnostic;
};

export type SupportDiagnosticReport = ReturnType<typeof buildSupportDiagnosticReport>;

/**
 * Organization and device fields are picked one by one; a workspace without a device gives null.
 */
export function describeWorkspace(workspace: Workspace) {
  const { organization, device } = workspace;
  return {
    organizationId: organization.id,
    organizationName: organization.name,
    branchCount: workspace.branches.length,
    userCount: workspace.users.length,
    tableCount: workspace.tables.length,
    menuItemCount: workspace.menuItems.length,
    printerCount: workspace.printers.length,
    device: device
      ? {
          id: device.id,
          name: device.name,
          type: device.type,
          platform: device.platform,
          branchId: device.branchId,
        }
      : null,
  };
}

/** Counts and statuses for support. It names every field it carries, so that no order or person slips in. */
export function buildSupportDiagnosticReport(input: DiagnosticInput) {
  const { workspace, operationalCounts: counts, backend } = input;
  // `app`, `device` and a backend without an error go in as they are, so their contents are
  // settled by `DiagnosticInput`, `describeWorkspace` and `summarizeCloud`. An empty server error
  // sanitizes to null and becomes "Error sin detalle."
  return {
    schema: "tolmar.support_diagnostic.v1",
    generatedAt: input.generatedAt,
    app: input.app,
    workspace: {
      organizationId: workspace.organizationId,
      organizationName: workspace.organizationName,
      branches: workspace.branchCount,
      users: workspace.userCount,
      tables: workspace.tableCount,
      menuItems: workspace.menuItemCount,
      printers: workspace.printerCount,
    },
    device: workspace.device,
    localDatabase: { schemaVersion: input.schemaVersion },
    sync: describeOutbox(input),
    queues: {
      pendingPrintJobs: counts.pendingPrintJobCount,
      failedPrintJobs: counts.failedPrintJobCount,
      configuredPrinters: counts.printerCount,
      configuredTerminals: counts.terminalCount,
      pendingIntegratedPayments: counts.pendingIntegratedPaymentCount,
    },
    backend:
      backend.status === "error"
        ? { status: backend.status, error: sanitizeDiagnosticText(backend.error) ?? "Error sin detalle." }
        : backend,
  };
}

/**
 * `maxAttempts` spans all issues while `latestIssue` is the newest one, so the two can differ: an
 * older issue with 5 attempts and a new one with 1 give 5 beside 1. Without issues they are 0 and
 * null.
 */
function describeOutbox({ syncStatus: status, issues }: LocalSyncHealth) {
  const latest = findLatestIssue(issues);
  return {
    label: status.label,
    tone: status.tone,
    pendingEvents: status.pendingEvents,
    failedEvents: status.failedEvents,
    syncingEvents: status.syncingEvents,
    pendingSourceRows: status.pendingSourceRows,
    pendingTotal: status.pendingTotal,
    lastSyncedAt: status.lastSyncedAt,
    issueCount: issues.length,
    maxAttempts: buildSyncIssueSummary(issues).maxAttempts,
    latestIssue: latest ? describeIssue(latest) : null,
  };
}

/**
 * Leaves the event's payload out and sanitizes its error text.
 */
function describeIssue({
  aggregateType,
  aggregateId,
  eventType,
  attempts,
  lastError,
  createdAt,
}: SyncIssueEvent) {
  return {
    aggregateType,
    aggregateId,
    eventType,
    attempts,
    lastError: sanitizeDiagnosticText(lastError),
    createdAt,
  };
}

export function buildSupportDiagnosticText(report: SupportDiagnosticReport): string {
  return `${JSON.stringify(report, null, 2)}\n`;
}

export function buildSupportDiagnosticFilename(organizationId: string, generatedAt: string): string {
  // Strips the dashes, colons and dots of the instant: "2026-03-01T08:00:00.000Z" becomes
  // "20260301T080000000Z".
  const stamp = generatedAt.replace(/[-:.]/g, "");
  // An id that leaves nothing after `slug` falls back to a fixed word, so the name has no gap.
  return `tolmar-diagnostico-${slug(organizationId) || "sin-restaurante"}-${stamp}.json`;
}

export function sanitizeDiagnosticText(text: string | null | undefined): string | null {
  // Redaction comes before the cut: a secret sliced at the limit might no longer be recognised.
  // Null, undefined and empty text all give null.
  return text ? truncate(redactSecrets(text), MAX_TEXT_LENGTH) : null;
}
