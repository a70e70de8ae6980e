/*
 * Runs the staff's and the customer's HTTP clients against canned replies and checks both what
 * they send and how they read the answer. Most calls take their fetch as an argument, and the
 * canned one records its requests in `sent`. The backend session and the API address are state
 * outside the clients, so they are set before each test and cleared after it. The tests lean on
 * the readers' leniency: odd fields become defaults, while refusals, timeouts and unreadable reads
 * become errors.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { cannedFetch } from "#dev/testing/cannedFetch.ts";
import type { HttpFunction } from "#src/store/api/http.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import {
  acceptCustomerOrder,
  loadPendingCustomerOrders,
  rejectCustomerOrder,
  updateCustomerOrderStatus,
} from "./customerOrdersClient.ts";
import {
  loadPublicOrderingCustomerOrder,
  loadPublicOrderingStorefront,
  registerPublicOrderingCustomer,
} from "./publicOrderingClient.ts";
import {
  loadPendingQrOrders,
  loadQrOrderSettings,
  resolveQrOrder,
  saveQrOrderSettings,
} from "./qrOrdersClient.ts";
import { claimWaiterCall, loadOpenWaiterCalls, resolveWaiterCall } from "./waiterCallsClient.ts";

const API = "https://api.test/v1";

/**
 * Leaves the fetch open, so that one table row can be run against different replies, or twice
 * against the same one.
 */
type Call = (http: HttpFunction) => Promise<unknown>;

beforeEach(() => {
  vi.stubEnv("VITE_API_BASE_URL", "https://api.test");
  // The far expiry keeps the session valid whatever day the tests run. Tests that need its absence
  // clear it midway.
  setCurrentBackendSession({ accessToken: "staff", tokenType: "Bearer", expiresAt: "2999-01-01" });
});

afterEach(() => {
  // The timers are restored here as well, since a test that fakes them may fail before its end.
  vi.unstubAllEnvs();
  vi.useRealTimers();
  clearCurrentBackendSession();
});

