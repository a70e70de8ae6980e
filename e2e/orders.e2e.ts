/*
 * Drives orders through the app in a browser and checks the outcome on the screen, on the printer
 * and in the device's own database. Drivers press the buttons, while SQL reads show what no screen
 * tells, such as who is on record for a change. sendTable takes a table to a sent order and stays
 * on the order screen, so a test has to leave that screen before it seats another table. Where two
 * devices take part, one has to poll for what the other did, because it arrives with a delay.
 */
import { expect, type Page } from "@playwright/test";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { press, sheet } from "./drivers/backoffice.ts";
import { openShift } from "./drivers/cash.ts";
import { floorOf } from "./drivers/floor.ts";
import { openHub } from "./drivers/frame.ts";
import { authorizeAs, signInAs } from "./drivers/identity.ts";
import { kitchenDisplay } from "./drivers/kitchen.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import type { Device } from "./support/device.ts";
import { test, WITHIN_A_RUN } from "./support/test.ts";

/** Seats a party, sends its products and stays on the order screen. */
async function sendTable(page: Page, table: string, ...products: string[]): Promise<void> {
  const order = orderScreen(page);
  await floorOf(page).startOrder(table);
  // One after another, since every add works on the same page and parallel ones would press into
  // each other's sheets.
  for (const product of products) await order.add(product);
  await order.send();
}

/**
 * Reads the audit entries whose action begins with "order.", in the order they were written. Tests
 * compare the whole list, so an extra or missing entry fails them as much as a wrong actor does.
 */
function orderAuditOf(device: Device) {
  return device.sql(
    "SELECT action, actor_user_id AS actor FROM audit_events WHERE action LIKE 'order.%' ORDER BY rowid",
  );
}

test("a table's order reaches the printers and another device's display, which serves it", async ({
  restaurant,
  device,
  server,
  printer,
}) => {
  // The display gets a device of its own, so the tickets can reach it only by way of the server,
  // not through a shared database.
  const pass = await restaurant.startDevice("cocina");
  await signInAs(pass, server, "kitchen_manager");
  await signInAs(device, server, "server");
  const order = orderScreen(device.page);
  const kitchen = kitchenDisplay(pass.page);
  // An empty display is the starting point: the three tickets counted later can then come only
  // from this order.
  await expect(pass.page.getByText("Sin comandas pendientes")).toBeVisible();

  await floorOf(device.page).startOrder("4", { guests: 3 });
  await order.add("Tacos al pastor");
  // The same dish is pressed twice on purpose: the printout has to join both into "2 x Tacos al
  // pastor", while the bar still counts two products.
  await order.add("Tacos al pastor");
  await order.add("Gringa", ["Bistec", "Con queso"], "Bien dorada");
  await order.add("Combo taquero", ["Tacos de carnitas", "Refresco"]);
  await order.add("Guacamole");
  await order.add("Agua de horchata");
  // The bar counts units, not lines: 2 tacos, 1 gringa, 1 combo, 1 guacamole and 1 horchata make
  // 6. The count and the sum touch in the pattern because the text of neighbouring elements is
  // read without a space between them.
  await expect(order.bar).toContainText(/6 prod\.\$533/);
  await order.send();

  // Printing goes on after the send has returned, so the count is polled first and the texts are
  // compared once all three are there. Their order is left open by arrayContaining, and the s flag
  // lets a pattern run across the line breaks of a printout.
  await expect.poll(printer.texts).toHaveLength(3);
  expect(await printer.texts()).toEqual(
    expect.arrayContaining([
      expect.stringMatching(/2 x Tacos al pastor.*Gringa.*Bistec.*Bien dorada.*Combo taquero.*carnitas/is),
      expect.stringContaining("1 x Guacamole"),
      expect.stringContaining("1 x Agua de horchata"),
    ]),
  );
  await expect(kitchen.tickets).toHaveCount(3);
  await expect(kitchen.ticket("Mesa 4", "Gringa")).toContainText(/Diego.*Bistec · Con queso.*Bien dorada/);
  // Sent but unserved dishes keep the bill from being charged. The same button is checked again
  // below, once the kitchen has served everything.
  await expect(order.bar.getByRole("button", { name: "Cobrar" })).toBeDisabled();

  for (const dish of ["Guacamole", "Gringa", "Agua de horchata"]) await kitchen.serve("Mesa 4", dish);
  // The dishes were served on the other device, and the news has to travel through the server to
  // this one, hence a whole minute instead of the usual wait.
  await expect(order.bar).toContainText("Servida", { timeout: 60_000 });
  await expect(order.bar.getByRole("button", { name: "Cobrar" })).toBeEnabled();
  // Without a WHERE, the comparison also proves that there is just one order. Amounts are stored
  // in cents: 53_300 is the $533 of the bar.
  expect(await device.sql("SELECT guest_count, total FROM orders")).toEqual([
    { guest_count: 3, total: 53_300 },
  ]);
});

