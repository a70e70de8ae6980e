/*
 * Feeds `pullMaterializedRecords` scripted pages and judges the stored cursor by what the next
 * request asks with. A test first pulls pages to bring the cursor into some state, then calls
 * `nextCursor` to see where the following pull would begin.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { serverRecord } from "#dev/testing/serverRecords.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import type { MaterializedRecordsPage } from "../rules/wire.ts";
import { type PullOptions, pullMaterializedRecords } from "./materializedPull.ts";

const EPOCH = "1970-01-01T00:00:00.000Z";
const at = (time: string) => `2026-03-11T${time}:00.000Z`;
const customer = () => serverRecord("customer", "ana", { name: "Ana" });

/** A device whose server answers with the given pages. Each pull tells the cursors that it asked with. */
async function createPullingDevice() {
  const db = await createTestRestaurant();
  async function pull(pages: Partial<MaterializedRecordsPage>[], options: Partial<PullOptions> = {}) {
    const asked: string[] = [];
    const fetchImpl = async (url: string) => {
      const query = new URL(url).searchParams;
      // `after` resumes a sequence and `since` opens one; a full pull sends neither and shows as
      // "none".
      asked.push(query.get("after") ?? query.get("since") ?? "none");
      // Each request uses up one page. One request too many fails, as `Response.json` can't
      // serialise undefined.
      return Response.json(pages.shift());
    };
    const session = { accessToken: "token", tokenType: "Bearer", fetchImpl };
    await pullMaterializedRecords(db, session, {
      scope: "operational",
      aggregateTypes: ["customer"],
      ...options,
    });
    return asked;
  }
  // An empty last page saves no progress, so looking at the cursor this way doesn't move it to
  // 23:00.
  const nextCursor = async (options?: Partial<PullOptions>) =>
    (await pull([{ readAt: at("23:00") }], options))[0];
  return { db, pull, nextCursor };
}

// `new URL` in the fake fetch needs an absolute address.
beforeEach(() => void vi.stubEnv("VITE_API_BASE_URL", "https://api.test"));

test("a long sequence resumes after five pages and ends at its first page's read instant", async () => {
  const { pull, nextCursor } = await createPullingDevice();
  const pages = [1, 2, 3, 4, 5, 6].map((n) => ({
    records: [customer()],
    readAt: at(`10:0${n}`),
    hasMore: true,
    nextAfter: `p${n}`,
  }));
  // The sixth page is never asked for. The call stops at its limit of five and stores p5 as the
  // place to resume.
  expect(await pull(pages)).toEqual([EPOCH, "p1", "p2", "p3", "p4"]);
  // An open sequence takes precedence over the rewind.
  expect(await pull([{ readAt: at("11:00") }], { rewind: true })).toEqual(["p5"]);

  expect([await nextCursor(), await nextCursor()]).toEqual([at("10:01"), at("10:01")]);
  // Another scope, or the same scope with other types, has no cursor to follow and starts from the
  // beginning.
  expect(await nextCursor({ scope: "kds" })).toBe(EPOCH);
  expect(await nextCursor({ aggregateTypes: ["customer", "order"] })).toBe(EPOCH);
});

test.for([
  [["10:17", "10:15"], "10:15"],
  [["10:05"], "10:10"],
  [["10:25"], "10:20"],
] as const)("records skipped at %j hold a cursor read at 10:20 at %s", async ([changes, expected]) => {
  // Customers without a name are skipped. The cursor goes back to the earliest of them, here
  // 10:15, but by ten minutes at most: 10:05 gives 10:10. A change after the read instant leaves
  // it at 10:20.
  const { pull, nextCursor } = await createPullingDevice();
  const nameless = changes.map((time) => serverRecord("customer", time, {}, { changedAt: at(time) }));
  await pull([{ records: nameless, readAt: at("10:20") }]);
  expect(await nextCursor()).toBe(at(expected));
});

test("a rewind goes back one hour, at most every half hour, and is never stored", async () => {
  const { pull, nextCursor } = await createPullingDevice();
  const rewindAt = (time: string) => nextCursor({ rewind: true, now: () => new Date(at(time)) });
  // Without a cursor there is nothing to rewind, so this attempt doesn't start the half hour, and
  // 12:00 can still rewind.
  expect(await rewindAt("11:50")).toBe(EPOCH);
  await pull([{ records: [customer()], readAt: at("10:00") }]);
  // At 12:29 only 29 minutes have passed, so the plain cursor is used. The last answer is 09:00
  // again and not 08:00, since the rewound instant wasn't saved.
  expect([await rewindAt("12:00"), await rewindAt("12:29"), await rewindAt("12:30")]).toEqual(
    ["09:00", "10:00", "09:00"].map(at),
  );
});

test("a full pull, a page without read instant and a broken paging restore their page but store no cursor", async () => {
  const { db, pull } = await createPullingDevice();
  const page = (id: string) => ({ records: [serverRecord("customer", id, { name: id })], hasMore: true });
  expect(await pull([{ ...page("a"), readAt: at("10:00"), nextAfter: "p" }], { fullPull: true })).toEqual([
    "none",
  ]);
  expect(await pull([{ ...page("b"), nextAfter: "p" }])).toEqual([EPOCH]);
  // `hasMore` without `nextAfter` throws after the page is restored but before progress is saved,
  // so customer c is among the three rows.
  await expect(pull([{ ...page("c"), readAt: at("10:00") }])).rejects.toThrow(
    "El servidor devolvió una paginación inválida.",
  );

  expect(await rowsOf(db, "customers")).toHaveLength(3);
  expect(await rowsOf(db, "sync_pull_cursors")).toEqual([]);
});
