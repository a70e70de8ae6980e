/*
 * Checks the steps that first change an order locally and then tell an online customer about it.
 * Both halves are passed in as functions, so each case can watch or fail them separately. The
 * delivery cases follow the three moves of a trip, and the takeout case goes through no online
 * order, a failed local step and a failed notification.
 */
import { expect, it, vi } from "vitest";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import {
  advanceDeliveryOrderWithPublicStatus,
  mapDeliveryStatusToPublicOrderStatus,
  markTakeoutOrderServedWithPublicStatus,
} from "./publicStatusSteps.ts";

const db = await createTestDatabase();

// Each case passes `user_driver` in, but only the move from `ready` is expected to hand it to the
// local step; the other two expect null.
it.each([
  ["preparing", "ready", null],
  ["ready", "out_for_delivery", "user_driver"],
  ["out_for_delivery", "delivered", null],
] as const)("from %s the customer hears %s and the driver recorded is %s", async (from, to, driverUserId) => {
  const advanceLocalDelivery = vi.fn(async () => to);
  const updatePublicStatus = vi.fn(async () => {});
  const order = { id: "order", deliveryStatus: from, publicOrderId: "online" };

  const result = await advanceDeliveryOrderWithPublicStatus({
    db,
    order,
    driverUserId: "user_driver",
    advanceLocalDelivery,
    updatePublicStatus,
  });

  expect(advanceLocalDelivery).toHaveBeenCalledWith(db, "order", { driverUserId, shownStatus: from });
  expect(updatePublicStatus).toHaveBeenCalledWith("online", to);
  expect(result).toMatchObject({ deliveryStatus: to, publicStatusSynced: true });
});

it("tells only an online customer, only after the local step, and outlives a failure to do so", async () => {
  // Rejects with a plain string, so that the last expectation shows it being replaced by an
  // `Error` with a fallback message.
  const updatePublicStatus = vi.fn(() => Promise.reject("not an error"));
  const serve = (publicOrderId: string | null, markLocalTakeoutServed = async () => {}) =>
    markTakeoutOrderServedWithPublicStatus({
      db,
      order: { id: "order", publicOrderId },
      markLocalTakeoutServed,
      updatePublicStatus,
    });

  expect(await serve(null)).toEqual({
    publicOrderStatus: null,
    publicStatusSynced: false,
    publicStatusError: null,
  });
  await expect(serve("online", () => Promise.reject(new Error("Sin enviar.")))).rejects.toThrow(
    "Sin enviar.",
  );
  // Covers both calls above, the one without an online order and the one whose local step failed.
  // It has to come before the last call, which does reach the mock.
  expect(updatePublicStatus).not.toHaveBeenCalled();

  // A status that the mapping does not know gives null and does not throw.
  expect(mapDeliveryStatusToPublicOrderStatus("from a newer device")).toBeNull();
  // The promise resolves although the notification failed, because the local step is already done;
  // the failure is reported in the result.
  expect(await serve("online")).toEqual({
    publicOrderStatus: "ready",
    publicStatusSynced: false,
    publicStatusError: new Error("No se pudo notificar al cliente."),
  });
});
