// No screen leads here.

import type { AuditEvent } from "./auditEvent.ts";

export type AuditFilters = {
  query?: string;
  /** A local date (`2026-03-14`) or an instant; the same for `toDate`. */
  fromDate?: string;
  toDate?: string;
  /**
   * The first part of an action: `user` keeps `user.created`. Empty or `all` keeps every action,
   * and the same goes for `actorRole`.
   */
  actionGroup?: string;
  actorRole?: string;
  branchId?: string;
};

/**
 * The length of a bare date such as `2026-03-14`; anything longer is taken to carry its own time.
 */
const DATE_LENGTH = 10;

export function filterAuditEvents(events: readonly AuditEvent[], filters: AuditFilters): AuditEvent[] {
  const { actionGroup, actorRole, branchId } = filters;
  // Without an offset, the added time is read as local, so two equal dates cover that whole local
  // day, to its last millisecond.
  const start = readBound(filters.fromDate, "T00:00:00.000");
  const end = readBound(filters.toDate, "T23:59:59.999");
  const query = searchable(filters.query ?? "");

  return events.filter((event) => {
    // The added dot makes the group match as a whole word: `user` doesn't let `username.changed`
    // through.
    if (narrows(actionGroup) && !event.action.startsWith(`${actionGroup}.`)) return false;
    if (narrows(actorRole) && event.actorRole !== actorRole) return false;
    if (branchId && event.branchId !== branchId) return false;
    // No comparison with NaN holds, so an unreadable bound or event time excludes nothing.
    const time = Date.parse(event.createdAt);
    if (time < start || time > end) return false;
    // An empty query is contained in every text, so it excludes nothing.
    return searchableTexts(event).some((text) => text.includes(query));
  });
}

function narrows(choice: string | undefined): boolean {
  return Boolean(choice) && choice !== "all";
}

function readBound(bound: string | undefined, timeOfDay: string): number {
  const text = bound?.trim();
  if (!text) return Number.NaN;
  return Date.parse(text.length <= DATE_LENGTH ? `${text}${timeOfDay}` : text);
}

function searchableTexts(event: AuditEvent): string[] {
  return [
    event.action,
    event.entityType,
    event.entityId,
    event.actorDisplayName,
    event.actorRole,
    event.branchName ?? "",
    event.reason ?? "",
    JSON.stringify(event.metadata),
  ].map(searchable);
}

function searchable(text: string): string {
  return text.trim().toLocaleLowerCase("es-MX");
}
