/*
 * Runs the cash side of the app in real browser pages, from opening a shift through sales and
 * withdrawals to the count and the day's close. The tests act through the drivers, then check what
 * the screen shows, and several also read the device's own SQL tables, the server's records or the
 * printer's output. Overnight cases come from moving the page clock back a day, and cases with two
 * devices from taking one of them offline at a chosen moment. Screens show pesos while the tables,
 * records and CSV hold cents, so $165 on a page is 16500 in data. Helpers leave the page in a
 * particular state, so their order within a test matters.
 */
import { expect, type Page } from "@playwright/test";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { DAY_MS, localDateKey, nowIso } from "#src/lib/dates.ts";
import { card, openModule, press, sheet } from "./drivers/backoffice.ts";
import {
  countCash,
  figure,
  MAIN_REGISTER,
  openRegister,
  openShift,
  registerRow,
  selectCashTab,
  withdraw,
} from "./drivers/cash.ts";
import { discountBill, payAndLeave, preparePayment } from "./drivers/charge.ts";
import { button, openHub, tabBar } from "./drivers/frame.ts";
import { authorizeAs, signInAs } from "./drivers/identity.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import type { Device } from "./support/device.ts";
import { test, WITHIN_A_RUN } from "./support/test.ts";

const REJECTED = "Esta caja tiene un turno rechazado por el servidor. Ciérralo antes de continuar.";
/**
 * The row that a $700 count leaves on a shift opened with $1,000, in cents: 70000 - 100000 =
 * -30000. It is matched with toMatchObject, so columns not named here are ignored.
 */
const LAST_NIGHTS_CORTE = {
  counted_cash: 70000,
  difference: -30000,
  note: "Faltó dinero",
  sync_status: "synced",
};

const gate = (page: Page) => page.getByRole("heading", { name: "El turno de ayer sigue abierto" });
/**
 * Sorted by opening time because the tests compare rows by position. Matching against an array
 * also fixes its length, so a one-element expectation proves that no second shift exists.
 */
const shiftsOf = (device: Device) => device.sql("SELECT * FROM cash_shifts ORDER BY opened_at");

/**
 * The exact match keeps a message from being found inside a longer one, and the assertion retries
 * until the text appears.
 */
async function expectText(page: Page, text: string): Promise<void> {
  await expect(page.getByText(text, { exact: true })).toBeVisible();
}

/**
 * Changes the organization on the server, so both callers do it before the first device signs in.
 */
function enableAutoClose(server: StandInServer): void {
  server.edit(DEMO.organizationId, (organization) => {
    organization.profile.cashAutoCloseEnabled = true;
  });
}

/** From any tab to the bill of a new takeout order of $165. */
async function sellAlambre(page: Page): Promise<void> {
  const order = orderScreen(page);
  await pedidosOf(page).startTakeout();
  await order.add("Alambre", ["Pastor"]);
  await order.send();
  await order.charge();
}

/** A cashier opens with $1,000 and goes home without a count; a day passes on the device's clock. */
async function leaveShiftOpenOvernight(device: Device, server: StandInServer): Promise<void> {
  // The clock goes back before sign-in so that the shift is opened under yesterday's date. The
  // last line returns it to the present with the cashier still signed in, and callers that want
  // the gate sign in again.
  await device.page.clock.setSystemTime(Date.now() - DAY_MS);
  await signInAs(device, server, "cashier");
  await openShift(device.page, "1000");
  await device.page.clock.setSystemTime(Date.now());
}

