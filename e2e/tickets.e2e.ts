/*
 * Drives the printing screens against a virtual printer: registering one, recovering failed
 * tickets, and customising what tickets look like. The tests act through the page, then compare
 * what the printer received, what the device's database holds and what the server has stored. The
 * order of steps matters, since faults, outages and reloads are placed between a change and its
 * check. The helpers at the end open a printer or a settings scope, save, upload a logo and
 * summarise a sample print.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import type { VirtualPrinter } from "#dev/printer/virtualPrinter.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { card, openModule, press, sheet } from "./drivers/backoffice.ts";
import { floorOf } from "./drivers/floor.ts";
import { authorizeAs, signInAs } from "./drivers/identity.ts";
import { test } from "./support/test.ts";

const LOGO_PREVIEW = { name: /^Vista previa del logo/ };

test("a manager registers a 58 mm printer and tests it", async ({ device, server, printer }) => {
  const { page } = device;
  const { printers } = server.organization(DEMO.organizationId);
  // `printers` is the server's own list, read again after the save. Slicing from this count leaves
  // just what the form has added.
  const printersBefore = printers.length;
  await signInAs(device, server, "manager");
  await page.setViewportSize({ width: 600, height: 860 });
  await openModule(page, "Impresoras");
  await press(page, "Nuevo");

  const form = sheet(page, "Nueva impresora");
  await form.getByLabel("Nombre", { exact: true }).fill("Terraza");
  await press(form, "Guardar impresora");
  await expect(form.getByText("Captura la direccion de la impresora.")).toBeInViewport();
  // Cancelling must keep both the draft and its branch: the name is not typed again, and the
  // printer registered below belongs to `DEMO.branchId`.
  await press(form, "Roma");
  await press(page.getByRole("alertdialog"), "Cancelar");
  await press(form, "Barra", "58 mm", "Buscar impresoras en la red");
  await expect(form).toContainText("Buscar impresoras en la red requiere un build nativo de Tolmar.");
  // The port is above 65535, the highest there is.
  await form.getByLabel("IP o host").fill("192.168.1.40:99999");
  await press(form, "Guardar impresora");
  await expect(form).toContainText("Captura IP o host con puerto valido.");

  await form.getByLabel("IP o host").fill(printer.address);
  // With the session expired, saving asks for a PIN first. Cancelling that leaves the form filled
  // in, so the second attempt needs no retyping.
  server.expireSessions();
  await press(form, "Guardar impresora");
  await press(sheet(page, "Confirmar PIN"), "Cancelar");
  await expect(form).toContainText("Confirma tu PIN para continuar.");
  await press(form, "Guardar impresora");
  await authorizeAs(page, "manager");
  await expect(page.getByText("Impresora registrada.")).toBeVisible();
  expect(printers.slice(printersBefore)).toMatchObject([{ branchId: DEMO.branchId, station: "bar" }]);

  await openPrinter(page, "Terraza");
  await press(page, "Prueba");
  await expect(page.getByText("Prueba impresa.")).toBeVisible();
  // The `m` flag lets `^` and `$` match at each line and `s` lets `.*` cross lines. A rule of
  // exactly 32 dashes shows that the 58 mm width was used, and the one-element array that a single
  // ticket came out.
  expect(await printer.texts()).toEqual([expect.stringMatching(/^Terraza$.*^-{32}$/ms)]);

  // The list reloads after a test, and would drop the printer before it could be pressed again.
  await expect(page.getByRole("button", { name: "Prueba", exact: true })).toBeEnabled();
  // The row goes while the printer's screen is still open, so the next press is for a printer the
  // database no longer has.
  await device.sql("DELETE FROM printers WHERE name = 'Terraza' RETURNING id");
  await press(page, "Prueba");
  await expect(page.getByText("La impresora no existe.")).toBeVisible();

  await openPrinter(page, "Cocina");
  await press(page, "Volver a Impresoras", "Volver a Más");
  await expect(page.getByRole("heading", { name: "Más", exact: true })).toBeVisible();
});

test("tickets that failed or waited too long are found 40 minutes later and print once", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const floor = floorOf(page);
  await signInAs(device, server, "manager");
  // Stopped before the order is sent, so that both tickets, one for the kitchen and one for the
  // bar, end in error.
  await printer.stop();
  await floor.open();
  await floor.openTable("4");
  await floor.add("Tacos al pastor");
  await floor.add("Agua de horchata");
  await press(floor.panel, "Enviar a cocina");
  await expect
    .poll(() => device.sql("SELECT status FROM print_jobs"))
    .toEqual([{ status: "error" }, { status: "error" }]);
  // As a power cut leaves the one that is being printed.
  await device.sql("UPDATE print_jobs SET status = 'retrying' WHERE payload ->> '$.station' = 'bar'");
  await device.open("/");
  // Moves the page's clock past the half hour that the alert speaks of, without firing its timers.
  // The reload comes first and the sign-in after, so the sign-in already sees the tickets as old.
  await page.clock.setSystemTime(Date.now() + 40 * MINUTE_MS);
  await printer.start();

  await signInAs(device, server, "manager");
  const alert = page.getByRole("alertdialog", { name: "Tickets pendientes de este equipo" });
  await expect(alert).toContainText("más de media hora");
  await press(alert, "Aceptar");
  await openModule(page, "Impresoras");
  await openPrinter(page, "Cocina.* 1 error");
  await expect(card(page, "Comanda")).toContainText(/Mesa 4.*La impresora no responde\..*ECONNREFUSED/);
  await page.getByLabel("Motivo de reintento").fill("Estaba apagada");
  await press(card(page, "Comanda"), "Reintentar");
  await expect(card(page, "Comanda")).toContainText("Pendiente");
  // Requeuing prints nothing by itself, even with the printer back: paper comes out on "Procesar
  // siguiente".
  expect(await printer.texts()).toEqual([]);

  await press(page, "Procesar siguiente");
  await expect(card(page, "Comanda")).toContainText("Impresa");
  // Nothing is left to process for the kitchen, but the bar's ticket still counts as an error, and
  // the message has to say so.
  await press(page, "Procesar siguiente");
  await expect(page.getByText("quedan errores en este equipo")).toBeVisible();

  await press(page, "Volver a Impresoras");
  // The ticket that was set to `retrying` is listed as an error after the reload, so it can be
  // retried by hand.
  await openPrinter(page, "Barra.* 1 error");
  await expect(page.getByText("quedan errores en este equipo")).toBeHidden();
  // No reason is typed this time, so the audit below expects the default one, "Reintento de
  // impresión".
  await press(card(page, "Comanda"), "Reintentar");
  await expect(card(page, "Comanda")).toContainText("Pendiente");
  await press(page, "Procesar siguiente");
  await expect(card(page, "Comanda")).toContainText("Impresa");
  await press(page, "Procesar siguiente");
  await expect(page.getByText("No hay trabajos pendientes de este equipo.")).toBeVisible();
  // Comparing the whole list proves that neither ticket was printed twice.
  expect(await printer.texts()).toEqual([
    expect.stringContaining("1 x Tacos al pastor"),
    expect.stringContaining("1 x Agua de horchata"),
  ]);
  expect(await device.sql("SELECT reason FROM audit_events WHERE action = 'print.job.requeued'")).toEqual([
    { reason: "Estaba apagada" },
    { reason: "Reintento de impresión" },
  ]);
});

test("settings and logo change this device's tickets at once, and another's at its next sign-in", async ({
  device,
  restaurant,
  server,
  printer,
}) => {
  const { page } = device;
  const other = await restaurant.startDevice("barra");
  // Both devices load the settings before anything changes, so the second one holds the old ones
  // until it signs in again.
  for (const each of [device, other]) {
    await signInAs(each, server, "owner");
    await openModule(each.page, "Tickets");
  }

  const company = await openScope(page, "Empresa");
  await uploadLogo(page, "image/png");
  await expect(page.getByText("Logo guardado. Este equipo ya imprime con él")).toBeVisible();
  await expect(company.getByRole("img", LOGO_PREVIEW)).toHaveJSProperty("naturalWidth", 384);
  const comanda = company.getByRole("region", { name: "Comanda" });
  await comanda.getByRole("switch", { name: "Logo de la empresa" }).click();
  await press(comanda, "Doble ancho y alto");
  await save(company);
  const kitchen = await openScope(page, "Cocina");
  await press(kitchen, "2");
  await save(kitchen);

  // The size and the logo are set for the company, the second copy for the kitchen alone. Two
  // customised tickets therefore show that the kitchen inherits the first two and adds its own.
  const plain = { size: "normal", logos: 0 };
  const customised = { size: "double", logos: 1 };
  expect(await printKitchenSample(page, printer)).toEqual([customised, customised]);
  expect(await printKitchenSample(other.page, printer)).toEqual([plain]);

  await signInAs(other, server, "owner");
  await openModule(other.page, "Tickets");
  // The logo may arrive after the sign-in has finished, and a sample printed earlier would lack
  // it.
  await expect.poll(() => other.sql("SELECT version FROM print_logo")).toHaveLength(1);
  expect(await printKitchenSample(other.page, printer)).toEqual([customised, customised]);

  await press(await openScope(other.page, "Empresa"), "Quitar logo");
  await expect(other.page.getByText("Logo quitado. Los demás equipos")).toBeVisible();
  // Read once, without polling: the device that removes the logo must have dropped it by the time
  // the message shows. The other one gets a poll after its sign-in.
  expect(await other.sql("SELECT version FROM print_logo")).toEqual([]);
  await signInAs(device, server, "owner");
  await expect.poll(() => device.sql("SELECT version FROM print_logo")).toEqual([]);
});

test("a wrong picture, a wrong setting or a failed save changes nothing", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const organization = server.organization(DEMO.organizationId);
  await signInAs(device, server, "admin");
  await device.goOffline();
  await openModule(page, "Tickets");
  await expect(page.getByText("Este módulo necesita internet")).toBeVisible();
  await device.goOnline();
  await press(page, "Reintentar");

  const company = await openScope(page, "Empresa");
  await uploadLogo(page, "image/gif");
  await expect(page.getByText("Selecciona una imagen PNG, JPEG o WebP.")).toBeVisible();
  // One character over the limit of 20.
  await company.getByRole("textbox", { name: "RFC" }).fill("X".repeat(21));
  await expect(company).toContainText("Máximo 20 caracteres.");
  await expect(company.getByRole("button", { name: "Guardar" })).toBeDisabled();

  const branch = await openScope(page, "Sucursal · Centro");
  // The branch shows the company's unsaved draft as its inherited value, and cannot print a sample
  // meanwhile. Discarding the draft below leaves just the branch's changes to save.
  await expect(card(page, "RFC")).toContainText("Hereda · XXX");
  await expect(branch.getByRole("button", { name: "Imprimir recibo de prueba" })).toBeDisabled();
  await press(await openScope(page, "Empresa"), "Descartar");

  await press(await openScope(page, "Sucursal · Centro"), "Copiar dirección de la sucursal", "Agregar línea");
  await branch.getByLabel("Líneas extra: línea 1").fill("eltrompo.mx");
  await branch.getByLabel("Nuevo porcentaje de propina").fill("0");
  await press(branch, "Agregar");
  await expect(branch).toContainText("Escribe un entero del 1 al 50.");
  await device.goOffline();
  await press(branch, "Guardar");
  await expect(branch).toContainText("Este modulo requiere conexion a internet.");
  // Covers the refused picture, the discarded RFC and the failed save together: none has left a
  // trace on the server.
  expect(organization).toMatchObject({ ticketSettings: [], printLogo: null });

  await device.goOnline();
  // Saves the same draft without retyping, so the receipt below also proves that the failed
  // attempt lost nothing.
  await save(branch);
  await press(branch, "Imprimir recibo de prueba");
  await expect(page.getByText("Recibo de prueba impreso.")).toBeInViewport();
  expect(await printer.texts()).toEqual([expect.stringMatching(/Calle Regina 48.*eltrompo\.mx/s)]);

  // A refresh that the server answered before the save must not bring the old document back.
  await press(branch, "Usar el heredado: Dirección", "Usar el heredado: Líneas extra");
  // The save hangs first, so the refresh is answered with the old document, and that reply is
  // held. Then the save is released, and the emptied table shows that it has reached the device.
  // Only then does the stale reply arrive, when it could do harm.
  const slowSave = server.faults.hang(/^PUT .*\/tickets/);
  await press(branch, "Guardar");
  await slowSave.reached;
  const staleLoad = server.faults.holdReply(/^GET .*\/tickets/);
  await press(page, "Actualizar");
  await staleLoad.reached;
  slowSave.release();
  await expect.poll(() => device.sql("SELECT * FROM ticket_settings")).toEqual([]);
  staleLoad.release();
  await expect(branch).toContainText("Todo heredado");
  expect(organization.ticketSettings).toEqual([]);
});

/**
 * `name` goes into the pattern unescaped, so a caller can pass "Cocina.* 1 error" to match the
 * error count as well. The pattern is anchored at the start only.
 */
