import { expect, type Page } from "@playwright/test";
import decodeQR from "qr/decode.js";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import type { PrintedImage } from "#dev/printer/escPosReader.ts";
import { cardTerminals } from "#dev/server/routes/cardTerminals.ts";
import { selfInvoiceLinks } from "#dev/server/routes/selfInvoice.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { card, openModule, press, sheet } from "./drivers/backoffice.ts";
import { countCash, openRegister, openShift, selectCashTab } from "./drivers/cash.ts";
import {
  annulPayment,
  billLine,
  confirmWithReason,
  discountBill,
  openClosedBill,
  openClosedBills,
  pay,
  payAndLeave,
  paymentRow,
  preparePayment,
  selectLines,
  serveAndCharge,
} from "./drivers/charge.ts";
import { floorOf } from "./drivers/floor.ts";
import { button, heading, shown } from "./drivers/frame.ts";
import { authorizeAs, signInAs } from "./drivers/identity.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import type { Device } from "./support/device.ts";
import { test, WITHIN_A_RUN } from "./support/test.ts";

/**
 * Gives the server's live state, so a change made through it, such as to the terminals, counts
 * from the next request on.
 */
const organizationOf = (server: StandInServer) => server.organization(DEMO.organizationId);

/**
 * The same text can stand in several places, and a visibility check on more than one match would
 * throw, hence the first.
 */
async function expectText(page: Page, text: string): Promise<void> {
  await expect(shown(page, text).first()).toBeVisible();
}

/**
 * Waiting for the gift card means that the first sync has brought the data down, so a test can pay
 * with the card straight away.
 */
async function startShift(device: Device, server: StandInServer): Promise<void> {
  await signInAs(device, server, "manager");
  await openShift(device.page, "1000");
  await expect.poll(() => device.sql("SELECT code FROM gift_cards")).toHaveLength(1);
}

/** Table 4's bill of $85, and terminals whose charges stay pending until the test settles them. */
async function openBillWithSlowTerminals(device: Device, server: StandInServer) {
  // Set before any charge is made, so that the first one stays pending too. The object is returned
  // because a test settles a charge by changing its status there.
  const terminals = cardTerminals(organizationOf(server));
  terminals.customer = "waits";
  await startShift(device, server);
  await serveAndCharge(device.page, "4", "Tacos al pastor");
  return terminals;
}

/**
 * The way back to a bill that was left: opening the charge again is also what brings up a payment
 * settled in the meantime.
 */
async function chargeTable(page: Page, table: string): Promise<void> {
  const floor = floorOf(page);
  await floor.open();
  await floor.selectTable(table);
  await floor.charge();
}

/** What a phone would read from the paper, blank margin included. */
function scan({ bytesPerRow, height, data }: PrintedImage): string {
  // A QR code needs a blank border to be found. With 8 bytes per row the paper is 64 dots wide,
  // and the picture 64 + 2 * 32 = 128.
  const margin = 32;
  const size = { width: bytesPerRow * 8 + 2 * margin, height: height + 2 * margin };
  // Three bytes per pixel, all white to begin with, so only the ink has to be drawn.
  const pixels = new Uint8Array(size.width * size.height * 3).fill(255);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < bytesPerRow * 8; x += 1) {
      // Eight dots to a byte, the leftmost in the highest bit: x = 10 is in byte 1 under the mask
      // 0x20. Data that ends early counts as blank paper.
      const isInk = (data[y * bytesPerRow + (x >> 3)] ?? 0) & (0x80 >> (x & 7));
      // Moves the dot past the margin and turns it into a byte offset: in a picture 128 wide, dot
      // (0, 0) lands at (32 * 128 + 32) * 3 = 12384.
      const at = ((y + margin) * size.width + x + margin) * 3;
      if (isInk) pixels.fill(0, at, at + 3);
    }
  }
  return decodeQR({ ...size, data: pixels });
}