test("a waiter corrects one sent line and cancels another with a manager's PIN", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const order = orderScreen(page);
  await signInAs(device, server, "server");
  await sendTable(page, "2", "Pozole chico", "Quesadilla");
  // A product's sizes arrive with the first sync run after a sign-in.
  await expect
    .poll(() => device.sql("SELECT id FROM menu_items WHERE variant_label = 'Chico'"))
    .not.toEqual([]);

  // The reason is a single space, which has to count as none: the sheet stays open with its
  // message and the size already chosen, and only the reason is filled in afterwards.
  await order.correctLine("Pozole chico", ["Grande"], " ");
  const correction = sheet(page, "Corregir Pozole chico");
  await expect(correction).toContainText("Escribe el motivo de la correccion.");
  await correction.getByRole("textbox").fill("Lo pidió grande");
  await press(correction, "Guardar corrección");
  // Closing the prompt brings the sheet back as it was.
  await press(sheet(page, "Autorizar cancelación"), "Cancelar");
  // Saved a second time without typing anything, which works only if the size and the reason
  // outlived the cancelled authorization.
  await press(correction, "Guardar corrección");
  await authorizeAs(page, "manager");
  await expect(order.account).toContainText(
    "Linea corregida: Pozole chico -> Pozole grande. Se mando comanda de CAMBIO a cocina.",
  );

  await order.cancelLine("Quesadilla", "Se arrepintió");
  // A cashier's PIN is refused without closing the dialog, so the manager's goes into the same
  // one. The refused try must leave no trace in the audit list checked below.
  await authorizeAs(page, "cashier");
  await expect(page.getByRole("dialog")).toContainText("requiere autorización");
  await authorizeAs(page, "manager");
  await expect(order.account).toContainText(
    "Producto cancelado y auditado. Se mando comanda de CANCELADO a cocina.",
  );
  await expect(order.line("Quesadilla")).toContainText("Motivo: Se arrepintió");

  await press(order.account, "Imprimir cuenta");
  await expect(order.account).toContainText("Cuenta impresa en caja.");
  await expect(order.bar).toContainText("$145");
  // Here the order counts too: the first ticket, the change, the cancellation and then the bill. A
  // fifth printout would also fail the comparison.
  await expect
    .poll(printer.texts)
    .toEqual([
      expect.stringContaining("1 x Pozole chico"),
      expect.stringMatching(/CAMBIO.*Pozole grande/s),
      expect.stringMatching(/CANCELADO.*Quesadilla/s),
      expect.stringContaining("145"),
    ]);
  // The actor is the manager who gave the PIN, not the server who is signed in and pressed the
  // buttons.
  expect(await orderAuditOf(device)).toEqual([
    { action: "order.line.corrected", actor: "user_manager" },
    { action: "order.line.cancelled", actor: "user_manager" },
  ]);

  // The account closes with its last dish, and so can't be what tells of it.
  await order.cancelLine("Pozole grande", "Se fueron");
  await authorizeAs(page, "manager");
  await expect(order.account).toBeHidden();
  await expect(page.getByText("Producto cancelado y auditado.")).toBeVisible();
});

