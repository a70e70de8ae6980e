/*
 * Exercises the offer to pair Bluetooth printers after a failed print run, and the hand-over of a
 * sign-in to the listener that invites to pair. The offer tests share one helper: it queues jobs
 * for three printers, lets them all fail, answers the dialog by the label of a button, and returns
 * the promise of the outcome. The transport is mocked outright, while the readiness check is a spy
 * that keeps its real behaviour unless a test overrides a call.
 */
import { describe, expect, it, vi } from "vitest";
import { createTestRestaurant, testPrinter } from "#dev/testing/testRestaurant.ts";
import { dialogQueue } from "#src/ui/overlays/dialogs.ts";
import { ensureBluetoothPrinterReady } from "../../data/bluetoothReadiness.ts";
import { processPendingPrintJobs } from "../../data/printJobAgent.ts";
import { sendToPrinterTransport } from "../../data/printTransports.ts";
import { queuePrinterTestPage } from "../../data/testPrints.ts";
import { BluetoothPrinterSetupRequiredError } from "../../rules/bluetooth/bluetoothSetupError.ts";
import { summarizePrintRun } from "../../rules/jobs/printJobs.ts";
import { offerBluetoothSetupAndRetry } from "./bluetoothSetupRetry.ts";
import {
  canRolePrint,
  requestPostLoginBluetoothSetup,
  subscribePostLoginBluetoothSetup,
} from "./postLoginBluetoothSetup.ts";

// The desktop never asks for pairing, so these two play a device that pairs printers itself.
vi.mock("../../data/printTransports.ts");
// With spy set the real function still runs, which is where the Android-only message in the
// expectations comes from.
vi.mock("../../data/bluetoothReadiness.ts", { spy: true });

const ANDROID_ONLY = "Vincular impresoras Bluetooth solo está disponible en Android.";
/**
 * Starts with a space because it is appended to another sentence. It is expected whenever the run
 * also holds a failure that pairing can't cure, here the one of "Red".
 */
const TAIL = " Además, otra impresora no respondió; revisa la cola de impresión de este equipo.";

/** Two jobs of "Barra" and one of "Caja" fail for want of pairing, and one of a LAN printer fails too. */
async function offerAfterFailedRun(answer: string) {
  // The name doubles as the address, so an error that carries the address can be traced back to
  // its printer.
  const bluetooth = (name: string) => testPrinter(name, { connection: "bluetooth", address: name });
  const db = await createTestRestaurant({
    printers: [bluetooth("Barra"), bluetooth("Caja"), testPrinter("Red")],
  });
  // Barra is queued twice, and not in a row, to show that its jobs are gathered under one printer.
  for (const printerId of ["Barra", "Caja", "Red", "Barra"]) await queuePrinterTestPage(db, printerId);
  vi.mocked(sendToPrinterTransport).mockImplementation(async ({ connection, address }) => {
    throw connection === "lan"
      ? new Error("Sin papel")
      : new BluetoothPrinterSetupRequiredError("not_paired", address);
  });
  const run = await processPendingPrintJobs(db);
  // From here on sending succeeds, so a job that is printed again after pairing goes through.
  vi.mocked(sendToPrinterTransport).mockResolvedValue();

  // Not awaited, because the offer can't settle before the dialog below is answered. It reaches
  // the question without awaiting anything first, so the dialog is already queued on the next
  // line.
  const offer = offerBluetoothSetupAndRetry(db, run, { types: ["test_page"] });
  const [dialog] = dialogQueue.get();
  // Barra has two failed jobs but is named once, and Red is left out.
  expect(dialog?.message).toContain("Las impresoras Barra y Caja no están");
  dialog?.answer(dialog.buttons.find(({ text }) => text === answer) ?? null);
  return offer;
}

describe("the offer to pair and print again", () => {
  it("is not made for ordinary failures", async () => {
    const run = summarizePrintRun(0, [{ jobId: "a", error: "Sin papel" }]);
    expect(await offerBluetoothSetupAndRetry(await createTestRestaurant(), run)).toEqual({ status: "none" });
    expect(dialogQueue.get()).toEqual([]);
  });

  it("tells what stays pending when it is declined or no printer can be paired", async () => {
    // Declining still mentions the other printer that failed, as the tail at the end of the
    // pattern demands.
    expect(await offerAfterFailedRun("Ahora no")).toEqual({
      status: "declined",
      message: expect.stringMatching(`^La impresión quedó pendiente.*${TAIL}$`),
    });
    // Neither printer can be paired, so there is one line for each and nothing is printed again.
    expect(await offerAfterFailedRun("Vincular e imprimir")).toEqual({
      status: "pairing_failed",
      message: `Barra: ${ANDROID_ONLY}\nCaja: ${ANDROID_ONLY}`,
    });
  });

  it("prints again only the jobs of the printers that were paired", async () => {
    // The override lasts for one call, and printers are prepared in order: Barra is reported
    // ready, then Caja meets the real check and fails. So the two jobs of Barra are retried and
    // the one of Caja is not.
    vi.mocked(ensureBluetoothPrinterReady).mockResolvedValueOnce({ ok: true, message: "" });
    expect(await offerAfterFailedRun("Vincular e imprimir")).toEqual({
      status: "retried",
      message: `Se imprimieron 2 trabajos pendientes. No se pudo preparar: Caja: ${ANDROID_ONLY}${TAIL}`,
      retry: summarizePrintRun(2, []),
    });
  });
});

it("passes a sign-in on to the latest listener, for employees who print at a branch", () => {
  const [replaced, listener] = [vi.fn(), vi.fn()];
  const unsubscribeReplaced = subscribePostLoginBluetoothSetup(replaced);
  subscribePostLoginBluetoothSetup(listener);
  // The replaced listener unsubscribes after its successor has taken over, which must not remove
  // the successor.
  unsubscribeReplaced();

  const waiter = { userId: "u", role: "server", branchId: "b" };
  // The first request fails on the role and the second on the empty branch, so just the last one
  // gets through.
  for (const request of [{ ...waiter, role: "kitchen" }, { ...waiter, branchId: "" }, waiter]) {
    requestPostLoginBluetoothSetup(request);
  }
  expect(listener).toHaveBeenCalledExactlyOnceWith(waiter);
  expect(replaced).not.toHaveBeenCalled();
  expect(["cashier", "reportViewer"].map(canRolePrint)).toEqual([true, false]);
});
