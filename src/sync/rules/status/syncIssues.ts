import type { SyncIssueEvent } from "../outboxEvents.ts";

/** The newest of them; where two are of the same instant, the one listed first. */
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