/** Yesterday's shift is counted $300 short at the till, after the office's PC has seen it open and lost touch. */
async function missLastNightsCorte(till: Device, office: Device, server: StandInServer): Promise<void> {
  await leaveShiftOpenOvernight(till, server);
  // The office can learn of the shift only through the server, so the till's row has to be synced
  // first.
  await expect.poll(() => shiftsOf(till)).toMatchObject([{ sync_status: "synced" }]);
  await office.page.clock.setSystemTime(Date.now() - DAY_MS);
  await signInAs(office, server, "manager");
  // The office must hold its own open copy before it loses touch. If it went offline earlier, it
  // would have no shift of yesterday to ask about or to close.
  await expect.poll(() => shiftsOf(office), WITHIN_A_RUN).toMatchObject([{ status: "open" }]);
  // Offline before the till counts, so the office's copy stays open while the real count reaches
  // the server.
  await office.goOffline();
  await office.page.clock.setSystemTime(Date.now());

  await countCash(till.page, "700");
  await till.page.getByLabel("Nota").fill("Faltó dinero");
  await till.page.getByRole("checkbox").click();
  await press(till.page, "Cerrar corte");
  // Waiting for "synced" as well as the amounts ensures that the server has the count before a
  // caller brings the office back.
  await expect.poll(() => shiftsOf(till)).toMatchObject([LAST_NIGHTS_CORTE]);
}

test("the drawer, the corte and the day's CSV agree to the cent", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "cashier");
  await openShift(page, "1,000");
  await sellAlambre(page);
  await payAndLeave(page);
  await openHub(page, "Más");
  await withdraw(page, "100");
  await expectText(page, "Retiro registrado.");
  await withdraw(page, "0");
  await expectText(page, "Captura un importe mayor a cero.");
  // The refused withdrawal must also clear the earlier success message, or the cashier could take
  // the zero for recorded.
  await expect(page.getByText("Retiro registrado.")).toBeHidden();

  const closeDay = page.getByRole("button", { name: "Cerrar día y exportar CSV" });
  await selectCashTab(page, "Día");
  await expectText(page, "Hay 1 caja abierta.");
  // One open register is enough to block the day's close.
  await expect(closeDay).toBeDisabled();

  const closeShift = page.getByRole("button", { name: "Cerrar corte" });
  await selectCashTab(page, "Corte");
  // A trial hover waits until the button is visible and has stopped moving, without hovering, so
  // the box measured next is its resting place.
  await closeShift.hover({ trial: true });
  const place = await closeShift.boundingBox();
  await countCash(page, "1060");
  // Opening cash plus the sale less the withdrawal: 1000 + 165 - 100 = 1065. The count of 1060 is
  // therefore $5 short, and the refused withdrawal of 0 changes nothing.
  await expect(figure(page, "Efectivo esperado")).toHaveText("$1,065");
  await expect(figure(page, "Faltante")).toHaveText("$-5");
  // The button must not shift when the difference appears, or a click aimed at it could miss.
  expect(await closeShift.boundingBox()).toEqual(place);
  await press(page, "Cerrar corte");
  await expectText(page, "Corte cerrado.");
  await selectCashTab(page, "Historial");
  await expect(page.getByText("Corte cerrado.")).toBeHidden();
  await expectText(page, "Dif. $-5");

  const today = localDateKey(nowIso());
  await selectCashTab(page, "Día");
  // February has no 30th, so the date is well formed but does not exist.
  await page.getByLabel("Fecha").fill("2026-02-30");
  await expectText(page, "Fecha de cierre invalida.");
  await expect(closeDay).toBeDisabled();
  // Leaving the module and coming back drops the invalid date and offers today again, which the
  // figures below depend on.
  await openHub(page, "Servicio");
  await openHub(page, "Más");
  await expect(page.getByLabel("Fecha")).toHaveValue(today);
  await expect(figure(page, "Venta bruta")).toHaveText("$165");
  await expect(figure(page, "Efectivo contado")).toHaveText("$1,060");
  await expect(figure(page, "Diferencia total")).toHaveText("$-5");

  await closeDay.click();
  await authorizeAs(page, "manager");
  await expectText(page, "Cierre de día registrado y CSV generado.");
  const [header, totals] = (await device.savedFile(`Cierre Centro ${today}.csv`)).toString().split("\n");
  // The file starts with a byte order mark, which lets spreadsheet programs recognise UTF-8.
  expect(header).toMatch(/^\uFEFFtipo,sucursal,fecha,venta_bruta/);
  // Amounts are in cents. The last three are the cash expected, the cash counted and the
  // difference: 106500, 106000 and -500, the same as the figures on screen.
  expect(totals).toBe(`RESUMEN,Centro,${today},16500,16500,0,0,0,106500,106000,-500`);
});

