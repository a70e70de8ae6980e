import { expect, type Page } from "@playwright/test";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { DAY_MS, localDateKey, nowIso } from "#src/lib/dates.ts";
import { openModule, press, sheet } from "./drivers/backoffice.ts";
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
import { payAndLeave } from "./drivers/charge.ts";
import { openHub, tabBar } from "./drivers/frame.ts";
import { authorizeAs, signInAs } from "./drivers/identity.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import type { Device } from "./support/device.ts";
import { test, WITHIN_A_RUN } from "./support/test.ts";

const REJECTED = "Esta caja tiene un turno rechazado por el servidor. Ciérralo antes de continuar.";

const gate = (page: Page) => page.getByRole("heading", { name: "El turno de ayer sigue abierto" });
const shiftsOf = (device: Device) => device.sql("SELECT * FROM cash_shifts ORDER BY opened_at");

async function expectText(page: Page, text: string): Promise<void> {
  await expect(page.getByText(text, { exact: true })).toBeVisible();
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
  await device.page.clock.setSystemTime(Date.now() - DAY_MS);
  await signInAs(device, server, "cashier");
  await openShift(device.page, "1000");
  await device.page.clock.setSystemTime(Date.now());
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
  await expect(page.getByText("Retiro registrado.")).toBeHidden();

  const closeDay = page.getByRole("button", { name: "Cerrar día y exportar CSV" });
  await selectCashTab(page, "Día");
  await expectText(page, "Hay 1 caja abierta.");
  await expect(closeDay).toBeDisabled();

  await countCash(page, "1060");
  await expect(figure(page, "Efectivo esperado")).toHaveText("$1,065");
  await expect(figure(page, "Faltante")).toHaveText("$-5");
  await press(page, "Cerrar corte");
  await expectText(page, "Corte cerrado.");
  await selectCashTab(page, "Historial");
  await expectText(page, "Dif. $-5");

  const today = localDateKey(nowIso());
  await selectCashTab(page, "Día");
  await page.getByLabel("Fecha").fill("2026-02-30");
  await expectText(page, "Fecha de cierre invalida.");
  await expect(closeDay).toBeDisabled();
  await page.getByLabel("Fecha").fill(today);
  await expect(figure(page, "Venta bruta")).toHaveText("$165");
  await expect(figure(page, "Efectivo contado")).toHaveText("$1,060");
  await expect(figure(page, "Diferencia total")).toHaveText("$-5");

  await closeDay.click();
  await authorizeAs(page, "manager");
  await expectText(page, "Cierre de día registrado y CSV generado.");
  const [header, totals] = (await device.savedFile(`Cierre Centro ${today}.csv`)).toString().split("\n");
  expect(header).toMatch(/^\uFEFFtipo,sucursal,fecha,venta_bruta/);
  expect(totals).toBe(`RESUMEN,Centro,${today},16500,16500,0,0,0,106500,106000,-500`);
});

test("a manager's PIN lets a cashier go on in yesterday's shift", async ({ device, server }) => {
  const { page } = device;
  await leaveShiftOpenOvernight(device, server);
  await signInAs(device, server, "cashier");
  await press(page, "Continuar en el turno de ayer", "Continuar con autorización");
  await expectText(page, "Captura el motivo (mínimo 3 caracteres).");
  await page.getByLabel("Motivo").fill("Se fue la luz");
  await press(page, "Continuar con autorización");
  await authorizeAs(page, "manager");
  await expect(tabBar(page)).toBeVisible();

  await signInAs(device, server, "cashier");
  await sellAlambre(page);
  await payAndLeave(page);
  await openRegister(page);
  await expect(figure(page, "Efectivo esperado")).toHaveText("$1,165");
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
  await countCash(page, "990");
  await press(page, "Volver a Caja", "Volver a Más");
  await press(page.getByRole("alertdialog", { name: "Corte sin terminar" }), "Salir sin corte");
  await expect(gate(page)).toBeVisible();

  await press(page, "Hacer corte ahora");
  await countCash(page, "990.50");
  await press(page, "Cerrar y traspasar");
  await expectText(page, "Corte cerrado. El turno de hoy quedó abierto con el efectivo contado como fondo.");
  await press(page, "Volver a Caja", "Volver a Más");
  await sellAlambre(page);
  await payAndLeave(page);
  await openRegister(page);
  await expect(figure(page, "Efectivo esperado")).toHaveText("$1,155.50");
  await selectCashTab(page, "Historial");
  await expectText(page, "Dif. $-9.50");
});

test("with automatic closing, yesterday's shift is closed at sign-in", async ({ device, server }) => {
  server.edit(DEMO.organizationId, (organization) => {
    organization.profile.cashAutoCloseEnabled = true;
  });
  await leaveShiftOpenOvernight(device, server);
  await signInAs(device, server, "server");
  await expect(device.page.getByRole("navigation")).toBeVisible();
  expect(await shiftsOf(device)).toMatchObject([{ status: "closed", auto_closed: 1, counted_cash: null }]);
});

test("a device whose shift was rejected works again once it closes it", async ({
  device,
  restaurant,
  server,
}) => {
  const late = await restaurant.startDevice("barra");
  await signInAs(late, server, "cashier");
  await late.goOffline();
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
  await press(page, `Acciones de ${MAIN_REGISTER}`, "Editar");
  await page.getByLabel("Nombre").fill("Mostrador");
  await press(page, "Guardar cambios");
  await press(sheet(page, "Autorizar operación de caja"), "Cancelar");
  await expect(page.getByLabel("Nombre")).toHaveValue("Mostrador");
  await press(page, "Guardar cambios");
  await authorizeAs(page, "manager");
  await expectText(page, "Caja actualizada.");

  await press(page, "Acciones de Mostrador", "Borrar", "Eliminar caja", "Eliminar");
  await authorizeAs(page, "manager");
  await expectText(page, "No puedes eliminar la unica caja activa de la sucursal.");
  await press(sheet(page, "Autorizar operación de caja"), "Cancelar");
  await press(sheet(page, "Eliminar caja"), "Cancelar");
  await expect(registerRow(page, "Mostrador")).toBeVisible();

  await page.getByRole("switch", { name: "Este equipo abre el cajón" }).click();
  await authorizeAs(page, "manager");
  await press(page, "Abrir cajón");
  await page.getByLabel(/^Motivo/).fill("Dar cambio");
  await press(sheet(page, "Abrir cajón"), "Abrir cajón");
  await authorizeAs(page, "manager");
  await expectText(page, "Cajón abierto.");
  await expect.poll(printer.texts).toEqual([expect.stringContaining("[drawer pulse, pin 2]")]);
});