test("a discounted bill is split over a transfer, a gift card and cash", async ({
  device,
  restaurant,
  server,
  printer,
}) => {
  const { page } = device;
  // The drawer needs two things: this setting of the branch and the switch on the device, which is
  // turned on further down.
  server.edit(DEMO.organizationId, ({ ticketSettings }) => {
    ticketSettings.push({
      scopeType: "branch",
      scopeId: DEMO.branchId,
      settings: { receipt: { openDrawerOnCash: true } },
    });
  });
  // A second device, signed in before the bill exists, so that the end of the test can show the
  // payment reaching it through the server.
  const other = await restaurant.startDevice("barra");
  await signInAs(other, server, "server");
  await startShift(device, server);
  await press(page, "Volver a Caja");
  await page.getByRole("switch", { name: "Este equipo abre el cajón" }).click();
  // The card is brought down to $60 so that it cannot cover the guacamole's $95 and a balance of
  // $35 stays on that line.
  await device.sql("UPDATE gift_cards SET current_balance = 6000, sync_status = 'pending' RETURNING id");
  await serveAndCharge(page, "4", "Tacos al pastor", "Guacamole", "Queso fundido", "Agua de horchata");

  // The second click must not take another 10% off, nor undo the first: 330 less 33 is 297.
  await button(page, "Aplicar Vecinos 10%").dblclick();
  await expect(card(page, "Saldo pendiente")).toContainText("$297");
  await selectLines(page, "1x Tacos al pastor");
  await pay(page, { method: "Transferencia", reference: "SPEI 4471" });
  await expect(billLine(page, "1x Tacos al pastor")).toContainText("Pagado $85");
  await selectLines(page, "1x Guacamole");
  await pay(page, { method: "Gift card" });
  await expect(billLine(page, "1x Guacamole")).toContainText("Saldo $35");

  // After 85 by transfer and 60 by card, 152 of the 297 are left. The tip is 18.50, 10% of the 185
  // still open before the discount, so 170.50 is due and 100 falls 70.50 short.
  await preparePayment(page, { tip: "10%", received: "100" });
  await expectText(page, "Faltan $70.50 — el efectivo recibido no cubre el total.");
  await expect(button(page, "Confirmar pago")).toBeDisabled();
  await page.getByRole("button", { name: "Exacto" }).click();
  await expect(page.getByLabel("Otro monto")).toHaveValue("170.50");
  await press(page, "$200");
  // A double click may book one payment only; the three rows below confirm it. The change is 200 -
  // 170.50 = 29.50.
  await button(page, "Confirmar pago").dblclick();
  await expect(card(page, "Resumen del cobro")).toContainText("Cambio entregado$29.50");

  // The amount of a payment includes its tip, so the cash row holds 15200 + 1850. The gift card
  // gave what it had and no more.
  expect(await device.sql("SELECT method, amount, external_reference FROM payments ORDER BY rowid")).toEqual([
    { method: "transfer", amount: 8500, external_reference: "SPEI 4471" },
    { method: "gift_card", amount: 6000, external_reference: DEMO.giftCardCode },
    { method: "cash", amount: 17050, external_reference: null },
  ]);
  // One pulse over everything printed: the transfer and the gift card leave the drawer shut.
  await expect
    .poll(async () => (await printer.texts()).filter((text) => text.includes("drawer pulse")))
    .toHaveLength(1);

  await press(page, "Imprimir ticket");
  await expect(page.getByText("Ticket enviado a la impresora.", { exact: true })).toBeVisible();
  expect((await printer.texts()).at(-1)).toMatch(/PROPINA: +\$18\.50/);
  const qr = (await printer.tickets()).at(-1)?.images.at(-1);
  // If neither the code nor the link existed, undefined would be compared with "a link" and fail,
  // instead of two missing values passing as equal.
  expect(qr && scan(qr)).toBe(selfInvoiceLinks(organizationOf(server))[0]?.publicUrl ?? "a link");

  await press(page, "Listo");
  await expect(heading(page, "Servicio")).toBeVisible();
  // Order and table are read in one row, so a paid bill whose table is still taken does not pass.
  // The total is 29700 plus the tip of 1850.
  const bill =
    "SELECT o.status, o.total, t.status AS tableStatus FROM orders o JOIN dining_tables t ON t.id = o.table_id";
  for (const each of [device, other]) {
    await expect
      .poll(() => each.sql(bill), WITHIN_A_RUN)
      .toEqual([{ status: "paid", total: 31550, tableStatus: "free" }]);
  }
});