describe("the staff's clients", () => {
  // The rows hold the request as method and path, then the body expected. An id of "a/b" must
  // arrive as a%2Fb, a reason of blanks must vanish from the body, " No " must be trimmed, and a
  // reason given along with an acceptance must be dropped.
  it.each<[string, object, Call]>([
    ["POST /public-ordering/orders/a%2Fb/accept", {}, (http) => acceptCustomerOrder("a/b", http)],
    ["POST /public-ordering/orders/a/reject", {}, (http) => rejectCustomerOrder("a", "  ", http)],
    [
      "POST /public-ordering/orders/a/reject",
      { rejectionReason: "No" },
      (http) => rejectCustomerOrder("a", " No ", http),
    ],
    [
      "POST /public-ordering/orders/a/status",
      { status: "ready" },
      (http) => updateCustomerOrderStatus("a", "ready", http),
    ],
    ["POST /public-menu/waiter-calls/a%2Fb/claim", {}, (http) => claimWaiterCall("a/b", http)],
    [
      "POST /public-menu/waiter-calls/a/resolve",
      { status: "acknowledged" },
      (http) => resolveWaiterCall("a", "acknowledged", http),
    ],
    [
      "POST /public-menu/orders/a%2Fb/resolve",
      { status: "accepted" },
      (http) => resolveQrOrder("a/b", "accepted", "No", http),
    ],
    [
      "POST /public-menu/orders/a/resolve",
      { status: "rejected", rejectionReason: "No" },
      (http) => resolveQrOrder("a", "rejected", " No", http),
    ],
    [
      "PATCH /public-menu/settings",
      { qrOrderMode: "auto_append" },
      (http) => saveQrOrderSettings("auto_append", http),
    ],
  ])("send %s with %j, and only under a session", async (request, body, call) => {
    const [method, path] = request.split(" ");
    // A reply that is no record at all must not make a change fail, since its status already told
    // of success.
    const http = cannedFetch(200, "not a record");
    await call(http);
    // The second call must fail before it reaches the fetch, which is why `sent` below still holds
    // a single request.
    clearCurrentBackendSession();
    await expect(call(http)).rejects.toThrow("No hay una sesión activa.");

    const headers = { authorization: "Bearer staff", "content-type": "application/json" };
    expect(http.sent).toEqual([{ url: API + path, method, headers, body }]);
  });

  it.each<[string, Call]>([
    ["pedidos externos", loadPendingCustomerOrders],
    ["llamadas de mesero", loadOpenWaiterCalls],
    ["pedidos QR", loadPendingQrOrders],
  ])("word a failure to list %s, and ask nothing without a session", async (subject, load) => {
    await expect(load(cannedFetch(502))).rejects.toThrow(`No se pudo consultar ${subject}. Código 502`);
    // The anchored pattern demands the whole message, as a plain string would also match a longer
    // one. So it proves that the staff's clients leave `issues` out.
    await expect(load(cannedFetch(400, { message: "Cerrado.", issues: ["x"] }))).rejects.toThrow(
      /^Cerrado\.$/,
    );
    // From here on the canned 500 would raise an error if it were asked, so an empty list proves
    // that no request went out.
    clearCurrentBackendSession();
    expect(await load(cannedFetch(500))).toEqual([]);
    expect(await loadQrOrderSettings(cannedFetch(500))).toMatchObject({ qrOrderMode: "manual_acceptance" });
  });

  // One staff read, one staff change and one customer call, as their time limits are set
  // separately.
  it.each<Call>([
    loadPendingCustomerOrders,
    (http) => resolveQrOrder("a", "accepted", null, http),
    (http) => loadPublicOrderingStorefront("link", http),
  ])("give up on a server that never answers (%#)", async (call) => {
    // Faked before the call, or the client would start its time limit on the real clock.
    vi.useFakeTimers();
    // The catch is attached before the timers run, so that the rejection is handled when it comes.
    // The text looked for is the part that the staff's and the customer's wordings share.
    const outcome = call(() => new Promise(() => {})).catch((error: Error) => error.message);
    await vi.runAllTimersAsync();
    expect(await outcome).toContain("tardó demasiado en responder.");
  });

  it("list what still waits, taking an unknown status for waiting", async () => {
    const ids = (records: { id: string }[]) => records.map(({ id }) => id);
    // "closed" is no known status and "far" has none, so both count as waiting; "cancelled" is
    // known and drops out.
    const records = [
      { id: "odd", status: "closed", branchId: "A" },
      { id: "far", branchId: "B" },
      { id: "done", status: "cancelled", branchId: "A" },
    ];
    // The same records stand under both names, so one reply serves the orders and the waiter
    // calls.
    const http = cannedFetch(200, { orders: records, waiterCalls: records });
    // With branch "A" the record of branch "B" goes too; the loop below names no branch and keeps
    // both.
    expect(ids(await loadPendingCustomerOrders(http, "A"))).toEqual(["odd"]);
    for (const load of [loadPendingCustomerOrders, loadOpenWaiterCalls, loadPendingQrOrders]) {
      expect(ids(await load(http))).toEqual(["odd", "far"]);
    }
  });
});

