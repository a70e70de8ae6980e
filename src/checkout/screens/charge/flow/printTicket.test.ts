/*
 * Checks what happens to a receipt while the request for its invoice link is still unanswered. A
 * print run started in that gap must print the kitchen ticket and pass over the receipt, which
 * then comes out second, with its link.
 */
import { expect, test } from "vitest";
import { PASTOR, table } from "#dev/testing/sharedBill.ts";
import { pairDevice, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { sendOrder } from "#dev/testing/testOrders.ts";
import { connectTestPrinter } from "#dev/testing/testPrinting.ts";
import { processPendingPrintJobs } from "#src/printing/data/printJobAgent.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { printCustomerTicket } from "./printTicket.ts";

test("a receipt waits for its invoice link while other tickets are printed", async () => {
  const server = await startDemoServer();
  const { db, session } = await pairDevice(server, "device_a");
  const printer = await connectTestPrinter(db);
  setCurrentBackendSession(session);
  const { orderId } = await sendOrder(db, { tableId: table("1") }, PASTOR);

  // Holding the reply keeps printCustomerTicket inside its link step until release is called.
  const link = server.faults.holdReply(`POST /v1/admin/facturacion/tickets/${orderId}/autofactura`);
  const printing = printCustomerTicket(orderId);
  await link.reached;
  // This run has no type filter, so only the hold on the receipt keeps it from being printed now
  // without a link.
  await processPendingPrintJobs(db);
  link.release();

  expect(await printing).toEqual({ tone: "success", text: "Ticket enviado a la impresora." });
  expect(await printer.texts()).toEqual([
    expect.stringMatching(/^COCINA/),
    expect.stringMatching(/^TICKET DE VENTA.*\/facturar\//s),
  ]);
});
