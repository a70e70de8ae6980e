import { expect } from "@playwright/test";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { placeDemoOnlineOrder } from "#dev/demo/onlineOrdering.ts";
import { putPlatformOrder } from "#dev/demo/platformOrders.ts";
import { addQrOrder, addWaiterCall } from "#dev/server/ordering/tableRequests.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { press, sheet } from "./drivers/backoffice.ts";
import { openShift } from "./drivers/cash.ts";
import { payAndLeave } from "./drivers/charge.ts";
import { countGuests, floorOf } from "./drivers/floor.ts";
import { shown } from "./drivers/frame.ts";
import { signInAs } from "./drivers/identity.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import { answerOnlineOrder, openStorefront } from "./drivers/publicOrdering.ts";
import type { Device } from "./support/device.ts";
import { test, WITHIN_A_RUN } from "./support/test.ts";

const TACOS = "Tacos al pastor";
const HORCHATA = "Agua de horchata";
/**
 * Handed to `fail` as it is, this spoils one call and the next goes through, which is how the
 * retries below succeed. Adding `times: Infinity` keeps the call failing until the faults are
 * cleared.
 */
const SERVER_DOWN = { status: 503, message: "Servidor en mantenimiento." } as const;

/**
 * Lists bills in the order they were opened. The inner join leaves out takeouts and deliveries,
 * which have no table. Totals are in hundredths, so $210 on the screen is 21000 here.
 */
const tableBills = (device: Device) =>
  device.sql(
    `SELECT t.number, o.status, o.guest_count, o.total
     FROM orders o JOIN dining_tables t ON t.id = o.table_id ORDER BY o.opened_at`,
  );

/**
 * Puts a guest's order for two tacos, $170, on the server. Tests keep the returned object and read
 * its `status` after the device has answered, so it has to be the server's live record and not a
 * copy.
 */
function orderFromTable(
  server: StandInServer,
  table: string,
  fields: { acceptanceMode?: "auto_append" } = {},
) {
  const lines = [{ menuItemId: demoId("item", TACOS), quantity: 2 }];
  return server.edit(DEMO.organizationId, (organization) =>
    addQrOrder(organization, { tableId: demoId("table", table), lines, ...fields }),
  );
}

