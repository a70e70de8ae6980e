/*
 * Follows the self-invoice link from the server's reply to the printed ticket. The first tests
 * feed canned replies to the link builder; the others use a local database and pass in their own
 * sync and link functions. The order under test is sync, then finding the bill that stands, then
 * asking for the link, then writing it into a waiting print job. A failure or a delay on the way
 * must end without a link, not with an error.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createOrderingRestaurant, printJobs, takeOrder } from "#dev/testing/testOrders.ts";
import { wait } from "#src/lib/wait.ts";
import { queueCustomerTicketPrint } from "#src/orders/data/printRequests.ts";
import { mergeOrderIntoTable } from "#src/orders/data/tables/mergeOrders.ts";
import type { HttpFunction } from "#src/store/api/http.ts";
import type { BackendSession } from "#src/store/rules/sessions.ts";
import { buildSelfInvoiceUrl, createSelfInvoiceTicketPublicUrl } from "../../api/selfInvoiceLink.ts";
import { attachSelfInvoiceUrlToPaidCustomerTicket } from "./selfInvoice.ts";

const LINK = { orderId: "order_1", token: "a b/c", expiresAt: "2027-01-01" };
const PAGE = "https://example.test/facturar/";

function askForLink(fetchImpl: HttpFunction, pageUrl: string | null) {
  return createSelfInvoiceTicketPublicUrl({
    orderId: "order_1",
    fetchImpl,
    getApiBaseUrl: () => "https://example.test",
    getBackendSession: async () => ({ tokenType: "Bearer", accessToken: "token" }) as BackendSession,
    getFallbackBaseUrl: () => pageUrl,
  });
}

// Each row holds a name, the reply, the page address and the expected link. The server's own link
// wins, stripped of spaces and trailing slashes. A blank one falls back to the page plus the
// encoded token, so "a b/c" becomes a%20b%2Fc. An empty expiry voids the reply even though it has
// a link.
test.for([
  [
    "the server's link",
    cannedFetch(200, { ...LINK, publicUrl: " https://f.test/x// " }),
    PAGE,
    "https://f.test/x",
  ],
  ["the page's link", cannedFetch(200, { ...LINK, publicUrl: " " }), PAGE, `${PAGE}a%20b%2Fc`],
  ["none without a page", cannedFetch(200, LINK), null, null],
  [
    "none from an incomplete reply",
    cannedFetch(200, { ...LINK, expiresAt: "", publicUrl: PAGE }),
    PAGE,
    null,
  ],
  ["none from a refusal", cannedFetch(404, LINK), PAGE, null],
  ["none offline", failingFetch("offline"), PAGE, null],
] as const)("the ticket gets %s", async ([, fetchImpl, pageUrl, link]) => {
  expect(await askForLink(fetchImpl, pageUrl)).toBe(link);
});

test("a link by order id joins the page's own query", () => {
  // The address already has a query, so the id is added with "&", and its slash is encoded.
  expect(buildSelfInvoiceUrl("https://f.test/?r=1", "a/b")).toBe("https://f.test/?r=1&orderId=a%2Fb");
});

test.for(["syncLocalChanges", "createPublicUrl"])(
  "a silent %s holds the ticket for ten seconds",
  async (step) => {
    const db = await createOrderingRestaurant();
    const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const settled = vi.fn();
    void attachSelfInvoiceUrlToPaidCustomerTicket({
      db,
      orderId,
      // The limit covers all steps together: when the link is the silent step, the sync has
      // already used 9000 ms and just 1000 are left.
      syncLocalChanges: () => wait(9000),
      // The computed key comes last, so it replaces the slow sync above when that is the step
      // under test.
      [step]: () => new Promise(() => {}),
    }).then(settled);

    await vi.advanceTimersByTimeAsync(9999);
    expect(settled).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(settled).toHaveBeenCalledWith(false);
  },
);

test("the sale is pushed first, and only the newest waiting ticket gets the link", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
  let pushed = false;
  const attach = () =>
    attachSelfInvoiceUrlToPaidCustomerTicket({
      db,
      orderId,
      // The link function answers only after this has run, so asking before the push would give
      // null and fail the test.
      syncLocalChanges: async () => (pushed = true),
      createPublicUrl: async () => (pushed ? PAGE : null),
    });
  const job = { order_id: orderId, type: "customer_ticket", payload: '{"reprint":true}' };
  // It has the latest creation time, but a printed ticket is no longer waiting, so there is
  // nothing to attach to.
  await seedRows(db, "print_jobs", { ...job, id: "printed", status: "printed", created_at: "3" });
  expect(await attach()).toBe(false);

  await seedRows(db, "print_jobs", { ...job, id: "newer", status: "retrying", created_at: "2" });
  await seedRows(db, "print_jobs", { ...job, id: "older", status: "pending", created_at: "1" });
  // Reset, so that the second attempt has to push again before it gets a link.
  pushed = false;
  expect(await attach()).toBe(true);
  // Only the job "newer" changes. Its earlier payload survives, with the order id and link added.
  expect((await printJobs(db)).map(({ payload }) => payload)).toEqual([
    { reprint: true },
    { reprint: true, orderId, selfInvoiceUrl: PAGE },
    { reprint: true },
  ]);
});

test("a bill that the push finds merged gets the receiving bill's link, on the ticket that went along", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos");
  const receiver = await takeOrder(db, { tableId: "table_2" }, "item_beer");
  const merge = { sourceOrderId: orderId, targetTableId: "table_2", authorizedByUserId: "user_manager" };
  await queueCustomerTicketPrint(db, { orderId });

  const attached = await attachSelfInvoiceUrlToPaidCustomerTicket({
    db,
    orderId,
    // The merge happens during the sync, after the ticket was queued for the first bill. The
    // receiving bill can therefore be known only by looking it up after the push.
    syncLocalChanges: () => mergeOrderIntoTable(db, merge),
    createPublicUrl: async (sale) => PAGE + sale.orderId,
  });

  expect(attached).toBe(true);
  expect(await printJobs(db)).toMatchObject([
    { order_id: receiver.orderId, payload: { selfInvoiceUrl: PAGE + receiver.orderId } },
  ]);
});
