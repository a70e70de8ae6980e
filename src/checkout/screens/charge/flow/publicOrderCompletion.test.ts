/*
 * Takes one takeout order through four calls of the completion step, changing its note and payment
 * status in between, to show which calls reach the public order service and what a failed one
 * gives back.
 */
import { expect, test, vi } from "vitest";
import { createOrderingRestaurant, takeOrder } from "#dev/testing/testOrders.ts";
import { updateById } from "#src/store/database/sql.ts";
import { formatChargeCheckoutNotice } from "../../../rules/charge/chargeNotices.ts";
import { syncPublicOrderCompletionForPaidOrder } from "./publicOrderCompletion.ts";

test("only a paid online order is announced, and a failure to do so is only a warning", async () => {
  const db = await createOrderingRestaurant();
  const { orderId } = await takeOrder(db, { serviceType: "takeout" }, "item_tacos");
  // The first update resolves and each later one rejects, so a call that announced too early would
  // use up the only success.
  const updatePublicStatus = vi.fn().mockResolvedValueOnce({}).mockRejectedValue(new Error("Sin red."));
  const complete = (paymentStatus: "paid" | "partial") =>
    syncPublicOrderCompletionForPaidOrder({ db, orderId, paymentStatus, updatePublicStatus });

  await complete("paid");
  await updateById(db, "orders", orderId, { note: "Pedido publico: web_1 · Ana" });
  await complete("partial");
  expect(await complete("paid")).toEqual({
    publicOrderId: "web_1",
    publicStatusSynced: true,
    publicStatusError: null,
  });
  // Three runs but one update: the first found no public order id, and the second was only partly
  // paid.
  expect(updatePublicStatus.mock.calls).toEqual([["web_1", "completed"]]);
  expect(formatChargeCheckoutNotice(await complete("paid"))).toBe(
    "Pago registrado. No se pudo notificar al cliente: Sin red.",
  );
});
