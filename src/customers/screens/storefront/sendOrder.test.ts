/*
 * Checks against a demo server that sending an order survives lost replies, dropped requests and
 * refusals without placing it twice. Each test fills a cart, sets faults on chosen routes, and
 * compares what the sender returns with the ids the server really holds.
 */
import { expect, it } from "vitest";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { DEMO_ORDERING_TOKEN as token } from "#dev/demo/onlineOrdering.ts";
import { onlineOrders } from "#dev/server/ordering/onlineOrders.ts";
import { startDemoServer } from "#dev/testing/syncedDevices.ts";
import {
  loadPublicOrderingStorefront,
  registerPublicOrderingCustomer,
} from "../../api/publicOrderingClient.ts";
import {
  contactOf,
  createPublicOrderingCheckoutDraft,
  setPublicOrderingLineQuantity,
} from "../../rules/storefront/checkoutDraft.ts";
import { buildPublicOrderingCustomerOrderInput } from "../../rules/storefront/publicOrderingCheckout.ts";
import { sendOrderOnce } from "./sendOrder.ts";

const PLACE = `POST /v1/public/ordering/${token}/orders`;
const READ = `GET /v1/public/ordering/${token}/orders`;

async function fillCart() {
  const server = await startDemoServer();
  const storefront = await loadPublicOrderingStorefront(token);
  const registration = { name: "Sofía Luna", email: "sofia@example.com", phone: null };
  const { customer, session: access } = await registerPublicOrderingCustomer(token, registration);
  // The contact is spread last, so the registered customer's details replace the blank draft's.
  const cart = { ...createPublicOrderingCheckoutDraft(storefront), ...contactOf(customer) };
  const input = buildPublicOrderingCustomerOrderInput(
    storefront,
    setPublicOrderingLineQuantity(cart, demoId("item", "Tacos al pastor"), 2),
  );
  // Stands outside send, so what one attempt remembers is handed to the next, as it must be for a
  // retry to recognise an order that already arrived.
  let earlierOrderIds: string[] | null = null;
  return {
    faults: server.faults,
    // Read from the server's own records, so a duplicate shows up even if the sender reports a
    // single order.
    placed: () => onlineOrders(server.organization(DEMO.organizationId)).map(({ id }) => id),
    /** `atSending` is called between the look at the history and the sending. */
    send: (atSending = () => {}) =>
      sendOrderOnce({
        token,
        access,
        input,
        earlierOrderIds,
        remember(ids) {
          earlierOrderIds = ids;
          // Ids are remembered before sending, which makes this the moment to break something
          // between the two requests. A null clears the memory and triggers nothing.
          if (ids) atSending();
        },
      }),
  };
}

it("places one order when the reply is lost, even if the history can't be read until the next attempt", async () => {
  const { faults, placed, send } = await fillCart();
  faults.loseReply(PLACE);
  // The order was placed although its reply was lost, and send still returns it, with no second
  // attempt by the caller.
  const first = await send();
  expect(placed()).toEqual([first.id]);

  faults.loseReply(PLACE);
  // The history fails only once sending has begun. With neither the reply nor the history, the
  // sender can't tell whether the order arrived, and has to say so.
  await expect(send(() => faults.drop(READ))).rejects.toThrow("No sabemos si tu pedido llegó.");
  const second = await send();
  // Two ids after three calls: the last one returned the order placed by the second instead of
  // adding a third.
  expect(placed()).toEqual([first.id, second.id]);
});

it("sends again what did not arrive or was refused", async () => {
  const { faults, placed, send } = await fillCart();
  faults.drop(PLACE);
  await expect(send()).rejects.toThrow("Revisa la conexión a internet.");
  // Unlike a lost reply, a refusal is a definite answer, so its own message reaches the caller.
  faults.fail(PLACE, { status: 400, message: "Cerramos." });
  await expect(send()).rejects.toThrow("Cerramos.");
  const { id } = await send();
  // One id after three attempts shows that the first two left nothing behind on the server.
  expect(placed()).toEqual([id]);
});