test("a terminal payment goes from pending to paid, and says so when it cannot be booked", async ({
  device,
  server,
}) => {
  const { page } = device;
  const terminals = await openBillWithSlowTerminals(device, server);

  // A double click opens the payment step and no more.
  await button(page, "Cobrar saldo").dblclick({ delay: 80 });
  await press(page, "Volver a Revisar");
  await preparePayment(page, { method: "Terminal Clip", tip: "10%" });
  await expectText(page, "resultado confirmado por Clip.");

  // No card is charged for a bill that has changed behind the screen.
  await device.sql("UPDATE order_lines SET unit_price = 8000, revision = revision + 1 RETURNING id");
  // The price was changed in the table after the payment step had been prepared. The charge must
  // be refused before it gets to the terminal, and the balance read again as $80.
  await press(page, "Confirmar pago");
  await expectText(page, "La cuenta cambio. Revisa el saldo antes de cobrar.");
  await expect(card(page, "Saldo pendiente")).toContainText("$80");
  await press(page, "Cobrar saldo");
  await button(page, "Confirmar pago").dblclick();
  await expect(paymentRow(page, "Terminal integrada")).toContainText("pendiente");
  await expect(paymentRow(page, "Terminal integrada")).toBeInViewport();
  // One charge in spite of the double click and the refusal before it. It holds 8000 for the bill
  // and 800 for the tip, which was chosen before the price changed and has been kept.
  expect(terminals.charges).toMatchObject([{ amountCents: 8800, tipAmountCents: 800 }]);

  // The shift's own upload has to be over before the row is rewritten, or its end could overlap
  // with the edit that follows.
  await expect
    .poll(() => device.sql("SELECT sync_status FROM cash_shifts"))
    .toEqual([{ sync_status: "synced" }]);
  // A shift opened years ago makes the app ask what to do with it, and until that is answered the
  // payment cannot be booked.
  await device.sql(
    "UPDATE cash_shifts SET opened_at = '2020-01-01T18:00:00.000Z', sync_status = 'pending' RETURNING id",
  );
  // The terminal settles while the old shift stands in the way. Once the manager has let the shift
  // go on, coming back to the table must find the payment booked, with a single row for it.
  for (const charge of terminals.charges) charge.status = "paid";
  await press(page, "Resolver turno pendiente", "Continuar en el turno de ayer");
  await page.getByLabel("Motivo").fill("Turno largo");
  await press(page, "Continuar con autorización");
  await chargeTable(page, "4");

  await expect(heading(page, "Pago registrado")).toBeVisible();
  await expectText(page, "$88");
  await expect(card(page, "Resumen del cobro")).toContainText("Terminal integrada");
  expect(await device.sql("SELECT amount, status FROM payments")).toEqual([
    { amount: 8800, status: "approved" },
  ]);

  // Without a connection the ticket still prints, but the self-invoice code is left out, and the
  // message has to say so.
  await device.goOffline();
  await press(page, "Imprimir ticket");
  await expectText(page, "Ticket enviado a la impresora. Salió sin QR de autofactura");
});

