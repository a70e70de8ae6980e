/*
 * Checks that a device reading page by page gets the records it lacks, whatever changes meanwhile.
 * A new organization and a frozen clock precede the tests, records go in through putRecord, and
 * pullAll follows the cursors to the last page.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { DAY_MS } from "#src/lib/dates.ts";
import type { Json } from "../http/input.ts";
import { createOrganization, type Organization } from "../organization/organization.ts";
import { pullRecords } from "./pull.ts";
import { findRecord, putRecord } from "./records.ts";

const EPOCH = "1970-01-01T00:00:00.000Z";
/**
 * Small enough that three records need a second page.
 */
const PAGE_SIZE = 2;

let organization: Organization;
beforeEach(() => {
  // The clock stands still unless a test advances it, so no time passes by itself between writes.
  vi.useFakeTimers();
  organization = createOrganization("org", "Prueba");
});
afterEach(() => {
  vi.useRealTimers();
});

const put = (type: string, id: string, payload: Json = {}) => putRecord(organization, { type, id, payload });
const pull = (query: { types?: string[]; since?: string; after?: string }) =>
  pullRecords(organization, { types: [], ...query }, PAGE_SIZE);
const ids = (page: ReturnType<typeof pull>) => page.records.map((record) => record.aggregateId);

function pullAll(since: string | undefined): string[] {
  let page = pull({ since });
  const all = ids(page);
  while (page.nextAfter) {
    // Later pages carry only the sequence to go on from; the date counts for the first one.
    page = pull({ after: page.nextAfter });
    all.push(...ids(page));
  }
  return all;
}

it("misses no change made between pages or within the millisecond of a read", () => {
  for (const id of ["a", "b", "c"]) put("customer", id);
  const first = pull({ since: EPOCH });
  // The rewrite moves a behind c, so the second page holds it again.
  put("customer", "a");
  const second = pull({ after: first.nextAfter ?? "" });
  put("customer", "d");

  expect([ids(first), first.hasMore, ids(second), second.hasMore]).toEqual([
    ["a", "b"],
    true,
    ["c", "a"],
    false,
  ]);
  expect(pullAll(second.readAt)).toEqual(["d"]);
  // The bound is inclusive: c comes back when read from its own changedAt.
  expect(pullAll(findRecord(organization, "customer", "c")?.changedAt)).toEqual(["c", "a", "d"]);
});

it("answers a read without cursor with every credential, or else the newest page and no credential", () => {
  for (const id of ["a", "b", "c"]) put("order", id);
  for (const id of ["x", "y", "z"]) put("user_credential", id);
  // Three credentials come in one answer, although a page holds two records.
  expect(ids(pull({ types: ["user_credential"] }))).toEqual(["x", "y", "z"]);
  expect(ids(pull({}))).toEqual(["b", "c"]);
});

it("hands over closed sales however old they are", () => {
  put("order", "old", { status: "paid" });
  put("payment", "old payment", { orderId: "old" });
  vi.advanceTimersByTime(400 * DAY_MS);
  put("order", "recent", { status: "paid" });
  expect(pullAll(EPOCH)).toEqual(["old", "old payment", "recent"]);
});
