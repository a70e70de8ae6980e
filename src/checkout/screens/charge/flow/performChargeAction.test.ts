/*
 * Runs authorized actions against real test databases and applies the returned transition to a
 * charge state, so both the stored work and its effect on the screen are exercised without
 * rendering anything.
 */
import { expect, test, vi } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { pairDevice, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { takeOrder } from "#dev/testing/testOrders.ts";
import { createChargingRestaurant, pay, serveTable } from "#dev/testing/testPayments.ts";
import { openCashShift } from "../../../data/cash/cashShifts.ts";
import { loadChargeBill } from "../../../data/charge/loadChargeBill.ts";
import { describeSelection } from "../../../rules/charge/chargeSelection.ts";
import { INITIAL_CHARGE_STATE } from "../../../rules/charge/chargeState.ts";
import { INITIAL_PAYMENT_FORM, quotePayment } from "../../../rules/charge/paymentForm.ts";
import { performChargeAction } from "./performChargeAction.ts";

test("an online order is paid before its customer has been told, and a failure to tell shows later", async () => {
  const server = await startDemoServer();
  const { db } = await pairDevice(server, "device_a");
  const authorizedByUserId = DEMO_STAFF.cashier.id;
  // Cash is taken with a shift open on the register.
  await openCashShift(db, { cashRegisterId: DEMO.cashRegisterId, openingAmount: "0", authorizedByUserId });
  // The note carries the public order's id, pub_1, which reappears in the request held up below.
  const placement = { serviceType: "takeout", orderNote: "Pedido publico: pub_1" } as const;
  const { orderId } = await takeOrder(db, placement, demoId("item", "Refresco"));
  const bill = (await loadChargeBill(db, orderId)) ?? expect.unreachable();
  // An empty choice of lines with the initial form makes a cash payment.
  const { payment } = quotePayment(bill, describeSelection(bill, []), INITIAL_PAYMENT_FORM);
  // The server leaves this request unanswered until it is released, which makes the order of
  // events certain.
  const silence = server.faults.hang("POST /v1/public-ordering/orders/pub_1/status");
  const reportAftermath = vi.fn();

  const outcome = await performChargeAction(db, payment, authorizedByUserId, reportAftermath);

  // The receipt is ready although the customer's notification has not been answered.
  expect(outcome(INITIAL_CHARGE_STATE).step).toMatchObject({ name: "done", receipt: { method: "cash" } });
  // Waiting for the request to arrive proves that the silence checked next is that of a call under
  // way, not of one not yet made.
  await silence.reached;
  expect(reportAftermath).not.toHaveBeenCalled();
  silence.release();
  await vi.waitFor(() =>
    expect(reportAftermath).toHaveBeenCalledWith(expect.stringContaining("No se pudo notificar al cliente")),
  );
});

test("once a part payment is annulled, its change is no longer asked for", async () => {
  const db = await createChargingRestaurant();
  const { orderId } = await serveTable(db);
  const { paymentId } = await pay(db, orderId, { amount: 6000 });
  const annulment = { kind: "paymentCancel", paymentId, amount: 6000, reason: "Paga con tarjeta" } as const;

  const outcome = await performChargeAction(db, annulment, "user_manager", vi.fn());

  // The state starts as if 20000 had been handed over for the 6000, leaving 14000 to give back;
  // annulling the payment must bring that to 0.
  expect(outcome({ ...INITIAL_CHARGE_STATE, changeDue: 14000 }).changeDue).toBe(0);
});