test("what three bills received too much is told at each step, and given back before the corte", async ({
  device,
  server,
}) => {
  const { page } = device;
  // Matches the closed bill by its table and by the note on the excess, so the press also proves
  // that the list tells of it.
  const openOverpaid = (table: string) =>
    page.getByRole("button", { name: new RegExp(`Mesa ${table} .*Recibió .* de más`) }).click();
  const terminals = await openBillWithSlowTerminals(device, server);

  // The terminal's 85 is still pending when the same bill is paid in cash. Once the terminal
  // settles as well, the bill has received 85 twice. The change of 15 belongs to the cash alone.
  await pay(page, { method: "Terminal Clip" });
  await expect(paymentRow(page, "Terminal integrada")).toContainText("pendiente");
  await pay(page, { received: "100" });
  for (const charge of terminals.charges) charge.status = "paid";
  await expectText(page, "Se recibieron $85 de más.");
  await expect(card(page, "Resumen del cobro")).toContainText("Cambio entregado$15");
  await press(page, "Listo");

  await serveAndCharge(page, "6", "Queso fundido");
  // 30 of the 110 are paid, with 20 in change, which leaves 80. The full discount then brings the
  // bill down to nothing, and the 30 become too much.
  await pay(page, { amount: "30", received: "50" });
  await expect(card(page, "Cambio a entregar")).toContainText("$20");
  await press(page, "Volver a Cuenta", "Cobrar · $80");
  await discountBill(page, "100%", "Cortesía");
  await expect(shown(page, /Se recibieron \$30 de más/)).toBeInViewport();
  await press(page, "Volver a Cuenta");

  await serveAndCharge(page, "5", "Guacamole");
  await payAndLeave(page);
  await openClosedBill(page, "5");
  // A third way to the same end: 95 paid in full, then 10% taken off after reopening, which leaves
  // 9.50 over. There is nothing left to collect, so the button is disabled.
  await press(page, "Reabrir cuenta");
  await confirmWithReason(page, "Faltó su descuento");
  await press(page, "Aplicar Vecinos 10%");
  await expectText(page, "Se recibieron $9.50 de más.");
  await expect(button(page, "Cobrar saldo")).toBeDisabled();
  await press(page, "Volver a Cuenta");

  await openRegister(page);
  await selectCashTab(page, "Corte");
  // 85 + 30 + 9.50.
  await expectText(page, "3 cuentas recibieron $124.50 de más.");
  await openClosedBills(page);
  await openOverpaid("4");
  // Annulling changes the books here; the money on the card has to be returned at the terminal,
  // and the sheet must remind the cashier of it.
  await press(paymentRow(page, "Terminal integrada"), "Anular");
  await expect(sheet(page, "Anular pago")).toContainText("Haz también la devolución en la terminal.");
  await confirmWithReason(page, "Cobro doble");
  await expect(paymentRow(page, "Terminal integrada")).toContainText("cancelado");
  await press(page, "Volver a Cuenta");
  await openOverpaid("6");
  await annulPayment(page, "Efectivo", "Cortesía");
  await expect(paymentRow(page, "Efectivo")).toContainText("cancelado");
  await press(page, "Volver a Cuenta");
  await openOverpaid("5");
  // The 95 go back and the discounted 85.50 are paid anew.
  await annulPayment(page, "Efectivo", "Descuento");
  await payAndLeave(page);

  await openRegister(page);
  // The drawer should hold the opening 1000, the 85 of table 4 and the 85.50 of table 5; what
  // table 6 paid went back out. The decimal comma is accepted as typed.
  await countCash(page, "1170,50");
  await expect(card(page, "Resultado del conteo")).toContainText("Cuadra$0");
  await expect(shown(page, /de más/)).toHaveCount(0);
  await press(page, "Cerrar corte");
  await expect
    .poll(() => device.sql("SELECT status, difference FROM cash_shifts"))
    .toEqual([{ status: "closed", difference: 0 }]);
});