test("a number typed at once replaces the one that its field opens with", async ({ device, server }) => {
  const { page } = device;
  // Sends raw keys to whichever input has focus. fill() would clear the field first and hide the
  // behaviour under test, whereas typed keys replace the old number only if the field opens with
  // it selected.
  const type = async (text: string) => {
    await expect(page.locator("input:focus")).toBeVisible();
    await page.keyboard.type(text);
  };
  await signInAs(device, server, "cashier");
  await openRegister(page);
  const open = page.getByRole("button", { name: "Abrir caja" }).first();
  await open.click();
  await type("800");
  await page.keyboard.press("Escape");
  // The sheet is opened a second time after 800 was typed and abandoned, so neither the first
  // default nor the 800 may survive into the $1,000 checked below.
  await open.click();
  await type("1,000");
  await press(sheet(page, "Abrir caja"), "Abrir caja");
  await expect(figure(page, "Efectivo esperado")).toHaveText("$1,000");

  await sellAlambre(page);
  await discountBill(page, "15", "Cortesía");
  await press(page, "Editar");
  // The field opens with the 15 saved before. Replaced, the discount is $5 and the balance 165 - 5
  // = $160; appended digits would give another balance.
  await type("5");
  await press(page, "Guardar descuento");
  await expect(card(page, "Saldo pendiente")).toContainText("$160");

  await preparePayment(page, { tip: "10%" });
  await press(page, "Otro");
  await type("20");
  // 20% of $165 is $33, while 20% of the discounted $160 would be $32, so the tip is reckoned on
  // the bill before its discount.
  await expectText(page, "Propina: $33 — deja vacío para 0%");
});

test("a manager's PIN lets a cashier go on in yesterday's shift", async ({ device, server }) => {
  const { page } = device;
  await leaveShiftOpenOvernight(device, server);
  await signInAs(device, server, "server");
  await expect(button(page, "Continuar en el turno de ayer")).toBeVisible();
  // This role may ask to continue but is not offered the count, so the cashier signs in next.
  await expect(button(page, "Hacer corte ahora")).toHaveCount(0);
  await signInAs(device, server, "cashier");
  // The first attempt leaves the reason empty and is refused before any PIN is entered.
  await press(page, "Continuar en el turno de ayer", "Continuar con autorización");
  await expectText(page, "Captura el motivo (mínimo 3 caracteres).");
  await page.getByLabel("Motivo").fill("Se fue la luz");
  await press(page, "Continuar con autorización");
  await authorizeAs(page, "manager");
  await expect(tabBar(page)).toBeVisible();

  // The authorization outlasts the session: a new sign-in goes straight to selling, with no gate
  // in between.
  await signInAs(device, server, "cashier");
  await sellAlambre(page);
  await payAndLeave(page);
  await openRegister(page);
  // The sale lands in yesterday's shift: 1000 + 165 = 1165.
  await expect(figure(page, "Efectivo esperado")).toHaveText("$1,165");
  // Still a single row, so continuing opened no new shift, and the row records the manager who
  // authorized it, not the cashier who asked.
  expect(await shiftsOf(device)).toMatchObject([
    { status: "open", stale_authorized_by_user_id: "user_manager" },
  ]);
});