test.describe("the tables tab", () => {
  test("a waiter works a table from the quick account, takes a call and hears of a silent printer", async ({
    device,
    server,
    printer,
  }) => {
    const { page } = device;
    const floor = floorOf(page);
    const call = server.edit(DEMO.organizationId, (organization) =>
      addWaiterCall(organization, { tableId: demoId("table", "7"), note: "Más salsa" }),
    );
    await signInAs(device, server, "server");

    await floor.selectTable("1");
    // Declining to give the number of guests must also drop the choice of table, so the panel asks
    // for one again.
    await press(sheet(page, "¿Cuántos comensales?"), "Cancelar");
    await expect(floor.panel).toContainText("Elige una mesa");

    await floor.openTable("4", { guests: 3 });
    // Three taps on the tacos less one leave two, and the soft drink is removed altogether: 2 ×
    // $85 = $170. The name is compared whole, so the "Sin enviar" ending must be there before the
    // send and gone after it.
    await floor.add(TACOS, TACOS, TACOS, "Refresco");
    await press(floor.line(TACOS), "Quitar uno");
    await press(floor.panel, "Eliminar Refresco");
    await expect(floor.table("4")).toHaveAccessibleName("Mesa 4 · $170 · Sin enviar");
    await floor.send();
    await expect(floor.table("4")).toHaveAccessibleName("Mesa 4 · $170");
    // Polled because the ticket may reach the printer after the screen has changed. The array has
    // one element, so a second ticket, or one for the removed soft drink, would fail. It also
    // makes sure the first ticket is out before the printer is stopped.
    await expect.poll(printer.texts).toEqual([expect.stringContaining(`2 x ${TACOS}`)]);

    await printer.stop();
    await floor.add(HORCHATA);
    await floor.send();
    const warning = page.getByRole("alertdialog", { name: "Comanda enviada" });
    await expect(warning).toContainText("una impresora no respondio");
    await press(warning, "Aceptar");

    // Whoever has just chosen a table finds its dishes ready for his next tap.
    await floor.selectTable("1");
    await press(sheet(page, "¿Cuántos comensales?"), "Cancelar");
    await floor.selectTable("4");
    // `force` skips Playwright's wait for the button to be ready. The tap lands at once, as a
    // person's would, and must still count.
    await floor.line(HORCHATA).getByRole("button", { name: "Servido" }).click({ force: true });
    // The horchata is now served and the tacos are not, so the message speaks of one pending
    // product.
    await expect(floor.panel).toContainText("Marca como servido el producto pendiente antes de cobrar.");
    await floor.serveAll();
    // $170 of tacos and $40 of horchata. The dishes sent while the printer was silent are on the
    // bill like the others.
    await expect(floor.panel.getByRole("button", { name: "Cobrar · $210" })).toBeVisible();
    expect(await tableBills(device)).toMatchObject([{ number: "4", guest_count: 3, total: 21_000 }]);

    const calls = page.getByRole("region", { name: "Llamadas de mesa" });
    await press(calls.getByRole("region", { name: "Sin asignar" }), "Tomar");
    await expect(calls.getByRole("region", { name: "Para mi" })).toContainText("Tomada por ti");
    await press(calls, "Atendido");
    await expect(calls).toBeHidden();
    // `call` was created before sign-in. It shows the answer given on the device, and who gave it,
    // because the server changes that same object.
    expect(call).toMatchObject({ status: "acknowledged", claimedByUserId: DEMO_STAFF.server.id });
  });

  test("the quick account follows the table, not an order that was paid or moved", async ({
    device,
    server,
  }) => {
    const { page } = device;
    const floor = floorOf(page);
    const order = orderScreen(page);
    await signInAs(device, server, "manager");
    await openShift(page, "1000");
    await floor.open();
    await floor.openTable("4", { guests: 5 });
    await floor.add(TACOS);
    await floor.send();
    await floor.serveAll();
    // The menu is left open on purpose before charging: the check after payment that it is hidden
    // means something only if it was showing.
    await press(floor.panel, "Agregar del menú");
    await floor.charge();
    await payAndLeave(page);

    // Table 4 is still selected, but its order is paid, so the panel must offer a new one instead
    // of holding on to the old.
    await expect(floor.panel).toContainText("Orden nueva");
    await expect(floor.menu).toBeHidden();
    await floor.openTable("4", { guests: 2 });
    await press(floor.panel, "Agregar del menú");
    await press(floor.menu, "Agregar Gringa");
    const choices = sheet(page, "Gringa");
    await choices.getByRole("radio", { name: "Pastor" }).click();
    await press(choices, "Agregar a la orden");
    // A dish with options carries on in the order screen, so the steps from here until `leave` go
    // through that driver.
    await order.send();
    await order.tableAction("Cambiar de mesa", "Mesa 6");
    await expect(page.getByRole("heading", { name: /^Mesa 6/ })).toBeVisible();
    await order.leave();

    // The bill went to table 6 while the floor had table 4 selected. The panel stays with table 4,
    // now without an order, and the Gringa has to be looked for at table 6.
    await expect(floor.panel).toContainText("Orden nueva");
    await floor.selectTable("6");
    await expect(floor.line("Gringa")).toContainText("Pastor");
    await floor.openTable("4", { guests: 3 });
    await floor.add(TACOS);
    // Removing the only line cancels the order but keeps the three guests for the next one. The
    // horchata added afterwards therefore opens a separate order, again with a guest count of 3.
    await press(floor.line(TACOS), `Eliminar ${TACOS}`);
    await expect(floor.panel).toContainText("Orden nueva·3 comensales");
    await floor.add(HORCHATA);
    // Four orders in the order they were opened: the paid one, the one moved to table 6, the one
    // cancelled at 0 and the open horchata at 4000. `toEqual` lets no extra order or column
    // through.
    expect(await tableBills(device)).toEqual([
      { number: "4", status: "paid", guest_count: 5, total: 8500 },
      { number: "6", status: "sent", guest_count: 2, total: 7800 },
      { number: "4", status: "cancelled", guest_count: 3, total: 0 },
      { number: "4", status: "open", guest_count: 3, total: 4000 },
    ]);
  });

  test("the floor works while the server hangs, and says why a send failed", async ({ device, server }) => {
    const { page } = device;
    const floor = floorOf(page);
    // Both lists never get an answer during the test. The waiter must be able to open a table and
    // add dishes without them, so they are set to hang before sign-in.
    server.faults.hang("GET /v1/public-menu/waiter-calls", { times: Infinity });
    server.faults.hang("GET /v1/public-menu/orders", { times: Infinity });
    await signInAs(device, server, "server");
    await floor.openTable("2");
    await floor.add(TACOS);

    // Takes the order away beneath the open panel, so that sending fails for a reason the app can
    // name. The panel must then show that reason and go back to a new order.
    await device.sql("DELETE FROM orders RETURNING id");
    await press(floor.panel, "Enviar a cocina");
    await expect(page.getByRole("alert")).toHaveText("La orden no existe.");
    await expect(floor.panel).toContainText("Orden nueva");
  });

  test("a QR order reaches its bill once, however often the server must be told", async ({
    device,
    server,
  }) => {
    const { page } = device;
    const floor = floorOf(page);
    const order = orderScreen(page);
    const automatic = orderFromTable(server, "1", { acceptanceMode: "auto_append" });
    const manual = orderFromTable(server, "2");
    const unwanted = orderFromTable(server, "3");
    const answerTo = ({ id }: { id: string }) => `POST /v1/public-menu/orders/${id}/resolve`;
    // Every reload of the list tries the automatic one again, and its success would replace what is shown.
    server.faults.fail(answerTo(automatic), { ...SERVER_DOWN, times: Infinity });
    server.faults.fail(answerTo(manual), SERVER_DOWN);
    await signInAs(device, server, "server");
    const panel = page.getByRole("region", { name: "Pedidos QR" });
    const card = (table: string) => panel.getByRole("article", { name: `Mesa ${table}` });
    // The automatic order counts too, because the server refuses each attempt to accept it. Its
    // error is already on the screen before anyone presses a button.
    await expect(panel).toContainText("3 por aceptar");
    await expect(panel).toContainText(SERVER_DOWN.message);

    await press(card("2"), "Aceptar");
    // One message comes from the automatic order and the second from the "Aceptar" just pressed.
    // That press used up the single fault on the manual order, so the next one succeeds.
    await expect(shown(page, SERVER_DOWN.message)).toHaveCount(2);
    await floor.selectTable("2");
    await press(card("2"), "Aceptar");
    // The order's code differs from run to run, so just its length of six is checked. The message
    // has done its work once the order is sent, and must then be gone.
    const whereToSend = shown(
      page,
      /^Pedido QR aceptado en orden \w{6}\. Abre Mesa 2.* y presiona Enviar a cocina\.$/,
    );
    await expect(whereToSend).toBeVisible();
    await floor.openFullAccount();
    await order.send();
    await order.leave();
    await expect(floor.panel).toContainText("en cocina");
    await expect(whereToSend).toBeHidden();
    // Only now may the automatic order succeed. It has to wait until the message about table 2 has
    // been checked, since its own success would take that message's place.
    server.faults.clear();
    await press(card("3"), "Rechazar");
    await press(page.getByRole("alertdialog"), "Sí, rechazar");

    await expect(panel).toBeHidden();
    await expect(floor.table("1")).toHaveAccessibleName("Mesa 1 · $170 · Sin enviar");
    // Each bill holds its two tacos once, 2 × 8500 = 17000. A retry that added the dishes again
    // would give 34000 or another row, and the rejected order of table 3 leaves no bill.
    expect(await tableBills(device)).toMatchObject([
      { number: "1", total: 17_000 },
      { number: "2", total: 17_000 },
    ]);
    expect([automatic.status, manual.status, unwanted.status]).toEqual(["accepted", "accepted", "rejected"]);
  });

  test("at 1024 px a table's whole name, its time and both answers to a guest are in view", async ({
    device,
    server,
  }) => {
    const { page } = device;
    const floor = floorOf(page);
    // Gives the table a long name and adds a call, so that the panel's heading and the answers to
    // a call and to a QR order compete for the same narrow window.
    server.edit(DEMO.organizationId, (organization) => {
      const table = organization.tables.find(({ id }) => id === demoId("table", "1"));
      Object.assign(table ?? {}, { number: "Barra 1" });
      addWaiterCall(organization, { tableId: demoId("table", "7") });
    });
    orderFromTable(server, "2");
    await page.setViewportSize({ width: 1024, height: 700 });
    await signInAs(device, server, "server");

    await floor.openTable("Barra 1");
    await floor.add(TACOS);
    await expect(floor.table("Barra 1")).toContainText(/Sin enviar\d+ min/);
    const name = floor.panel.getByRole("heading", { name: "Mesa Barra 1" });
    // `scrollWidth` goes beyond `clientWidth` when text is cut off, even if the cut is drawn as an
    // ellipsis. A difference of 0 means that the whole name can be read.
    expect(await name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
    for (const answer of ["Tomar", "Atendido", "Rechazar", "Aceptar"]) {
      // A ratio of 1 asks for the entire button, as being partly in view is enough by default.
      // There is one call and one order, so each label finds a single button.
      await expect(page.getByRole("button", { name: answer })).toBeInViewport({ ratio: 1 });
    }
  });

  test("a cashier who accepts a guest's order is told where to send it from", async ({ device, server }) => {
    const { page } = device;
    const floor = floorOf(page);
    orderFromTable(server, "2");
    await signInAs(device, server, "cashier");
    await floor.open();

    await press(page.getByRole("region", { name: "Pedidos QR" }), "Aceptar");
    await expect(shown(page, /Envíalo desde la cuenta completa de Mesa 2/)).toBeVisible();
    await floor.selectTable("2");
    await expect(floor.panel).toContainText("2× · Sin enviar");
    // The cashier sends from the full account, as the message said, and not from the panel.
    await floor.openFullAccount();
    await orderScreen(page).send();
  });

  test("a narrow window goes to the order screen, and a cashier opens no table in either layout", async ({
    device,
    server,
  }) => {
    const { page } = device;
    const floor = floorOf(page);
    const order = orderScreen(page);
    await signInAs(device, server, "server");
    // The window shrinks after sign-in, with the tables already on the screen. Without the side
    // panel, a tap on a free table asks for the guests and goes on to the order screen.
    await page.setViewportSize({ width: 420, height: 800 });
    await expect(floor.panel).toBeHidden();
    await floor.table("3").click();
    await countGuests(page, 6);
    await order.add(TACOS);
    await order.send();
    expect(await tableBills(device)).toMatchObject([{ number: "3", guest_count: 6 }]);

    await order.leave();
    await expect(floor.table("3")).toContainText("$85");
    // Moves the order without the app taking part. It needs no WHERE, since this is the only order
    // on the device. Tapping table 2 must then find the bill there, although the app had opened it
    // at table 3.
    await device.sql("UPDATE orders SET table_id = ? RETURNING id", demoId("table", "2"));
    await floor.table("2").click();
    await expect(page.getByRole("heading", { name: /^Mesa 2/ })).toBeVisible();
    await order.leave();

    await signInAs(device, server, "cashier");
    // The form is submitted empty, so no delivery is created and the device still has just one
    // order. The update further down, again without a WHERE, relies on that.
    await press(page, "Nueva orden", "Nueva orden: Delivery", "Crear entrega");
    await expect(sheet(page, "Nueva entrega")).toContainText(
      "Captura cliente y dirección para crear delivery.",
    );
    await press(page, "Cerrar");
    await floor.open();
    await floor.table("1").click();
    await expect(shown(page, "El cajero solo cobra mesas con cuenta abierta.")).toBeVisible();

    await page.setViewportSize({ width: 1366, height: 860 });
    await expect(floor.panel).toBeVisible();
    await floor.selectTable("1");
    await expect(floor.panel).toContainText("Como cajero solo puedes cobrar mesas con cuenta abierta.");
    await expect(page.getByRole("dialog")).toBeHidden();

    // Gives the table the cashier was just refused an open bill. That alone must change the answer
    // from a refusal to a bill that can be served and charged.
    await device.sql("UPDATE orders SET table_id = ? RETURNING id", demoId("table", "1"));
    await floor.selectTable("1");
    await expect(floor.panel).toContainText("En servicio");
    await floor.serveAll();
    // The pattern would also catch buttons for adding and sending. A list of one text demands
    // exactly one match, so charging has to be the only one of the three on offer.
    await expect(floor.panel.getByRole("button", { name: /Agregar|Enviar|Cobrar/ })).toHaveText([
      "Cobrar · $85",
    ]);
  });
});

test.describe("a table with two open bills", () => {
  // Leaves table 4 with a soft drink for $35 and tacos for $85, together $120. Both start as
  // ordinary first rounds at separate tables and are brought together in the database. The manager
  // stays signed in with a shift open, ready to charge.
  async function openTwoBills(device: Device, server: StandInServer): Promise<void> {
    const floor = floorOf(device.page);
    await signInAs(device, server, "manager");
    await openShift(device.page, "1000");
    await floor.sendFirstRound("5", "Refresco");
    await floor.sendFirstRound("4", TACOS);
    // Touches both orders, though the tacos are already at table 4. It also marks them as still to
    // be synced, as the change has not reached the server.
    const move = "UPDATE orders SET table_id = ?, sync_status = 'pending' RETURNING id";
    await device.sql(move, demoId("table", "4"));
  }

  for (const viewport of [
    { width: 1366, height: 860 },
    { width: 884, height: 541 },
  ]) {
    test(`leads to both, serves them and is free after the last, at ${viewport.width} px`, async ({
      device,
      server,
    }) => {
      const { page } = device;
      const floor = floorOf(page);
      const order = orderScreen(page);
      await openTwoBills(device, server);
      // The bills were moved without the app knowing, so the test goes to another tab and back
      // before reading the table. The window takes the size under test in between.
      await pedidosOf(page).open();
      await page.setViewportSize(viewport);
      await floor.open();

      await expect(floor.table("4")).toHaveAccessibleName("Mesa 4 · $120 · 2 cuentas");
      await floor.table("4").click();
      // The tap leads to the $85 bill, which points to the other. Once there, the link must point
      // back with $85, so neither bill is out of reach.
      await press(page, "Ver la otra cuenta · $35");
      await expect(order.bar).toContainText("$35");
      await expect(page.getByRole("button", { name: "Ver la otra cuenta · $85" })).toBeVisible();
      await press(order.bar, "Servir todo");
      await order.charge();
      await payAndLeave(page);

      await expect(floor.table("4")).toHaveAccessibleName("Mesa 4 · $85");
      await floor.table("4").click();
      // Looks in the whole page rather than in the panel or the bar, so that the same steps hold
      // at both window sizes. The first payment must leave the $85 bill open, and the second must
      // free the table.
      await press(page, "Servir todo");
      await page.getByRole("button", { name: /^Cobrar/ }).click();
      await payAndLeave(page);
      await expect(floor.table("4")).toHaveAttribute("data-status", "free");
    });
  }

  test("joins them, and once deleted by the back office seats nobody after they are paid", async ({
    device,
    server,
  }) => {
    const { page } = device;
    const floor = floorOf(page);
    const order = orderScreen(page);
    await openTwoBills(device, server);
    // The server forgets the table while the device still has two bills on it. Signing in again
    // must not lose them: the table has to stay selectable until both are settled.
    server.edit(DEMO.organizationId, (organization) => {
      organization.tables = organization.tables.filter(({ id }) => id !== demoId("table", "4"));
    });
    await signInAs(device, server, "manager");
    await floor.open();
    await floor.selectTable("4");
    await press(page, "Ver la otra cuenta · $35");
    // The target is the table the bill is already at, which here means its other bill. The joined
    // bill is $35 + $85 = $120.
    await order.tableAction("Juntar con otra mesa", "Mesa 4");
    const question = page.getByRole("alertdialog", { name: "Juntar las cuentas de la Mesa 4" });
    await expect(question).toContainText("Esta cuenta pasa a la otra cuenta de la Mesa 4.");
    await press(question, "Juntar");
    await expect(order.bar).toContainText("$120");

    await press(order.bar, "Servir todo");
    await order.charge();
    await payAndLeave(page);
    // With nothing left to pay, the deleted table can't be chosen any more. The panel lets go of
    // it too, where a table that still exists would offer a new order.
    await expect(floor.table("4")).toBeDisabled();
    await expect(floor.panel).toContainText("Elige una mesa");
  });
});

test.describe("the orders tab", () => {
  test("a delivery outlives a wrong first product, and the device that took it", async ({
    restaurant,
    device,
    server,
  }) => {
    const order = orderScreen(device.page);
    await signInAs(device, server, "cashier");
    await pedidosOf(device.page).startDelivery("Raúl Peña", "Regina 40");
    await order.add(TACOS);
    await order.openAccount();
    await order
      .line(TACOS)
      .getByRole("button", { name: /^Eliminar/ })
      .click();
    // Without lines there is nothing to sum up, so the bar goes. The delivery itself must remain,
    // because the horchata is added to it without entering the customer again.
    await expect(order.bar).toBeHidden();
    await order.add(HORCHATA);
    await order.send();
    const unsent = "SELECT id FROM orders WHERE sync_status <> 'synced'";
    // The device may be killed only when no order is waiting to be synced. Otherwise the second
    // device could look for an order that never left the first.
    await expect.poll(() => device.sql(unsent), WITHIN_A_RUN).toEqual([]);
    await device.kill();

    const other = await restaurant.startDevice();
    const { page } = other;
    const pedidos = pedidosOf(page);
    await signInAs(other, server, "manager");
    await openShift(page, "1000");
    // The new device starts without orders and has to fetch this one from the server before its
    // row can be found.
    await expect.poll(() => other.sql("SELECT id FROM orders"), WITHIN_A_RUN).toHaveLength(1);
    await pedidos.open();
    await expect(pedidos.row("Raúl Peña · $40")).toContainText("Tomada en otro equipo · Regina 40");
    await pedidos.step("Raúl Peña", "Entregar");
    await press(page.getByRole("alertdialog"), "Sí, entregada");
    await pedidos.step("Raúl Peña", "Cobrar");
    await payAndLeave(page);
    expect(await other.sql("SELECT status FROM orders")).toEqual([{ status: "paid" }]);
  });

  test("a customer's order is accepted, sent and served, and the customer's page follows", async ({
    restaurant,
    device,
    server,
  }) => {
    const { page } = device;
    const pedidos = pedidosOf(page);
    const phone = await openStorefront(restaurant);
    await phone.add(TACOS, 2);
    // The two tacos were added before the reload and aren't added again. The $170 seen later by
    // the cashier shows that the phone kept them.
    await phone.page.reload();
    await phone.register("Julia Mora");
    await phone.send();

    await signInAs(device, server, "cashier");
    await answerOnlineOrder(page, "Julia Mora", "Aceptar");
    await expect(pedidos.row("Julia Mora")).toContainText(
      /Cuenta #\w{4} · 2 productos · \$170.*Sin enviar.*En línea/,
    );
    // The phone asks again until the status has arrived, since accepting happens on another
    // device.
    await phone.expectStatus("Confirmado");

    await pedidos.step("Julia Mora", "Editar");
    await orderScreen(page).send();
    await orderScreen(page).leave();
    await pedidos.step("Julia Mora", "Servir");
    await expect(pedidos.row("Julia Mora")).toContainText("Cobrar");
    await phone.expectStatus("ready");
  });

  test("an online delivery outlasts a failed accept and a failed notice, and goes out with a driver", async ({
    device,
    server,
  }) => {
    const { page } = device;
    const pedidos = pedidosOf(page);
    const online = placeDemoOnlineOrder(server, { deliveryAddress: "Madero 12" });
    const callOf = (step: string) => `POST /v1/public-ordering/orders/${online.id}/${step}`;
    await signInAs(device, server, "cashier");

    server.faults.fail(callOf("accept"), SERVER_DOWN);
    await answerOnlineOrder(page, "Sofía Luna", "Aceptar");
    await expect(page.getByRole("alert")).toHaveText(SERVER_DOWN.message);
    await answerOnlineOrder(page, "Sofía Luna", "Aceptar");
    await expect(shown(page, "Pedido externo aceptado en orden")).toBeVisible();
    // The first attempt failed and the second succeeded. One order, two units and one customer
    // show that the failed one left nothing behind to be doubled.
    expect(
      await device.sql(
        `SELECT (SELECT COUNT(*) FROM orders) AS orders, (SELECT SUM(quantity) FROM order_lines) AS units,
           (SELECT COUNT(*) FROM customers WHERE name = 'Sofía Luna') AS customers`,
      ),
    ).toEqual([{ orders: 1, units: 2, customers: 1 }]);

    await pedidos.step("Sofía Luna", "Editar");
    await orderScreen(page).send();
    await orderScreen(page).leave();
    await expect(pedidos.row("Sofía Luna")).toContainText("En cocina");
    await expect(shown(page, "Pedido externo aceptado en orden")).toBeHidden();
    await pedidos.step("Sofía Luna", "Lista");
    await expect(shown(page, "Entrega lista para salir.")).toBeVisible();
    expect(online.status).toBe("ready");

    // Spoils just the notice that the driver is leaving. The delivery must go on at the restaurant
    // with its driver noted, while the customer's copy stays at "ready".
    server.faults.fail(callOf("status"), SERVER_DOWN);
    await pedidos.step("Sofía Luna", "En camino");
    await sheet(page, "¿Quién la lleva?").getByRole("button", { name: DEMO_STAFF.server.name }).click();
    await expect(
      shown(page, `Entrega marcada en camino. No se pudo notificar al cliente: ${SERVER_DOWN.message}`),
    ).toBeVisible();
    await expect(pedidos.row("Sofía Luna")).toContainText(`Repartidor: ${DEMO_STAFF.server.name}`);
    expect(online.status).toBe("ready");
    await pedidos.step("Sofía Luna", "Entregar");
    await expect(pedidos.row("Sofía Luna")).toContainText("Cobrar");
    // The fault is spent, so this notice gets through and the server goes from "ready" straight to
    // "delivered". It is polled because the row can change before the server has heard.
    await expect.poll(() => online.status).toBe("delivered");
  });

  test("the counter takes a takeout and a delivery, and hands a platform's order over", async ({
    device,
    server,
  }) => {
    const { page } = device;
    const pedidos = pedidosOf(page);
    const order = orderScreen(page);
    putPlatformOrder(server, "order_rappi");
    await signInAs(device, server, "cashier");
    // Waits for the platform's order to reach the device before the counter takes its own, as its
    // row is needed at the end.
    await expect.poll(() => device.sql("SELECT id FROM orders"), WITHIN_A_RUN).toHaveLength(1);

    await pedidos.startTakeout({ customer: "Ana Torres" });
    await order.add(TACOS);
    await order.send();
    await order.leave();
    await expect(pedidos.row("Ana Torres")).toContainText("Servir");

    // The name is typed with spaces around it, and the order must still be listed as "Raúl Peña ·
    // $40".
    await pedidos.startDelivery("  Raúl Peña ", "Regina 40");
    await order.add(HORCHATA);
    await order.send();
    await order.leave();
    await expect(pedidos.row("Raúl Peña · $40")).toContainText(/Regina 40.*En cocina/);

    await pedidos.step("Rappi · $85", "Marcar pedido de Rappi como listo");
    await press(page.getByRole("alertdialog"), "Sí, listo");
    await expect(page.getByRole("region", { name: "Plataformas" })).toBeHidden();
  });
});