test("a takeout is sent before it is charged, and its declined card is annulled once it has left", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const order = orderScreen(page);
  // Leaves the card charge without an answer, as the test needs it to stay pending after the
  // takeout has left.
  cardTerminals(organizationOf(server)).customer = "waits";
  await startShift(device, server);
  await pedidosOf(page).startTakeout();
  for (const product of ["Tacos al pastor", "Guacamole", "Refresco"]) await order.add(product);
  await order.charge();

  await press(page, "Cobrar saldo");
  // Three products are on the order but two count as unsent: the soft drink is not among the
  // dishes for the kitchen.
  await expect(page.getByRole("alertdialog")).toContainText("Hay 2 platillos sin enviar");
  // Both ways out of the warning are tried. Going back sends nothing, and neither does charging
  // without sending, as the empty ticket table shows; only the next choice prints.
  await press(page, "Volver", "Cobrar saldo", "Cobrar sin enviar", "Volver a Revisar");
  expect(await device.sql("SELECT id FROM kitchen_tickets")).toEqual([]);
  await press(page, "Cobrar saldo", "Enviar y cobrar", "Volver a Revisar");
  await expect.poll(printer.texts).toContainEqual(expect.stringContaining("1 x Tacos al pastor"));

  // This dish has already been sent, so taking it off the bill must also print a cancellation for
  // the kitchen.
  await press(billLine(page, "1x Guacamole"), "Cancelar");
  await card(page, "Cancelar línea").getByLabel("Motivo").fill("Ya no lo quiso");
  await press(page, "No se preparó", "Cancelar línea");
  await expectText(page, "Se mando comanda de CANCELADO a cocina.");
  await expect.poll(printer.texts).toContainEqual(expect.stringMatching(/CANCELADO.*Guacamole/s));

  await pay(page, { method: "Terminal Clip", tip: "10%" });
  await expect(card(page, "Pagos registrados")).toContainText("Si fue rechazado, anúlalo");
  // The card has not answered, so the bill is paid in cash instead, without a tip. The reminder to
  // annul the card payment has to outlast the sale.
  await pay(page, { tip: "Sin propina" });
  await expectText(page, "Si fue rechazado, anúlalo");
  await press(page, "Ver pagos");
  await expect(paymentRow(page, "Terminal integrada")).toBeInViewport();

  await signInAs(device, server, "manager");
  await openClosedBills(page);
  await page.getByRole("button", { name: /Para llevar #001.*Terminal pendiente/ }).click();
  await annulPayment(page, "Terminal integrada", "Rechazada");
  await expect(paymentRow(page, "Terminal integrada")).toContainText("cancelado");
  await press(page, "Volver a Cuenta");
  await expectText(page, "Sin mesas cerradas");
  // The two tables are joined without a condition, so a single row means one order and one cash
  // movement. The movement covers the total exactly, and the tip of the annulled card has left no
  // trace.
  expect(
    await device.sql("SELECT status, tip, total - amount AS missing FROM orders, cash_movements"),
  ).toEqual([{ status: "paid", tip: 0, missing: 0 }]);
});

test("a takeout with a deposit keeps its dishes, and can still be sent", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const order = orderScreen(page);
  await startShift(device, server);
  await pedidosOf(page).startTakeout();
  for (const product of ["Guacamole", "Guacamole"]) await order.add(product);
  await order.charge();
  await press(page, "Cobrar saldo");
  await expect(page.getByRole("alertdialog")).toContainText("Con un anticipo se pueden enviar después");
  await press(page, "Cobrar sin enviar");
  // The deposit of 95 is half of the 190 for two. With money on the line its quantity can no
  // longer go down, but the dishes can still be sent.
  await page.getByLabel("Monto a registrar").fill("95");
  await press(page, "Confirmar pago");

  const line = billLine(page, "2x Guacamole");
  await expect(line).toContainText("Pagado $95");
  await expect(line.getByRole("button", { name: "Disminuir" })).toBeDisabled();
  await press(page, "Volver a Cuenta");
  await order.send();
  await expect.poll(printer.texts).toContainEqual(expect.stringContaining("2 x Guacamole"));
});

test("a pending terminal payment asks for the PIN once the session has ended, and is booked after it", async ({
  device,
  server,
}) => {
  const { page } = device;
  const terminals = await openBillWithSlowTerminals(device, server);
  await pay(page, { method: "Terminal Clip" });
  await expect(paymentRow(page, "Terminal integrada")).toContainText("pendiente");

  // A single 401 on the sync is enough to end the session while the terminal is still waiting.
  server.faults.fail("GET /v1/sync/materialized-records", { status: 401 });
  await expect(shown(page, /vuelve a ingresar tu PIN/)).toBeInViewport(WITHIN_A_RUN);
  // The card is accepted while nobody is signed in, so the payment can only be booked after the
  // PIN, when the table is opened again.
  for (const charge of terminals.charges) charge.status = "paid";
  await signInAs(device, server, "manager");
  await chargeTable(page, "4");
  await expect(heading(page, "Pago registrado")).toBeVisible();
});