it("reads numbers and blank texts in each client's own way", async () => {
  // The quantity "2.9" is 2 for the clients that convert text, but 1 for the staff's online
  // orders, where text counts as 0 and a quantity is at least 1. The -3 of the combo selection
  // becomes 1 likewise. Entries that lack a required id are dropped, such as the component without
  // a `menuItemId`.
  const line = {
    quantity: "2.9",
    notes: " ",
    modifierIds: ["m", 7],
    modifiers: [{ modifierId: "m" }, { name: "no id" }],
    comboSelections: [{ groupId: "g", optionId: "o", quantity: -3 }, { groupId: "g" }],
    comboComponents: [{ groupId: "g", optionId: "o" }],
  };
  // "Delivery" with a capital and "cash" are not among the known values, so they fall back to
  // pickup and to paying at pickup.
  const order = { fulfillmentType: "Delivery", paymentMode: "cash", totalCents: "150", lines: [line] };
  // The reply is an order and a list of orders at once, which lets the single read and the list
  // reads share it.
  const http = cannedFetch(200, { ...order, orders: [order] });
  const choices = {
    modifiers: [{ modifierId: "m" }],
    comboSelections: [{ quantity: 1 }],
    comboComponents: [],
  };
  // The zero lifetime does not stop the read below: the client sends the token without checking
  // its age.
  const access = { accessToken: "mine", tokenType: "Bearer", expiresInSeconds: 0 } as const;

  expect(await loadPendingCustomerOrders(http)).toMatchObject([
    {
      fulfillmentType: "pickup",
      paymentMode: "pay_at_pickup",
      totalCents: 0,
      lines: [{ quantity: 1, notes: null, modifierIds: ["m"], ...choices }],
    },
  ]);
  expect(await loadPendingQrOrders(http)).toMatchObject([
    { acceptanceMode: "manual_acceptance", lines: [{ quantity: 2, notes: " ", ...choices }] },
  ]);
  expect(await loadPublicOrderingCustomerOrder("t/1", "o/1", access, http)).toMatchObject({
    totalCents: 150,
    lines: [{ quantity: 2, notes: null, modifiers: [], comboSelections: [] }],
  });
  // The customer's own token must be sent although a staff session is active, and the slashes in
  // both ids must be escaped.
  expect(http.sent.at(-1)).toMatchObject({
    url: `${API}/public/ordering/t%2F1/orders/o%2F1`,
    headers: { authorization: "Bearer mine" },
  });
});

describe("the customer's client", () => {
  it("fills a sparse storefront with its defaults, and never sends the staff's session", async () => {
    // A null time is converted to 0, while an object gets the default of 45. This object's
    // `toString` is no function, so converting it with `Number` would throw.
    const http = cannedFetch(200, {
      channel: {
        minPickupOrderCents: "1500",
        basePickupEtaMinutes: null,
        baseDeliveryEtaMinutes: { toString: 1 },
      },
      paymentModes: ["prepaid", "cash"],
      deliveryMethods: [{ zones: [{ name: "no id" }, { id: "z" }] }],
      menu: { items: [{ name: "no id" }, { id: "i", priceCents: "abc" }] },
    });
    // The delivery method stays although it has no id, whereas zones and menu items without one
    // are left out.
    expect(await loadPublicOrderingStorefront("t", http)).toMatchObject({
      channel: {
        status: "active",
        acceptingOrders: true,
        pickupEnabled: true,
        deliveryEnabled: false,
        minPickupOrderCents: 1500,
        basePickupEtaMinutes: 0,
        baseDeliveryEtaMinutes: 45,
        customerEmailRequired: true,
        customerPhoneRequired: false,
      },
      paymentModes: ["prepaid", "pay_at_pickup"],
      deliveryMethods: [{ id: "", type: "own_delivery", zones: [{ id: "z", etaMinutes: 45 }] }],
      menu: { items: [{ id: "i", priceCents: 0 }] },
    });
    // No authorization header may appear here, though the setup put a staff session in place.
    expect(http.sent).toEqual([{ url: `${API}/public/ordering/t` }]);
  });

  // Issues come before the message: blanks and the number 3 are skipped and the rest joined by a
  // space. With no usable issue the message counts, and without a body the fallback with the
  // status code.
  it.each([
    [{ issues: ["Uno.", " ", 3, "Dos."], message: "Mal." }, "Uno. Dos."],
    [{ issues: [" "], message: "Mal." }, "Mal."],
    [undefined, "No se pudo completar el pedido. Código 400"],
  ])("tells the refusal %j as %s", async (body, message) => {
    const registering = registerPublicOrderingCustomer(
      "t",
      { name: "", email: "", phone: null },
      cannedFetch(400, body),
    );
    await expect(registering).rejects.toMatchObject({ message });
  });
});

it("takes a reply that was cut short for a failed read, but not for a failed change", async () => {
  // A Response has status 200 unless told otherwise, so only its broken JSON can make these calls
  // fail.
  const cutShort: HttpFunction = async () => new Response('{"orders":[{"id"');
  const unreadable = "No se pudo leer la respuesta del servidor.";
  await expect(loadPendingCustomerOrders(cutShort)).rejects.toThrow(unreadable);
  await expect(loadPublicOrderingStorefront("link", cutShort)).rejects.toThrow(unreadable);
  await expect(acceptCustomerOrder("a", cutShort)).resolves.toBeDefined();
});
