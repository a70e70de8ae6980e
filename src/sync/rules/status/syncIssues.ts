import type { SyncIssueEvent } from "../outboxEvents.ts";

/** Of two events of the same instant, the earlier in the list. */
export function findLatestIssue(issues: readonly SyncIssueEvent[]): SyncIssueEvent | undefined {
  return issues.reduce(
    (latest, issue) => (latest && latest.createdAt >= issue.createdAt ? latest : issue),
    issues[0],
  );
}

export function buildSyncIssueSummary(issues: readonly SyncIssueEvent[]) {
  const latest = findLatestIssue(issues);
  return {
    failedCount: issues.length,
    latestError: latest?.lastError ?? null,
    latestAggregateType: latest?.aggregateType ?? null,
    maxAttempts: Math.max(0, ...issues.map(({ attempts }) => attempts)),
  };
}