test("a charge that could not be stored outlives a power cut, and is booked under an open PIN prompt", async ({
  device,
  server,
}) => {
  const { page } = device;
  const terminals = await openBillWithSlowTerminals(device, server);
  await preparePayment(page, { method: "Terminal Clip" });
  // Makes the device's database refuse new payments after the terminal has taken the charge. A
  // temporary trigger lives only as long as its connection, so it is gone after the restart.
  await page.evaluate(() =>
    window.tolmarDesktop?.db.execAsync(
      "CREATE TEMP TRIGGER broken BEFORE INSERT ON payments BEGIN SELECT RAISE(ABORT, 'Disco lleno'); END",
    ),
  );
  await press(page, "Confirmar pago");
  await expectText(page, "La terminal aceptó el cobro de $85");

  // The payment row was never written, so what comes back as pending has to have been stored
  // before, somewhere that survives the process being killed.
  await device.kill();
  await device.start();
  await signInAs(device, server, "cashier");
  await chargeTable(page, "4");
  await expect(paymentRow(page, "Terminal integrada")).toContainText("pendiente");

  await annulPayment(page, "Terminal integrada", "Tarda mucho");
  await expect(sheet(page, "Autorizar anulación de pago")).toBeVisible();
  // The terminal settles while the prompt to authorise the annulment is still open. The payment
  // must win: the ticket can be printed, and the row ends as approved instead of cancelled.
  for (const charge of terminals.charges) charge.status = "paid";
  await press(page, "Imprimir ticket");
  await expectText(page, "Ticket enviado a la impresora.");
  // Neither the failed insert nor the restart may charge the card a second time.
  expect(terminals.charges).toHaveLength(1);
  expect(await device.sql("SELECT amount, status FROM payments")).toEqual([
    { amount: 8500, status: "approved" },
  ]);
});