test("the gate holds until yesterday's shift is counted and rolled over", async ({ device, server }) => {
  const { page } = device;
  // The close must be found in the cashier's own branch, which is then not the restaurant's first.
  server.edit(DEMO.organizationId, (organization) => organization.branches.reverse());
  await leaveShiftOpenOvernight(device, server);
  await signInAs(device, server, "cashier");
  await press(page, "Hacer corte ahora");
  await expect(figure(page, "Efectivo esperado (todos los días)")).toHaveText("$1,000");
  // This count is abandoned on purpose. Leaving asks for confirmation, and the gate must then
  // return because nothing was closed.
  await countCash(page, "990");
  await press(page, "Volver a Caja", "Volver a Más");
  await press(page.getByRole("alertdialog", { name: "Corte sin terminar" }), "Salir sin corte");
  await expect(gate(page)).toBeVisible();

  await press(page, "Hacer corte ahora");
  // Half a peso checks that cents survive the rollover: 990.50 - 1000 = -9.50 for the closed
  // shift, and 990.50 becomes the opening cash of today's.
  await countCash(page, "990.50");
  await press(page, "Cerrar y traspasar");
  await expectText(page, "Corte cerrado. El turno de hoy quedó abierto con el efectivo contado como fondo.");
  await press(page, "Volver a Caja", "Volver a Más");
  await sellAlambre(page);
  await payAndLeave(page);
  await openRegister(page);
  // The carried-over cash plus today's sale: 990.50 + 165 = 1155.50.
  await expect(figure(page, "Efectivo esperado")).toHaveText("$1,155.50");
  await selectCashTab(page, "Historial");
  await expectText(page, "Dif. $-9.50");
});

test("of two tills left open overnight, the one that the gate names is counted", async ({
  device,
  server,
}) => {
  const { page } = device;
  server.edit(DEMO.organizationId, ({ cashRegisters }) => {
    // Copies the first register so that the second one shares its remaining fields, and changes
    // just the id and the name.
    cashRegisters.push(
      ...cashRegisters.slice(0, 1).map((row) => ({ ...row, id: "bar", name: "Caja barra" })),
    );
  });
  await leaveShiftOpenOvernight(device, server);
  // The helper has already returned the clock to the present, so it goes back once more for the
  // second shift to be yesterday's too.
  await page.clock.setSystemTime(Date.now() - DAY_MS);
  await press(page, "Volver a Caja");
  await openShift(page, "500", "Caja barra");
  await page.clock.setSystemTime(Date.now());

  await signInAs(device, server, "cashier");
  await expect(page.getByText("Caja Caja principal")).toBeVisible();
  await press(page, "Hacer corte ahora");
  // $1,000 belongs to the till named by the gate. Opening the other till's shift would show $500,
  // and adding both would show $1,500.
  await expect(figure(page, "Efectivo esperado (todos los días)")).toHaveText("$1,000");
});

test("with automatic closing, yesterday's shift is closed at sign-in", async ({ device, server }) => {
  enableAutoClose(server);
  await leaveShiftOpenOvernight(device, server);
  await signInAs(device, server, "server");
  await expect(device.page.getByRole("navigation")).toBeVisible();
  // Closing automatically makes up no count: counted_cash stays null and auto_closed marks the
  // row.
  expect(await shiftsOf(device)).toMatchObject([{ status: "closed", auto_closed: 1, counted_cash: null }]);
});

test("an automatic close made out of touch leaves last night's count standing", async ({
  device,
  restaurant,
  server,
}) => {
  enableAutoClose(server);
  const office = await restaurant.startDevice("oficina");
  await missLastNightsCorte(device, office, server);
  // The office is still offline and knows the shift as open, so this sign-in closes its local copy
  // without a count, although the till has already counted it.
  await signInAs(office, server, "manager");
  expect(await shiftsOf(office)).toMatchObject([{ auto_closed: 1 }]);

  await office.goOnline();
  await signInAs(office, server, "manager");
  // Back in touch, the office's row takes on the till's count. A single row means the two closes
  // did not end up as separate shifts.
  await expect.poll(() => shiftsOf(office), WITHIN_A_RUN).toMatchObject([LAST_NIGHTS_CORTE]);
  await openRegister(office.page);
  await selectCashTab(office.page, "Historial");
  await expectText(office.page, "Dif. $-300");
  // The late automatic close must not have overwritten the count on the till or on the server
  // either, which is checked in both places.
  expect(await shiftsOf(device)).toMatchObject([LAST_NIGHTS_CORTE]);
  expect(server.records(DEMO.organizationId, "cash_shift")).toMatchObject([
    { payload: { countedCash: 70000 } },
  ]);
});