test("a bill is moved, merged and handed over with nothing reprinted", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const order = orderScreen(page);
  await signInAs(device, server, "server");
  await sendTable(page, "1", "Tacos al pastor");
  // Table 1 is left behind with its bill, while table 2 stays open below, since the table actions
  // work on the bill that is on the screen.
  await order.leave();
  await sendTable(page, "2", "Limonada");

  await order.tableAction("Cambiar de mesa", "Mesa T1");
  await expect(page.getByText("Cuenta pasada a la Mesa T1")).toBeVisible();

  // The bill on the screen, by now at T1, goes into that of table 1, which is the one that
  // remains.
  await order.tableAction("Juntar con otra mesa", "Mesa 1");
  await press(page.getByRole("alertdialog", { name: "Juntar Mesa T1 con Mesa 1" }), "Juntar");
  await expect(page.getByText("Mesas juntadas en la Mesa 1")).toBeVisible();
  await expect(order.bar).toContainText(/2 prod\.\$127/);

  await order.tableAction("Pasar a otro mesero", "Marisol Vega");
  // The server's own PIN isn't enough for handing a bill over. The sheet stays open after the
  // refusal and takes the admin's.
  await authorizeAs(page, "server");
  await expect(sheet(page, "Pasar a otro mesero")).toContainText("requiere autorización");
  await authorizeAs(page, "admin");
  await expect(page.getByText("Cuenta pasada a Marisol Vega")).toBeVisible();

  // One printout for each of the two sends. Moving, merging and handing over must add none, as the
  // kitchen already has these dishes.
  expect(await printer.texts()).toHaveLength(2);
  // Both the table first left and the one in between have to be free again, so only table 1 may
  // show up.
  expect(await device.sql("SELECT number FROM dining_tables WHERE status <> 'free'")).toEqual([
    { number: "1" },
  ]);
  // toMatchObject still wants exactly three entries, but looks only at the fields given: the
  // action of the move is left open. The last one carries the admin who authorized it, not the
  // server.
  expect(await orderAuditOf(device)).toMatchObject([
    { actor: "user_server" },
    { action: "order.merged", actor: "user_server" },
    { action: "order.waiter.transferred", actor: "user_admin" },
  ]);
});

test("unsent lines are edited freely, guarded on leaving, and sent with no internet or printer", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const order = orderScreen(page);
  await signInAs(device, server, "server");
  // Cut off only after the sign-in, and for the rest of the test: editing, sending and reading the
  // table again all have to work from the device alone.
  await Promise.all([device.goOffline(), printer.stop()]);
  await floorOf(page).startOrder("3");

  // The card is clicked directly, without the driver's add, to reach the sheet with nothing chosen
  // and see it refuse.
  await order.card("Gringa").click();
  await press(sheet(page, "Gringa"), "Agregar a la orden");
  await expect(sheet(page, "Gringa")).toContainText("Selecciona al menos 1 opción en Carne.");
  await press(sheet(page, "Gringa"), "Cerrar");

  await order.card("Combo taquero").click();
  const combo = sheet(page, "Combo taquero");
  await combo.getByRole("radio", { name: "Tacos al pastor" }).click();
  await combo.getByRole("radio", { name: "Agua de horchata" }).click();
  // The drink is switched off while its sheet is open, so the choice was valid when made and no
  // longer is when it is added. With these three items inactive, the whole group of drinks
  // disappears from the combo.
  await device.sql(
    "UPDATE menu_items SET active = 0 WHERE name IN ('Agua de horchata', 'Cerveza clara', 'Refresco') RETURNING id",
  );
  await press(combo, "Agregar a la orden");
  await expect(combo).toContainText("Una opción del combo ya no esta disponible.");
  await expect(combo.getByRole("region", { name: "Bebida" })).toBeHidden();
  await press(combo, "Cerrar");

  await order.add("Limonada");
  await press(page, "Editar comensales", "Un comensal más", "Guardar");
  // The line goes from 1 to 2, back to 1, and is then removed. It was the only one, so the account
  // and its bar close, and the order ends up as the cancelled one of 0 read at the end.
  await press(await order.openAccount(), "Agregar uno", "Quitar uno", "Eliminar Limonada");
  await expect(order.account).toBeHidden();
  await expect(order.bar).toBeHidden();

  // Spaces around the word and capitals mustn't matter. The hidden card on the next line shows
  // that the search does narrow the menu.
  await page.getByRole("searchbox", { name: "Buscar producto" }).fill(" FLAN ");
  await expect(order.card("Limonada")).toBeHidden();
  await order.add("Flan napolitano");
  // The guest added for the first order has to carry over to the one that this dish begins.
  await expect(page.getByRole("button", { name: "Editar comensales" })).toHaveText("5 comensales");

  await order.leave();
  const question = page.getByRole("alertdialog", { name: "Platillos sin enviar" });
  await expect(question).toContainText("Hay 1 platillo sin enviar a cocina.");
  await press(question, "Enviar a cocina");
  await press(page.getByRole("alertdialog", { name: "Comanda enviada" }), "Aceptar");
  // Sending from the question doesn't leave the screen by itself, so leaving is asked for again,
  // this time with nothing unsent to hold it back.
  await order.leave();
  await expect(floorOf(page).panel).toContainText("Flan napolitano");
  // Two rows come out of one visit: the order emptied before sending and the one begun with the
  // flan, at 6000 cents. Both have 5 guests.
  expect(await device.sql("SELECT status, total, guest_count FROM orders ORDER BY rowid")).toEqual([
    { status: "cancelled", total: 0, guest_count: 5 },
    { status: "sent", total: 6000, guest_count: 5 },
  ]);
});

