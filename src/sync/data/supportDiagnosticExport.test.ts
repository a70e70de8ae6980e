/*
 * Covers the support report from the local rows to the finished text and file name. Rows in
 * several states are seeded into a test restaurant, and the loaded report must count them, pick
 * the newest failure and mask what is private in its message. The other tests cover a database
 * without a restaurant, the length limit and the file name.
 */
import { expect, test } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { buildSupportDiagnosticFilename, sanitizeDiagnosticText } from "../rules/status/supportDiagnostic.ts";
import { loadSupportDiagnosticReport } from "./supportDiagnosticExport.ts";

test("the report counts what is waiting and tells the newest failure without its secrets", async () => {
  const db = await createTestRestaurant();
  const withStatus = (...statuses: string[]) => statuses.map((status) => ({ id: status, status }));
  await seedRows(db, "print_jobs", ...withStatus("pending", "retrying", "error", "printed", "expired"));
  await seedRows(db, "payment_terminals", ...withStatus("active", "disabled"));
  const failed = (id: string, attempts: number, created_at: string, last_error: string) => ({
    id,
    idempotency_key: id,
    aggregate_id: id,
    status: "error",
    attempts,
    created_at,
    last_error,
  });
  // The older event has more attempts than the newer one, so maxAttempts (9) and latestIssue
  // ("new") must come from different rows.
  await seedRows(
    db,
    "sync_outbox",
    failed("old", 9, "2026-01-01", "Otro"),
    failed("new", 2, "2026-01-02", "ana@example.mx: bearer a.B-1 en ?Access_Token=x&my_token=y"),
  );

  const report = await loadSupportDiagnosticReport(db, { status: "error", error: "" });

  // "pending" and "retrying" make the two waiting jobs and "error" the failed one; "printed" and
  // "expired" count in neither. The disabled terminal is left out.
  expect(report.queues).toMatchObject({ pendingPrintJobs: 2, failedPrintJobs: 1, configuredTerminals: 1 });
  expect(report.sync).toMatchObject({
    issueCount: 2,
    maxAttempts: 9,
    latestIssue: {
      aggregateId: "new",
      lastError: "[email]: Bearer [redacted] en ?Access_Token=[redacted]&my_token=y",
    },
  });
  expect(report.backend).toEqual({ status: "error", error: "Error sin detalle." });
});

test("there is no report without a restaurant", async () => {
  const report = loadSupportDiagnosticReport(await createTestDatabase(), {
    status: "skipped",
    reason: "missing_session",
  });
  await expect(report).rejects.toThrow("No hay restaurante local para diagnosticar.");
});

test("long texts are cut and the file name is safe", () => {
  expect(sanitizeDiagnosticText("a".repeat(240))).toBe("a".repeat(240));
  // The three dots count towards the limit: 237 letters and the dots make 240 again.
  expect(sanitizeDiagnosticText("a".repeat(241))).toBe(`${"a".repeat(237)}...`);
  // The first id is trimmed, put in lower case and given hyphens. Nothing usable remains of the
  // second, so a fixed word takes its place.
  expect(
    [" Org_123", "../"].map((id) => buildSupportDiagnosticFilename(id, "2026-12-21T18:52:04.123Z")),
  ).toEqual([
    "tolmar-diagnostico-org-123-20261221T185204123Z.json",
    "tolmar-diagnostico-sin-restaurante-20261221T185204123Z.json",
  ]);
});