test("a cashier who has left a bill is told what then failed there", async ({ device, server, printer }) => {
  const { page } = device;
  // The title names the table, because the message appears when the cashier is no longer on that
  // bill.
  const told = page.getByRole("alertdialog", { name: /^Mesa 4 · Cuenta #/ });
  await openBillWithSlowTerminals(device, server);
  // The reply is held so that the cashier can leave with the charge under way. Stopping the server
  // then means the answer never comes, and the app cannot know whether the card was charged.
  const reply = server.faults.holdReply("POST /v1/clip/pinpad/orders");
  await preparePayment(page, { method: "Terminal Clip" });
  await press(page, "Confirmar pago");
  await reply.reached;
  await press(page, "Volver a Revisar", "Volver a Cuenta");
  await server.stop();
  await expect(told).toContainText("La terminal pudo haber cobrado.");
  await press(told, "Aceptar");

  // With the printer gone too, the ticket fails after "Listo" has closed the bill, so the message
  // has to find the cashier on another screen. The cash payment itself needs no server.
  await printer.stop();
  await floorOf(page).charge();
  await pay(page);
  await press(page, "Imprimir ticket", "Listo");
  await expect(told).toContainText("No se pudo imprimir el ticket");
});

test("a payment that a colleague has annulled meanwhile is refused, and shown as annulled", async ({
  device,
  server,
}) => {
  const { page } = device;
  await startShift(device, server);
  await serveAndCharge(page, "4", "Tacos al pastor");
  await pay(page, { amount: "40" });
  // Stands in for the colleague: the row changes underneath a screen that still offers to annul
  // it.
  await device.sql("UPDATE payments SET status = 'cancelled' RETURNING id");

  await annulPayment(page, "Efectivo", "Cobro doble");

  await expectText(page, "El pago ya esta cancelado.");
  await expect(paymentRow(page, "Efectivo")).toContainText("cancelado");
  // The 40 no longer count, so the whole 85 is due again.
  await expect(card(page, "Saldo pendiente")).toContainText("$85");
});

test("a closed bill's payment is annulled, and paying again earns its points once", async ({
  device,
  server,
}) => {
  const { page } = device;
  // One customer and one gift card make one row, so points and balance are compared as of the same
  // moment.
  const balances = () =>
    device.sql(
      `SELECT points_balance AS points, current_balance AS giftCard
       FROM customer_loyalty_accounts, gift_cards WHERE customer_loyalty_accounts.customer_id = ?`,
      demoId("customer", "Ana Torres"),
    );
  await startShift(device, server);
  await serveAndCharge(page, "4", "Tacos al pastor");
  await page.getByRole("button", { name: "Ana Torres 120 pts" }).click();
  await payAndLeave(page, { method: "Gift card" });
  // The 85 earn 8 points on top of 120, and 8500 cents leave the card's 50000.
  expect(await balances()).toEqual([{ points: 128, giftCard: 41500 }]);

  await openModule(page, "Cobros cerrados");
  // A cashier's PIN is valid but lacks the rank for this module, and the message names the roles
  // that have it.
  await page.getByLabel("PIN autorizador").fill(DEMO_STAFF.cashier.pin);
  await press(page, "Entrar");
  await expectText(page, "Esta acción requiere autorización de Propietario, Administrador o Gerente.");
  await openClosedBill(page, "4");
  await expect(button(page, "Cobrar saldo")).toBeDisabled();
  await expect(button(page, "Aplicar Vecinos 10%")).toBeDisabled();

  // Annulling has to undo both effects of the payment: the points go back to 120 and the card to
  // 50000.
  await annulPayment(page, "Gift card", "Tarjeta equivocada");
  await expect(paymentRow(page, "Gift card")).toContainText("cancelado");
  expect(await balances()).toEqual([{ points: 120, giftCard: 50000 }]);

  await pay(page);
  // One entry of 8 points, although the bill was paid twice: the annulled payment must not leave
  // its own beside it.
  await expect
    .poll(() => device.sql("SELECT points_delta, sync_status FROM loyalty_ledger"), WITHIN_A_RUN)
    .toEqual([{ points_delta: 8, sync_status: "synced" }]);
  expect(await balances()).toEqual([{ points: 128, giftCard: 50000 }]);
  // The annulled sale stays in the books with a refund after it, rather than being deleted.
  expect(await device.sql("SELECT type, method FROM cash_movements ORDER BY rowid")).toEqual([
    { type: "sale", method: "gift_card" },
    { type: "refund", method: "gift_card" },
    { type: "sale", method: "cash" },
  ]);
});

test("a waiter needs a manager to cancel a line and give the rest away, and the bill then closes", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  // No shift is opened in this test, so taking money is refused, while cancelling and giving away
  // are still possible with a manager's PIN.
  await signInAs(device, server, "server");
  await serveAndCharge(page, "4", "Queso fundido", "Guacamole");
  await press(page, "Cobrar saldo");
  await expectText(page, "Abre caja antes de registrar cobros.");

  await press(billLine(page, "1x Guacamole"), "Cancelar");
  await card(page, "Cancelar línea").getByLabel("Motivo").fill("Llegó frío");
  await press(page, "Sí, ya se preparó", "Cancelar línea");
  await authorizeAs(page, "manager");
  await expect(billLine(page, "1x Guacamole")).toContainText("Cancelada");

  await discountBill(page, "100%", "Cortesía");
  // Closing the PIN prompt must not lose the discount behind it. The 110 are the cheese alone, as
  // the guacamole has just been cancelled.
  await press(sheet(page, "Autorizar descuento"), "Cancelar");
  await expect(sheet(page, "Descuento de cuenta")).toContainText("descuento a aplicar $110");
  await press(page, "Guardar descuento");
  // A press on a button that isn't ready leaves the keys to the PIN.
  await sheet(page, "Autorizar descuento").getByRole("button", { name: "Autorizar" }).click({ force: true });
  // The keys go to whatever has the focus, so the PIN arrives only if the forced press on the
  // button has not taken it away from the field.
  await page.keyboard.type(DEMO_STAFF.manager.pin);
  await page.keyboard.press("Enter");
  // With nothing left to pay the bill closes without a payment, and therefore without an open
  // shift.
  await press(page, "Cerrar cuenta");
  await expect(heading(page, "Cuenta cerrada")).toBeVisible();
  expect(await device.sql("SELECT status, total FROM orders")).toEqual([{ status: "paid", total: 0 }]);

  await signInAs(device, server, "manager");
  await openClosedBill(page, "4");
  await press(page, "Reimprimir ticket");
  await confirmWithReason(page, "Lo pidió el cliente");
  await expectText(page, "Ticket enviado a la impresora.");
  expect((await printer.texts()).at(-1)).toContain("Queso fundido");
  await press(page, "Reabrir cuenta");
  await confirmWithReason(page, "Faltó un postre");
  // A reopened bill of zero can be closed again straight away.
  await expect(button(page, "Cerrar cuenta")).toBeEnabled();
});
