/*
 * Checks the texts and tones of the home screen's sales change and sync badge, mostly at their
 * edges.
 */
import { expect, test } from "vitest";
import { summarizeLocalSyncStatus } from "#src/sync/rules/status/localSyncStatus.ts";
import { changeSinceYesterday, syncBadge } from "./homeFigures.ts";

// 12.5 rounds up to 13, and a fall of 0.4 shows as "0%" but keeps the tone of a fall.
test.each([
  [500, 0, null],
  [0, 1000, { label: "-100%", tone: "danger" }],
  [1125, 1000, { label: "+13%", tone: "success" }],
  [1000, 1000, { label: "+0%", tone: "success" }],
  [996, 1000, { label: "0%", tone: "danger" }],
])("%i today against %i yesterday", (today, yesterday, change) => {
  expect(changeSinceYesterday(today, yesterday)).toEqual(change);
});

// In the last case nothing is waiting, yet the missing workspace still decides the label.
test.each([
  [0, true, { label: "Sincronizado", tone: "success", dot: true }],
  [3, true, { label: "3 por sincronizar", tone: "warning", dot: false }],
  [0, false, { label: "Alta pendiente", tone: "warning", dot: true }],
])("the sync badge with %i changes waiting, paired: %s", (pendingEvents, hasWorkspace, badge) => {
  const idle = { failedEvents: 0, syncingEvents: 0, pendingSourceRows: 0, lastSyncedAt: null };
  expect(syncBadge(summarizeLocalSyncStatus({ ...idle, pendingEvents }), hasWorkspace)).toEqual(badge);
});