test("what replaces a table's only dish is for the same guests and waiter, on every screen", async ({
  restaurant,
  device,
  server,
}) => {
  const office = await restaurant.startDevice();
  await Promise.all([signInAs(device, server, "server"), signInAs(office, server, "manager")]);
  const floor = floorOf(device.page);
  const order = orderScreen(office.page);
  // Sorted by opening time and not by rowid, because the same query runs on two databases, which
  // may have stored the rows in a different order.
  const bills = (on: Device) =>
    on.sql("SELECT status, guest_count, opened_by_user_id AS waiter FROM orders ORDER BY opened_at");
  const party = { guest_count: 3, waiter: "user_server" };
  await floor.openTable("4", { guests: 3 });
  await floor.add("Limonada");
  await floor.send();
  // The office can't work on the bill before it has arrived there, so this wait comes before its
  // first step.
  await expect.poll(() => bills(office), WITHIN_A_RUN).toEqual([{ ...party, status: "sent" }]);

  await floorOf(office.page).open();
  await floorOf(office.page).selectTable("4");
  await floorOf(office.page).openFullAccount();
  // Cancelling the only dish ends the order, and the next dish begins another at the same table.
  // It has to keep the 3 guests and the server as its waiter, although a manager on another device
  // adds it. No PIN is asked for, as the manager is signed in.
  await order.cancelLine("Limonada", "Era flan");
  await order.add("Flan napolitano");
  await order.send();
  await order.cancelLine("Flan napolitano", "Era guacamole");
  const cancelled = [
    { ...party, status: "cancelled" },
    { ...party, status: "cancelled" },
  ];
  // The first device must know of both cancellations before it adds a dish, or it would still add
  // to an order that has ended.
  await expect.poll(() => bills(device), WITHIN_A_RUN).toEqual(cancelled);

  await floor.add("Guacamole");
  // The third order is "open" and not "sent", because the guacamole hasn't gone to the kitchen.
  expect(await bills(device)).toEqual([...cancelled, { ...party, status: "open" }]);
});

test("a cashier may open a table's order but not add to it", async ({ device, server }) => {
  const { page } = device;
  const floor = floorOf(page);
  const order = orderScreen(page);
  await signInAs(device, server, "server");
  await sendTable(page, "5", "Quesadilla");

  // The cashier takes over the same device, so the table's order is already there and only the
  // role differs.
  await signInAs(device, server, "cashier");
  await floor.open();
  await floor.selectTable("5");
  await floor.openFullAccount();
  await expect(page.getByText("Modo cobro")).toBeVisible();
  await expect(order.card("Quesadilla")).toBeDisabled();
  await expect(await order.openAccount()).toContainText("Quesadilla");
  await expect(order.account.getByRole("button", { name: "Cambiar de mesa" })).toBeHidden();
});

test("the orders tab shows its lists after each takeout, also when they begin to scroll", async ({
  device,
  server,
}) => {
  const { page } = device;
  const pedidos = pedidosOf(page);
  const order = orderScreen(page);
  await signInAs(device, server, "cashier");
  await openShift(page, "1000");
  // The folios count up from #001 in a new database, so each round knows the row it has to find.
  // Six takeouts are enough to take the list past the height where it begins to scroll.
  for (const folio of ["#001", "#002", "#003", "#004", "#005", "#006"]) {
    await pedidos.startTakeout();
    await order.add("Guacamole");
    await order.send();
    await order.leave();
    // Nothing may ask the page meanwhile, since that alone can bring the lists back.
    await page.waitForTimeout(900);
    // isVisible answers at once with what is there now. toBeVisible would keep asking until the
    // row appeared, and so hide the very failure looked for.
    expect(await pedidos.row(folio).isVisible()).toBe(true);
  }
});