test("the gate lets go when last night's corte arrives, and the day close offers that night", async ({
  device,
  restaurant,
  server,
}) => {
  const office = await restaurant.startDevice("oficina");
  const { page } = office;
  await missLastNightsCorte(device, office, server);
  await signInAs(office, server, "manager");
  // Automatic closing is off here, so the office's outdated copy holds the user at the gate.
  await expect(gate(page)).toBeVisible();
  await office.goOnline();
  // Nothing is pressed between going online and this check: the arrival of the count alone has to
  // lift the gate.
  await expect(tabBar(page)).toBeVisible(WITHIN_A_RUN);

  await openRegister(page);
  await selectCashTab(page, "Día");
  // The day close offers yesterday rather than today.
  await expect(page.getByLabel("Fecha")).toHaveValue(localDateKey(Date.now() - DAY_MS));
  await expect(figure(page, "Diferencia total")).toHaveText("$-300");
});

test("a corte is signed against the cash that other devices have taken meanwhile", async ({
  device,
  restaurant,
  server,
}) => {
  const { page } = device;
  const bar = await restaurant.startDevice("barra");
  // Another till's payment and its cash may arrive one after the other.
  const received = () => device.sql("SELECT id FROM payments UNION ALL SELECT id FROM cash_movements");
  await signInAs(device, server, "cashier");
  await openShift(page, "1000");
  await signInAs(bar, server, "cashier");

  await sellAlambre(page);
  const sent = () => bar.sql("SELECT id FROM order_lines WHERE status = 'sent'");
  // The other till can open the order only after its sent line has arrived there.
  await expect.poll(sent, WITHIN_A_RUN).toHaveLength(1);
  await pedidosOf(bar.page).open();
  await pedidosOf(bar.page).step("#001", "#001");
  await orderScreen(bar.page).charge();
  // Cut off with the bill already open, this till cannot learn that the same $165 is about to be
  // paid elsewhere.
  await bar.goOffline();
  await payAndLeave(page);
  await openModule(page, "Caja");
  // 1000 + 165 = 1165, which balances until the other till's cash arrives.
  await countCash(page, "1165");
  await expect(figure(page, "Cuadra")).toHaveText("$0");

  await payAndLeave(bar.page);
  await bar.goOnline();
  // Each of the two payments comes with one cash movement, so four rows mean that everything has
  // arrived. Pressing sooner could close against a partial total.
  await expect.poll(received, WITHIN_A_RUN).toHaveLength(4);
  // The earlier count is submitted unchanged. The expected cash is now 1000 + 165 + 165 = 1330, so
  // the close is refused and the difference becomes 1165 - 1330 = -165.
  await press(page, "Cerrar corte");
  await expectText(page, "El efectivo esperado cambió: ahora es $1,330. Revisa el conteo y vuelve a cerrar.");
  await expect(figure(page, "Faltante")).toHaveText("$-165");
  await expect(page.getByText("Una cuenta recibió $165 de más.")).toBeVisible();

  // Counting the extra $165 brings the difference to zero, and the close goes through.
  await countCash(page, "1330");
  await press(page, "Cerrar corte");
  await expectText(page, "Corte cerrado.");
  expect(await shiftsOf(device)).toMatchObject([{ counted_cash: 133000, difference: 0 }]);
});