function openPrinter(page: Page, name: string): Promise<void> {
  const list = page.getByRole("region", { name: "Impresoras de la sucursal" });
  return list.getByRole("button", { name: new RegExp(`^${name}`) }).click();
}

async function openScope(page: Page, title: string): Promise<Locator> {
  const header = page.getByRole("button", { name: new RegExp(`^${title}: `) });
  // A click on an open scope would close it, so calling this twice is harmless.
  if ((await header.getAttribute("aria-expanded")) !== "true") await header.click();
  return card(page, title);
}

async function save(scope: Locator): Promise<void> {
  await press(scope, "Guardar");
  // Looked for in the whole page, because the message is not tied to the scope's card.
  await expect(scope.page().getByText("Guardado. Este equipo ya imprime")).toBeInViewport();
}

async function uploadLogo(page: Page, mimeType: string): Promise<void> {
  // The wait is set up before the press, since a chooser that opened earlier would be missed.
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), press(page, "Subir logo")]);
  // The bytes are no real picture. The declared type is what differs between the tests: PNG is
  // accepted and GIF refused.
  await chooser.setFiles({ name: "logo", mimeType, buffer: Buffer.from("picture") });
}

/** For each copy that comes out, the size of its dishes and how many pictures it has. */
async function printKitchenSample(page: Page, printer: VirtualPrinter) {
  // The devices share one printer, which keeps earlier tickets. If two are there already, the
  // slice starts at index 2 and returns just the new ones.
  const before = (await printer.tickets()).length;
  await press(await openScope(page, "Cocina"), "Imprimir prueba");
  await expect(page.getByText("Comanda de prueba impresa.")).toBeVisible();
  return (await printer.tickets()).slice(before).map(({ lines, images }) => ({
    size: lines.find(({ text }) => text.includes("Tacos al pastor"))?.size,
    logos: images.length,
  }));
}