test("the kitchen display still shows its tickets after others have been served at their table", async ({
  device,
  server,
}) => {
  const { page } = device;
  const order = orderScreen(page);
  const floor = floorOf(page);
  const kitchen = kitchenDisplay(page);
  await signInAs(device, server, "manager");
  // Table 8 is never served, so its ticket has to be on the display in every round, whatever
  // happens to those of table 1.
  await sendTable(page, "8", "Guacamole");
  await order.leave();
  await sendTable(page, "1", "Limonada");
  // Each round starts on the order screen with a limonada just sent, which is also how it ends:
  // the dish sent at the bottom is the ticket that the next round serves.
  for (let round = 1; round <= 3; round++) {
    await order.leave();
    await openHub(page, "Cocina");
    await expect(kitchen.ticket("Mesa 1", "Limonada")).toBeVisible();
    await floor.open();
    await floor.selectTable("1");
    await floor.openFullAccount();
    await press(order.bar, "Servir todo");
    await order.leave();
    await openHub(page, "Cocina");
    // Nothing may ask the page meanwhile, since that alone can bring the ticket back.
    await page.waitForTimeout(900);
    expect(await kitchen.ticket("Mesa 8", "Guacamole").isVisible()).toBe(true);
    await floor.open();
    // No table is picked here, since table 1 is still selected from earlier in the round.
    await floor.openFullAccount();
    await order.add("Limonada");
    await order.send();
  }
});

test("the kitchen readies line by line, recalls, and is alerted with the sound it chose", async ({
  device,
  server,
}) => {
  const { page } = device;
  const kitchen = kitchenDisplay(page);
  const tacos = kitchen.ticket("Mesa 6", "Tacos al pastor");
  const notice = page.getByRole("alert");
  await signInAs(device, server, "manager");
  await device.goOffline();
  await sendTable(page, "6", "Tacos al pastor", "Tacos de nopal", "Limonada");
  await orderScreen(page).leave();
  await page.getByRole("navigation").getByRole("tab", { name: "Cocina" }).click();

  await page.getByRole("button", { name: "Alertas KDS" }).click();
  // Listening starts before the press, as a response that came in between would be missed and the
  // wait would run out.
  const preview = page.waitForResponse("**/sounds/kds-alert-09.mp3");
  await press(sheet(page, "Alertas KDS"), "Sonido 9", "2", "Enorme", "Cerrar alertas KDS");
  expect((await preview).ok()).toBe(true);
  // In so narrow a column a dish's name and the place of its status don't fit side by side.
  await page.setViewportSize({ width: 1280, height: 720 });
  await expect(kitchen.tickets.getByText("Limonada", { exact: true })).toHaveCSS("height", "31px");

  await kitchen.filterBy("Cocina");
  // The order has dishes for two stations, and the filter leaves the ticket with the tacos. The
  // limonada belongs to the bar, stays unready and is needed for the late alert at the end.
  await expect(kitchen.tickets).toHaveCount(1);
  // The ticket counts as ready only with its last line. Both marks are needed before the notice
  // comes and the ticket leaves the station's view.
  await press(tacos, "Marcar Tacos al pastor como listo", "Marcar Tacos de nopal como listo");
  await expect(notice.filter({ hasText: "Mesa 6 lista en Cocina." })).toBeVisible();
  await expect(tacos).toBeHidden();

  await kitchen.filterBy("Expedidor");
  await kitchen.filterBy("En preparación");
  // The tacos are ready and the limonada hasn't been begun, so nothing is in preparation. The
  // message has to say that the filter hides other tickets, not that there are none.
  await expect(page.getByText("Hay otras pendientes.")).toBeVisible();
  await kitchen.filterBy("Todas");
  await press(tacos, "Marcar servido");
  await kitchen.filterBy("Recall");
  // A recalled ticket goes back to ready, not to the start, so its lines needn't be marked again.
  await press(tacos, "Regresar a listo");
  await expect(notice.filter({ hasText: "1 recall pendiente." })).toBeVisible();
  await expect(tacos).toContainText("Listos todos");

  // Moving the expected time five minutes back makes the ticket late at once, without a wait in
  // the test. Only the bar's ticket is changed, hence the 1 in the notice.
  const longAgo = new Date(Date.now() - 5 * MINUTE_MS).toISOString();
  await device.sql(
    "UPDATE kitchen_tickets SET expected_ready_at = ? WHERE station = 'bar' RETURNING id",
    longAgo,
  );
  await expect(notice.filter({ hasText: "1 comanda atrasada." })).toBeVisible();
  await expect(page.getByRole("button", { name: "Alertas KDS: Sonido 9 x2" })).toBeVisible();
});