test("a device whose shift was rejected works again once it closes it", async ({
  device,
  restaurant,
  server,
}) => {
  const late = await restaurant.startDevice("barra");
  await signInAs(late, server, "cashier");
  await late.goOffline();
  // Opened offline, this shift is unknown to the server when the other device opens and syncs its
  // own.
  await openShift(late.page, "200");
  await signInAs(device, server, "cashier");
  await openShift(device.page, "1000");
  await expect.poll(() => shiftsOf(device)).toMatchObject([{ sync_status: "synced" }]);

  await late.goOnline();
  await signInAs(late, server, "cashier");
  await expect
    .poll(() => shiftsOf(late), WITHIN_A_RUN)
    .toMatchObject([{ sync_status: "error" }, { sync_status: "synced" }]);
  await sellAlambre(late.page);
  // The order itself can be taken; it is the charge that the rejected shift blocks.
  await press(late.page, "Cobrar saldo");
  await expectText(late.page, REJECTED);

  await signInAs(late, server, "cashier");
  await openRegister(late.page);
  await countCash(late.page, "200");
  await press(late.page, "Cerrar corte");
  await expectText(late.page, "Corte cerrado.");
  await sellAlambre(late.page);
  await payAndLeave(late.page);
  await openHub(late.page, "Más");
  await selectCashTab(late.page, "Turno");
  // After its own shift is closed, the device works in the accepted one: 1000 + 165 = 1165, with
  // no trace of the rejected $200.
  await expect(figure(late.page, "Efectivo esperado")).toHaveText("$1,165");
});

test("registers and the drawer are run with a mouse and a manager's PIN", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  await signInAs(device, server, "cashier");
  await openModule(page, "Caja");
  // The pattern would match either branch, and the one-element list requires that just the
  // cashier's own is offered.
  await expect(page.getByRole("button", { name: /^(Centro|Roma)$/ })).toHaveText(["Centro"]);
  await press(page, `Acciones de ${MAIN_REGISTER}`, "Editar");
  await page.getByLabel("Nombre").fill("Mostrador");
  await press(page, "Guardar cambios");
  // Cancelling the authorization returns to the form with the typed name intact, so it can be
  // saved again without retyping.
  await press(sheet(page, "Autorizar operación de caja"), "Cancelar");
  await expect(page.getByLabel("Nombre")).toHaveValue("Mostrador");
  await press(page, "Guardar cambios");
  await authorizeAs(page, "manager");
  await expectText(page, "Caja actualizada.");

  await press(page, "Acciones de Mostrador", "Borrar", "Eliminar caja", "Eliminar");
  await authorizeAs(page, "manager");
  // A manager's PIN does not override the rule that a branch keeps at least one active register.
  // Both sheets stay open after the refusal and are closed one after the other.
  await expectText(page, "No puedes eliminar la unica caja activa de la sucursal.");
  await press(sheet(page, "Autorizar operación de caja"), "Cancelar");
  await press(sheet(page, "Eliminar caja"), "Cancelar");
  await expect(registerRow(page, "Mostrador")).toBeVisible();

  await page.getByRole("switch", { name: "Este equipo abre el cajón" }).click();
  await authorizeAs(page, "manager");
  // The notice says the drawer will not open by itself yet, but opening it by hand with a reason
  // and a PIN still works.
  await expect(page.getByText(/el cajón no se abre solo: falta activar/)).toBeVisible();
  await press(page, "Abrir cajón");
  await page.getByLabel(/^Motivo/).fill("Dar cambio");
  await press(sheet(page, "Abrir cajón"), "Abrir cajón");
  await authorizeAs(page, "manager");
  await expectText(page, "Cajón abierto.");
  // The one-element list requires exactly one print job in the whole test, the one that carries
  // the drawer pulse.
  await expect.poll(printer.texts).toEqual([expect.stringContaining("[drawer pulse, pin 2]")]);
});
