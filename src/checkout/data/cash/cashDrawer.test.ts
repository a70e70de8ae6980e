/*
 * Checks both ways of opening the cash drawer, automatically after a payment and by hand, against
 * a freshly seeded database. The tests hand in a recording `send` in place of the printer
 * transport, so they can see which printer got which bytes, or make a pulse fail. Most of them
 * first switch the device on, because that flag starts unset. An automatic opening reports its
 * outcome as a value, while a manual one throws and is judged by its audit trail.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { BY_CASHIER, BY_MANAGER, createCashRestaurant, march, seedShift } from "#dev/testing/testCash.ts";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import { auditTrail, expectRefusal } from "#dev/testing/testOrders.ts";
import { createPrinter } from "#src/printing/data/printerAdmin.ts";
import { resolvePrinterForQueuedJob } from "#src/printing/data/printerRouting.ts";
import { upsertLocalTicketSettings } from "#src/printing/data/ticketSettingsStore.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { openCashDrawerForPayment, openCashDrawerManually, runPostPaymentSteps } from "./cashDrawer.ts";
import { setCashDrawerDeviceFlag } from "./cashDrawerStore.ts";

const branchId = "branch_centro";
const send = vi.fn(async (_printer: { id: string }, _bytes: Uint8Array) => undefined);

let db: TestDatabase;
beforeEach(async () => {
  send.mockClear();
  db = await createCashRestaurant();
  // The organization's settings ask for the drawer on pin 5. A branch may still override them,
  // which the first test uses to turn the opening off.
  await upsertLocalTicketSettings(db, "organization", "org_test", {
    receipt: { openDrawerOnCash: true, drawerPin: "5" },
  });
});

const switchOn = (by = BY_MANAGER) => setCashDrawerDeviceFlag(db, { enabled: true, branchId, ...by });
const pay = (method: PaymentMethod = "cash") => openCashDrawerForPayment(db, { method, branchId, send });
/**
 * Port 65536 is one past the highest TCP port, so the printer rows remain but none has a usable
 * address.
 */
const breakPrinters = () => db.runAsync("UPDATE printers SET address = '10.0.0.5:65536'");
const openByHand = (changes = {}) =>
  openCashDrawerManually(db, {
    branchId,
    reason: " dar   cambio ",
    requestedByUserId: "user_cashier",
    send,
    ...BY_MANAGER,
    ...changes,
  });

test("only cash opens the drawer, only on a device that was switched on, and as the branch has set", async () => {
  // The refused attempt must leave the flag unset, which the skipped payment right after it
  // confirms.
  await expectRefusal(db, () => switchOn(BY_CASHIER), expect.stringContaining("requiere autorización"));
  expect(await pay()).toEqual({ status: "skipped" });
  await switchOn();
  expect(await pay("external_card")).toEqual({ status: "skipped" });

  // A cashier printer without an address must be passed over, so the pulse still reaches
  // printer_cashier.
  await seedRows(db, "printers", { id: "no_address", name: "A", station: "cashier", connection: "lan" });
  expect(await pay()).toEqual({ status: "opened" });
  // The branch's false wins over the organization's true.
  await upsertLocalTicketSettings(db, "branch", branchId, { receipt: { openDrawerOnCash: false } });
  expect(await pay()).toEqual({ status: "skipped" });

  // Four payments were tried and one pulse went out. Its bytes are the ESC/POS drawer command: 27
  // and 112 are ESC p, 1 selects pin 5, and 25 and 250 are the on and off times in units of 2 ms.
  expect(send.mock.calls.map(([printer, bytes]) => [printer.id, ...bytes])).toEqual([
    ["printer_cashier", 27, 112, 1, 25, 250],
  ]);
});

test("a till with a USB printer of its own prints and opens the drawer there, not at another PC's", async () => {
  await db.runAsync(
    "UPDATE printers SET connection = 'windows', address = 'EPSON' WHERE station = 'cashier'",
  );
  await switchOn();
  // Returns the printer chosen for a queued ticket beside the one that got the pulse, since the
  // two choices must agree.
  const chosen = async () => {
    await pay();
    const printerId = await resolvePrinterForQueuedJob(db, { branchId, type: "customer_ticket" });
    return [printerId, send.mock.lastCall?.[0].id];
  };
  expect(await chosen()).toEqual(["printer_cashier", "printer_cashier"]);

  const usb = { station: "cashier", connection: "windows", address: "POS-80" } as const;
  await createPrinter(db, { ...usb, id: "own", name: "Caja 2", branchId, ...BY_MANAGER });
  expect(await chosen()).toEqual(["own", "own"]);
});

test("a drawer that fails never fails the payment", async () => {
  const failed = { status: "failed", message: "No se pudo abrir el cajón." };
  await switchOn();
  // The failure hits the loading of the context, before anything is known about the drawer, so the
  // payment reports skipped and not failed.
  db.failStatement(1);
  expect(await pay()).toEqual({ status: "skipped" });
  // The transport's own message does not reach the payment result, which carries the general
  // notice.
  send.mockRejectedValueOnce(new Error("Sin papel"));
  expect(await pay()).toEqual(failed);
  await breakPrinters();
  expect(await pay()).toEqual({
    ...failed,
    message: `${failed.message} La sucursal no tiene impresora de caja.`,
  });

  // Even a step that rejects outright becomes a failed drawer, and the completion still runs.
  const steps = { openDrawer: () => Promise.reject(new Error("Roto")), completionSync: async () => "done" };
  expect(await runPostPaymentSteps(steps)).toEqual({ drawer: failed, completion: "done" });
});

test("a manual opening is audited, even when the pulse fails", async () => {
  await switchOn();
  await seedShift(db, "shift", march("10 09:00"));
  send.mockRejectedValueOnce(new Error("Sin conexión"));

  await expect(openByHand()).rejects.toMatchObject({
    name: "CashDrawerManualOpenError",
    message: "No se pudo abrir el cajón: Sin conexión",
  });
  // The opening is on record although the pulse failed, with its reason trimmed and inner spaces
  // collapsed. The actor is the manager who authorized it, and the cashier who asked is in the
  // metadata.
  expect(await auditTrail(db)).toMatchObject([
    { action: "cash.drawer.configured", metadata: { enabled: true, requestedByUserId: "user_manager" } },
    {
      action: "cash.drawer.opened",
      actor: "user_manager",
      reason: "dar cambio",
      metadata: { requestedByUserId: "user_cashier", cashShiftId: "shift", printerId: "printer_cashier" },
    },
  ]);
});

test("a refused manual opening sends no pulse and leaves no trace", async () => {
  // The refusals follow the order of the checks: a valid reason gets as far as the device flag,
  // and later a cashier's authorization fails while the printer is still usable.
  await expectRefusal(db, openByHand, 'Este equipo no tiene activado "Este equipo abre el cajón".');
  await switchOn();
  await expectRefusal(db, () => openByHand({ reason: "  " }), "Captura el motivo para abrir el cajón.");
  await expectRefusal(
    db,
    () => openByHand({ reason: "x".repeat(121) }),
    "El motivo admite hasta 120 caracteres.",
  );
  await expectRefusal(db, () => openByHand(BY_CASHIER), expect.stringContaining("requiere autorización"));
  await breakPrinters();
  await expectRefusal(db, openByHand, "La sucursal no tiene una impresora de caja configurada.");
  expect(send).not.toHaveBeenCalled();
});
