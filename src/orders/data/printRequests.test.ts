/*
 * Checks what the print request functions leave in the queue and the audit trail, and when they
 * refuse. Each test starts from a new database with one order of tacos on table_1, which the tests
 * then merge away or deprive of printers.
 */
import { beforeEach, expect, it } from "vitest";
import type { TestDatabase } from "#dev/testing/testDatabase.ts";
import {
  auditTrail,
  createOrderingRestaurant,
  expectRefusal,
  printJobs,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import {
  queueAccountTicketPrint,
  queueCustomerTicketPrint,
  queueCustomerTicketReprint,
} from "./printRequests.ts";
import { mergeOrderIntoTable } from "./tables/mergeOrders.ts";

let db: TestDatabase;
let orderId: string;

beforeEach(async () => {
  db = await createOrderingRestaurant();
  ({ orderId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos"));
});

it("queues the account and the ticket for the till's printer, and refuses when there is none", async () => {
  const account = () => queueAccountTicketPrint(db, { orderId, selfInvoiceUrl: "" });
  const ticket = () => queueCustomerTicketPrint(db, { orderId });
  // The calls are awaited one after the other, so ids[0] is the account and ids[1] the ticket.
  const ids = [await account(), await ticket()];

  expect(await printJobs(db)).toMatchObject([
    { id: ids[0], type: "account_ticket", printer_id: "printer_cashier", payload: { selfInvoiceUrl: "" } },
    { id: ids[1], type: "customer_ticket", printer_id: "printer_cashier", payload: { orderId } },
  ]);
  // The same two calls have just succeeded, so the missing till printer is what makes them refuse
  // now.
  await db.runAsync("DELETE FROM printers WHERE station = 'cashier'");
  await expectRefusal(db, account, "Configura una impresora de caja LAN para imprimir cuentas.");
  await expectRefusal(db, ticket, "Configura una impresora de caja para imprimir el ticket.");
});

it("prints the bill that has received the one on the screen", async () => {
  const receiver = await takeOrder(db, { tableId: "table_2" }, "item_beer");
  const merge = { sourceOrderId: orderId, targetTableId: "table_2", authorizedByUserId: "user_manager" };
  await mergeOrderIntoTable(db, merge);

  // Both calls still pass the absorbed order's id, as a screen that has not heard of the merge
  // would.
  await queueAccountTicketPrint(db, { orderId });
  await queueCustomerTicketPrint(db, { orderId });

  const { orderId: order_id } = receiver;
  expect(await printJobs(db)).toMatchObject([{ order_id }, { order_id }]);
});

it("a reprint needs a reason and a manager, but no printer, and is audited", async () => {
  // With no printer left at all, the reprint at the end can only be queued with a null printer_id.
  await db.runAsync("DELETE FROM printers");
  const reprint = (reason: string, authorizedByUserId: string) =>
    queueCustomerTicketReprint(db, { orderId, reason, authorizedByUserId });

  // A single space counts as no reason, even with a manager's id.
  await expectRefusal(db, () => reprint(" ", "user_manager"), "Captura el motivo para reimprimir.");
  const needsManager = "Esta acción requiere autorización de Propietario, Administrador o Gerente.";
  await expectRefusal(db, () => reprint("Perdido", "user_cashier"), needsManager);
  await reprint("Perdido", "user_manager");

  // An array must match in length too, so the single entry also shows that the two refused
  // attempts queued nothing.
  expect(await printJobs(db)).toMatchObject([
    { printer_id: null, payload: { reprint: true, reason: "Perdido" } },
  ]);
  expect(await auditTrail(db)).toMatchObject([
    { action: "print.job.requeued", metadata: { source: "reprint" } },
  ]);
});
