import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { requireById } from "#dev/server/http/errors.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { requireArticle, requireSupplier, stock } from "#dev/server/stock/stockState.ts";
import { nowIso } from "#src/lib/dates.ts";
import { card, fill, openModule, press, sheet } from "./drivers/backoffice.ts";
import { openShift } from "./drivers/cash.ts";
import { payAndLeave } from "./drivers/charge.ts";
import { floorOf } from "./drivers/floor.ts";
import { signInAs } from "./drivers/identity.ts";
import { testWithCamera as test } from "./support/camera.ts";

/**
 * The method and path by which the faults below pick out the creation of an expense, leaving the
 * list requests alone.
 */
const CREATE_EXPENSE = "POST /v1/admin/gastos";

/**
 * Reads the server's own records, for results that the screen doesn't show exactly or could show
 * from its own copy.
 */
const stockOn = (server: StandInServer) => stock(server.organization(DEMO.organizationId));
/**
 * The value is the element right after the label, so the label has to match exactly and stand
 * directly before its figure.
 */
const tile = (scope: Locator, label: string) => scope.getByText(label, { exact: true }).locator("+ *");
/**
 * Intersects the card with the groups of the article list, so a card of the same name elsewhere on
 * the page doesn't match.
 */
const article = (page: Page, name: string) =>
  card(page, name).and(page.getByRole("region", { name: "Artículos" }).getByRole("group"));
const dialog = (page: Page) => page.getByRole("alertdialog");

async function openRecipes(page: Page): Promise<void> {
  await openModule(page, "Menú");
  await page.getByRole("button", { name: /^Recetas/ }).click();
}

/**
 * Ends at the press on save without waiting for an outcome, because its callers expect different
 * ones: a queued expense, a refusal or an upload that is held.
 */
async function spendOnIce(page: Page): Promise<void> {
  await press(page, "Nuevo");
  await fill(sheet(page, "Nuevo gasto"), { Categoría: "Hielo", Monto: "80" });
  await press(sheet(page, "Nuevo gasto"), "Guardar");
}

// The stock of the new article runs 0, +10 bought, -2 and -1 wasted, -10 cancelled, and so ends at
// -3.
test("a purchase, its waste and its cancellation leave the stock short", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "manager");
  // This reply is held until the release near the end, so the steps in between have to work while
  // the shortages are still loading.
  const shortages = server.faults.holdReply("GET /v1/admin/inventario/faltantes");
  await openModule(page, "Inventario");
  // The server also lists the other branch's.
  await expect(article(page, "Carne al pastor")).toHaveCount(1);

  await press(page, "Nuevo");
  // The comma is a decimal sign here: ten units at 18.5 make the $185.00 that the purchase shows
  // later.
  await fill(sheet(page, "Nuevo artículo"), { Nombre: "Piña", Costo: "18,5" });
  await press(sheet(page, "Nuevo artículo"), "Guardar");
  const pineapple = article(page, "Piña");
  await expect(tile(pineapple, "Stock")).toHaveText("0");

  await press(page, "Nueva compra");
  const purchase = sheet(page, "Nueva compra");
  // The names are pressed one after another, so the purchase is submitted with a supplier and an
  // article but no quantity, and must be refused.
  await press(purchase, "Tortillería San Juan", "Piña", "Recibir compra");
  await expect(purchase.getByRole("alert")).toHaveText("Agrega al menos una partida valida.");
  await fill(purchase, { Factura: "P-1", Cantidad: "10" });
  await press(purchase, "Recibir compra");
  await expect(tile(pineapple, "Stock")).toHaveText("10");

  await press(pineapple, "Merma");
  const waste = sheet(page, "Registrar movimiento");
  // Waste is entered as a signed change. The positive 2 is refused and the sheet stays open, so -2
  // can replace it, with the preview reckoning 10 - 2 = 8.
  await fill(waste, { Cantidad: "2" });
  await press(waste, "Registrar");
  await expect(waste.getByRole("alert")).toHaveText("La merma debe ser una cantidad negativa.");
  await fill(waste, { Cantidad: "-2" });
  await expect(waste).toContainText("Hay 10 kg, quedarán 8.");
  await press(waste, "Registrar");
  await expect(tile(pineapple, "Stock")).toHaveText("8");

  await press(pineapple, "Merma");
  await fill(waste, { Cantidad: "-1" });
  // The server carries out the request and the answer goes missing. The alert therefore says that
  // the waste may have been booked, and the stock drops from 8 to 7 without a second press.
  server.faults.loseReply("POST /v1/admin/inventario/");
  await press(waste, "Registrar");
  await expect(waste.getByRole("alert")).toContainText("puede que sí lo haya registrado");
  await press(waste, "Cerrar");
  await expect(tile(pineapple, "Stock")).toHaveText("7");

  await press(page, "Cancelar compra");
  const history = sheet(page, "Compras por proveedor");
  await press(history, "Tortillería San Juan");
  await expect(card(page, "P-1")).toContainText("$185.00");
  // The first press opens the question and the second answers it. Cancelling takes back the full
  // 10 that were received, though 7 are left, so the stock goes below zero instead of stopping
  // there.
  await press(card(page, "P-1"), "Cancelar compra");
  await press(dialog(page), "Cancelar compra");
  await expect(card(page, "P-1")).toContainText("Cancelada");
  await press(history, "Cerrar");
  await expect(tile(pineapple, "Stock")).toHaveText("-3");

  await press(pineapple, "Editar");
  await fill(sheet(page, "Editar artículo"), { Mínimo: "3" });
  await press(sheet(page, "Editar artículo"), "Guardar");
  await expect(tile(pineapple, "Mínimo")).toHaveText("3");

  // Leaving the module and coming back after the release opens the inventory anew, with the
  // shortages no longer held up.
  shortages.release();
  await openModule(page, "Proveedores");
  await openModule(page, "Inventario");
  await expect(card(page, "Faltantes")).toContainText("1 en negativo");
  await press(card(page, "Faltantes"), "Ver");
  const mostUrgent = sheet(page, "Faltantes").getByRole("group").first();
  await expect(mostUrgent).toContainText(/Piña.*Centro/);
  // From -3 up to the minimum of 3 takes 6 units, and 6 * 18.50 = 111.00.
  await expect(tile(mostUrgent, "Reponer")).toHaveText("$111.00");
});

test("a large storeroom is paged, and its last article can be bought and wasted", async ({
  device,
  server,
}) => {
  const { page } = device;
  server.edit(DEMO.organizationId, (organization) => {
    const model = requireArticle(organization, demoId("article", "Arroz"));
    // Numbers from 101 to 210 all have three digits, so sorting the names as text gives the same
    // order as sorting by number.
    const numbers = Array.from({ length: 110 }, (_, index) => 101 + index);
    // Replaces the whole storeroom with copies of one article that differ in id and name, so the
    // counts below don't depend on the demo data.
    stock(organization).articles = numbers.map((n) => ({
      ...model,
      id: `article_${n}`,
      name: `Insumo ${n}`,
    }));
  });
  await signInAs(device, server, "manager");
  await openModule(page, "Inventario");
  // These are the 51st and the 110th of the articles, so two presses have to bring in the rest of
  // the list.
  for (const next of ["Insumo 151", "Insumo 210"]) {
    await press(page.getByRole("region", { name: "Artículos" }), "Cargar mas");
    await expect(article(page, next)).toBeVisible();
  }

  await press(article(page, "Insumo 210"), "Merma");
  const waste = sheet(page, "Registrar movimiento");
  // The article must already be chosen and scrolled into view, even as the last of 110, with the
  // quantity field in view as well.
  await expect(waste.getByRole("button", { name: "Insumo 210", pressed: true })).toBeInViewport();
  await expect(waste.getByLabel("Cantidad")).toBeInViewport();
  await press(waste, "Cerrar");

  await press(page, "Nueva compra");
  await expect(sheet(page, "Nueva compra").getByRole("button", { name: /^Insumo/ })).toHaveCount(110);
});

test("two boxes of beer are bought as 48 bottles, each at its own cost", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "manager");
  await openModule(page, "Inventario");
  const beer = article(page, "Cerveza clara");
  await expect(tile(beer, "Stock")).toHaveText("144");

  await press(page, "Nueva compra");
  const purchase = sheet(page, "Nueva compra");
  await press(purchase, "Cerveza clara");
  await expect(purchase.getByText("botella", { exact: true })).toBeVisible();
  await expect(purchase.getByLabel("Costo")).toHaveValue("19.50");
  // Enter after this first quantity must not book it. If it did, the stock would end at 144 + 4 +
  // 48 = 196 and not at 192.
  await fill(purchase, { Cantidad: "4" });
  // Whoever types a list presses it after each line, and has booked nothing yet.
  await page.keyboard.press("Enter");
  await fill(purchase, { Cantidad: "48" });
  await press(purchase, "Recibir compra");
  await expect(tile(beer, "Stock")).toHaveText("192");
  // The cost is per bottle: 48 * 1950 cents = 93600.
  expect(stockOn(server).purchases.at(-1)).toMatchObject({ totalCents: 93_600 });
});

test("a supplier of every branch delivers here, though the one before him delivers only elsewhere", async ({
  device,
  server,
}) => {
  const { page } = device;
  server.edit(DEMO.organizationId, (organization) => {
    // Moves one supplier to the second branch before the page loads, so the suppliers offered in
    // the sheet differ in where they deliver.
    requireSupplier(organization, demoId("supplier", "Carnes Don Beto")).branchId = DEMO.secondBranchId;
  });
  await signInAs(device, server, "owner");
  await openModule(page, "Inventario");
  await press(page, "Nueva compra");
  const purchase = sheet(page, "Nueva compra");
  // A branch button that is marked as pressed is the one the purchase will be delivered to.
  const isAt = (branch: string) =>
    expect(purchase.getByRole("button", { name: branch, pressed: true })).toBeVisible();

  await isAt("Roma");
  await press(purchase, "Distribuidora El Barril");
  await isAt("Centro");
  // Here the branch is picked by hand before the supplier. Choosing the supplier again must then
  // leave it at Roma, whereas the same choice moved it to Centro a moment ago.
  await press(purchase, "Roma", "Distribuidora El Barril");
  await isAt("Roma");
});

test("an adjustment is booked as it was typed, whatever the stock and the type were before", async ({
  device,
  server,
}) => {
  const { page } = device;
  await signInAs(device, server, "manager");
  await openModule(page, "Inventario");
  const rice = article(page, "Arroz");
  // Waits until the list is on screen, so that the edit below changes the stock behind a page that
  // has already loaded the old one.
  await expect(rice).toBeVisible();
  server.edit(DEMO.organizationId, (organization) => {
    requireArticle(organization, demoId("article", "Arroz")).stockQuantity = 10;
  });
  await press(rice, "Merma");
  const movement = sheet(page, "Registrar movimiento");
  // The preview starts from the new 10 and not from the stock that was listed, and the sheet
  // proposes -1 for waste.
  await expect(movement).toContainText("Hay 10 kg, quedarán 9.");

  // Changing the type keeps the quantity and the reason as they stand. The adjustment is a
  // difference and not a new total, so -1 turns 10 into 9.
  await press(movement, "Ajuste");
  await expect(movement.getByLabel("Cantidad")).toHaveValue("-1");
  await expect(movement.getByLabel("Motivo")).toHaveValue("Merma");
  await press(movement, "Registrar");
  await expect(tile(rice, "Stock")).toHaveText("9");
});

test("a list that fails closes only what depends on it", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "cashier");
  // Both faults are set before the module opens, since its lists are asked for on the way in.
  server.faults.fail("GET /v1/admin/inventory/units", { message: "Sin servicio." });
  server.faults.fail("GET /v1/admin/proveedores", { message: "Sin servicio." });
  await openModule(page, "Inventario");

  // A purchase can't be started without these lists, but the articles themselves still load and
  // can be edited.
  await expect(page.getByRole("button", { name: "Nueva compra" })).toBeDisabled();
  await expect(page.getByRole("button", { name: /^(Nuevo|Merma|Registrar merma)$/ })).toHaveCount(0);
  await press(article(page, "Arroz"), "Editar");
  const form = sheet(page, "Editar artículo");
  // The units are missing from the form, so saving is offered on the condition that the article
  // keeps the unit it has.
  await expect(form).toContainText("Sin servicio. Puedes guardar si conservas la unidad kg.");
  await press(form, "Guardar");
  await expect(page.getByText('Artículo "Arroz" actualizado.')).toBeVisible();
});

test("a manager's edit leaves a supplier in its own branch", async ({ device, server }) => {
  const { page } = device;
  const mill = server.edit(DEMO.organizationId, (organization) => {
    // The manager is given the second branch before signing in, and so can work on a supplier that
    // belongs there.
    requireById(organization.users, DEMO_STAFF.manager.id, "").branchIds.push(DEMO.secondBranchId);
    return requireSupplier(organization, demoId("supplier", "Molino La Espiga"));
  });
  await signInAs(device, server, "manager");
  await openModule(page, "Proveedores");
  // A list as the expected value also fixes the count: this card has exactly one button, and it
  // offers no edit.
  await expect(card(page, "Carnes Don Beto").getByRole("button")).toHaveText(["Detalle"]);

  await press(card(page, mill.name), "Detalle");
  const detail = sheet(page, mill.name);
  await press(detail, "Editar");
  await fill(sheet(page, "Editar proveedor"), { Teléfono: "5550109999" });
  await press(sheet(page, "Editar proveedor"), "Guardar");
  await expect(detail).toContainText("5550109999");
  expect(mill.branchId).toBe(DEMO.secondBranchId);

  await press(detail, "Compra");
  const purchase = sheet(page, "Registrar compra");
  // The comma is again a decimal sign: 2.5 * 20 = 50.00.
  await fill(purchase, { Factura: "M-7", Cantidad: "2,5", "Costo unit.": "20" });
  await press(purchase, "Tortilla de maíz (kg)", "Registrar");
  await expect(card(page, "M-7")).toContainText("$50.00");

  await press(detail, "Compra");
  await fill(purchase, { Factura: "M-8", Cantidad: "1", "Costo unit.": "20" });
  // The purchase is booked although its reply is lost. Closing the form right after must still
  // bring M-8 into the history.
  server.faults.loseReply("POST /v1/admin/proveedores/compras");
  await press(purchase, "Tortilla de maíz (kg)", "Registrar", "Cancelar");
  await expect(card(page, "M-8")).toContainText("$20.00");
  // Articles are kept per branch, so the id needs the second branch to reach the stock that this
  // supplier fills.
  const tortillas = demoId("article", "Tortilla de maíz", DEMO.secondBranchId);
  // Holds both purchases, 2.5 and 1, counted once. A repeat of the one with the lost reply would
  // give 28.5.
  expect(requireArticle(server.organization(DEMO.organizationId), tortillas).stockQuantity).toBe(27.5);
});

test("an edit opens from the list, and keeps what others changed", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "owner");
  await openModule(page, "Inventario");
  const rice = article(page, "Arroz");
  await expect(rice).toBeVisible();
  // With this request failing, the form can open only from the row that the list already holds.
  server.faults.fail("GET /v1/admin/inventario?status=all", { message: "Sin línea." });
  await press(rice, "Editar");
  const form = sheet(page, "Editar artículo");
  await fill(form, { Mínimo: "7" });
  server.faults.clear();
  server.edit(DEMO.organizationId, (organization) => {
    // Someone else changes the cost while the form is open. Saving the minimum must not send the
    // old cost back, so the tile has to show 128950 cents as $1,289.50.
    requireArticle(organization, demoId("article", "Arroz")).defaultCostCents = 128_950;
  });
  await press(form, "Guardar");
  await expect(tile(rice, "Mínimo")).toHaveText("7");
  await expect(tile(rice, "Costo")).toHaveText("$1,289.50");
  const heightOf = async (figure: string) => (await tile(rice, figure).boundingBox())?.height;
  // Equal heights show that the long amount takes no more lines than the single digit beside it.
  expect(await heightOf("Costo")).toBe(await heightOf("Mínimo"));

  await openModule(page, "Gastos");
  await expect(card(page, "Gas")).toBeVisible();
  await press(card(page, "Gas"), "Editar");
  // Saved without a change. The list of requests at the end has one PATCH for the two saves, so
  // this one sends none.
  await press(sheet(page, "Editar gasto"), "Guardar");
  await press(card(page, "Gas"), "Editar");
  const gas = requireById(stockOn(server).expenses, demoId("expense", "Gas"), "");
  const corrected = { notes: "Dos tanques", status: "voided" };
  // The notes and the status change while the form is open, so the later save may carry the new
  // amount but must leave these two alone.
  server.edit(DEMO.organizationId, () => Object.assign(gas, corrected));
  await fill(sheet(page, "Editar gasto"), { Monto: "2200" });
  await press(sheet(page, "Editar gasto"), "Guardar");
  // The list asks for posted expenses, and this one has been voided in the meantime, so it drops
  // out once the list is read again.
  await expect(card(page, "Gas")).toBeHidden();
  expect(gas).toMatchObject({ amountCents: 220_000, ...corrected });
  // Compares the complete sequence of expense requests, so an extra reload or a repeated save
  // fails the test as well.
  expect(server.requests.filter((call) => call.includes("/gastos"))).toEqual([
    "GET /v1/admin/gastos?status=posted&pageSize=25",
    "GET /v1/admin/gastos?status=posted&pageSize=25",
    `PATCH /v1/admin/gastos/${demoId("expense", "Gas")}`,
    "GET /v1/admin/gastos?status=posted&pageSize=25",
  ]);
});

test("what is booked while a list is paged doubles none of its rows", async ({ device, server }) => {
  const { page } = device;
  const { expenses } = stockOn(server);
  const model = requireById(expenses, demoId("expense", "Gas"), "");
  // The copies differ in id and category and take the current time, so an expense booked later is
  // dated no earlier than the ones before it.
  const book = (number: number) =>
    expenses.push({ ...model, id: `expense_${number}`, category: `Vale ${number}`, occurredAt: nowIso() });
  server.edit(DEMO.organizationId, () => {
    // Emptied in place, because the helper above pushes onto this same array.
    expenses.length = 0;
    for (let number = 1; number <= 30; number += 1) book(number);
  });
  await signInAs(device, server, "owner");
  await openModule(page, "Gastos");
  const rows = page.getByRole("group", { name: /^Vale / });
  await expect(rows).toHaveCount(25);
  // Booked between the first page and the second. Were pages counted by position, a newcomer at
  // the top would push a row that is already shown on to the next page.
  server.edit(DEMO.organizationId, () => book(31));
  await press(page, "Cargar más");
  // The first 25 and the remaining 5 make 30, with neither a doubled row nor the newcomer among
  // them, and no further page to load.
  await expect(rows).toHaveCount(30);
  await expect(page.getByRole("button", { name: "Cargar más" })).toHaveCount(0);
});

test("articles, suppliers and expenses are retired, restored and deleted", async ({ device, server }) => {
  const { page } = device;
  // Presses a button in the row, answers the question and waits for the notice. The answer usually
  // has the button's name, except where the dialog words it differently, as with "Cancelar gasto".
  async function confirmed(row: Locator, button: string, notice: string, answer = button): Promise<void> {
    await press(row, button);
    await press(dialog(page), answer);
    await expect(page.getByText(notice)).toBeVisible();
  }
  await signInAs(device, server, "owner");

  await openModule(page, "Inventario");
  const avocado = article(page, "Aguacate");
  await confirmed(avocado, "Desactivar", 'Artículo "Aguacate" desactivado.');
  await expect(avocado).toBeHidden();
  await press(page, "Inactivos");
  // This notice is a refusal: an article with recipes, movements or purchases is not deleted, and
  // it can still be restored afterwards.
  await confirmed(avocado, "Eliminar", "El artículo tiene recetas, movimientos o compras.");
  await page.keyboard.press("Enter");
  await confirmed(avocado, "Restaurar", 'Artículo "Aguacate" restaurado.');

  await openModule(page, "Proveedores");
  const butcher = card(page, "Carnes Don Beto");
  await confirmed(butcher, "Desactivar", "Proveedor Carnes Don Beto desactivado.");
  await press(page, "Inactivos");
  await confirmed(butcher, "Restaurar", "Proveedor Carnes Don Beto restaurado.");

  await openModule(page, "Gastos");
  const rent = card(page, "Renta");
  await confirmed(rent, "Cancelar", "Gasto Renta cancelado.", "Cancelar gasto");
  // A cancelled expense leaves the list that the module opens with, so the filter has to change
  // before it can be restored.
  await press(page, "Todos");
  await confirmed(rent, "Restaurar", "Gasto Renta restaurado.");
  await press(rent, "Editar");
  // The expense is turned back into a draft first, and it is as a draft that it gets deleted.
  await press(sheet(page, "Editar gasto"), "Borrador", "Guardar");
  await confirmed(rent, "Eliminar", "Borrador Renta eliminado.");
  await expect(rent).toBeHidden();
});

test("an expense captured without a server reaches it once, with its receipt", async ({ device, server }) => {
  await signInAs(device, server, "cashier");
  // Waits until the server holds the cashier's session before it is stopped, so the sign-in isn't
  // cut short by the outage.
  await expect
    .poll(() => server.state.sessions.some(({ userId }) => userId === DEMO_STAFF.cashier.id))
    .toBe(true);
  await server.stop();
  await openModule(device.page, "Gastos");
  await expect(device.page.getByText("No se pudo cargar gastos")).toBeVisible();

  await press(device.page, "Nuevo");
  const form = sheet(device.page, "Nuevo gasto");
  // A comma before three digits is refused as an amount, although a comma works as the decimal
  // sign in the quantities of other forms.
  await fill(form, { Categoría: "Abarrotes", Monto: "1,500" });
  await press(form, "Guardar");
  await expect(form.getByRole("alert")).toHaveText("Captura un monto valido.");
  await fill(form, { Monto: "1500" });
  await press(form, "Tomar foto de la nota");
  await press(sheet(device.page, "Cámara"), "Tomar foto");
  await expect(form).toContainText("Foto lista");
  await press(form, "Guardar");
  await expect(device.page.getByText("1 por subir — se suben solos cuando haya señal.")).toBeVisible();
  // Reads the queue on the device itself, where the count of attempts can be followed through
  // failures that the screen doesn't tell apart.
  const entry = async () => (await device.sql("SELECT id, state, attempts FROM admin_expense_outbox"))[0];
  await expect.poll(entry).toMatchObject({ attempts: 1 });

  // Restarted while the server is still down, so the expense and its photo have to come back from
  // what the device has stored.
  await device.restart();
  await server.start();
  await signInAs(device, server, "cashier");
  // Taken after the restart, since the earlier steps go through the device to whichever page it
  // had then.
  const { page } = device;
  await openModule(page, "Gastos");
  await expect(page.getByText("1 por subir")).toBeVisible();

  /** Skips the wait after a failure and changes the filter, which starts a pass. */
  async function runPass(filter: string, expected: { state: string; attempts: number }): Promise<void> {
    await device.sql("UPDATE admin_expense_outbox SET next_attempt_at = ''");
    await press(page, filter);
    await expect.poll(entry).toMatchObject(expected);
  }
  // The server creates the expense but the device doesn't hear of it, so the entry stays pending
  // and will be sent again.
  server.faults.loseReply(CREATE_EXPENSE);
  await runPass("Todos", { state: "pending", attempts: 2 });
  server.faults.clear();
  server.faults.fail(CREATE_EXPENSE, { status: 503 });
  // Another filter than before, because a pass starts when the filter changes. A 503 leaves the
  // entry pending with one more attempt, where a refusal would stop it.
  await runPass("Registrados", { state: "pending", attempts: 3 });
  server.faults.clear();
  await runPass("Todos", { state: "synced", attempts: 0 });

  await expect(page.getByText("por subir")).toBeHidden();
  const uploaded = stockOn(server).expenses.filter(({ category }) => category === "Abarrotes");
  // The expected list has one item, so the length counts too: the retries after the lost reply
  // must not have created a second expense.
  expect(uploaded).toMatchObject([{ amountCents: 150_000, isInventoryPurchase: true }]);
  const receipt = await fetch(uploaded[0]?.receiptPhotoUrl ?? "");
  // Fetches the receipt from the server and compares its first three bytes as hex, which shows
  // that the photo itself arrived and not merely a link to it.
  expect(Buffer.from(await receipt.arrayBuffer()).toString("hex", 0, 3)).toBe("ffd8ff");

  await press(card(page, "Abarrotes"), "Editar");
  await expect(page.getByRole("switch", { name: "Es compra de inventario" })).toBeDisabled();
});

test("an expense is captured on a device that started the day offline", async ({ device, server }) => {
  await signInAs(device, server, "cashier");
  await server.stop();
  // Signs in again with the server gone, after the first sign-in had reached it.
  await signInAs(device, server, "cashier");
  const { page } = device;
  await openModule(page, "Gastos");
  await press(sheet(page, "Confirmar PIN"), "Cancelar");

  await spendOnIce(page);
  // The PIN is asked for again after saving. Cancelling it doesn't undo the expense, which waits
  // in the queue while the form can be opened for the next one.
  await press(sheet(page, "Confirmar PIN"), "Cancelar");
  await expect(page.getByText("1 por subir")).toBeVisible();
  await expect(page.getByRole("button", { name: "Nuevo" })).toBeEnabled();
});

test("a refused expense waits until someone retries it", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "cashier");
  await openModule(page, "Gastos");
  await expect(card(page, "Renta")).toBeVisible();
  // A 422 is a verdict on the expense, unlike a server that can't be reached, so its message
  // appears on the card and the entry counts as an error.
  server.faults.fail(CREATE_EXPENSE, { status: 422, message: "Periodo cerrado." });
  await spendOnIce(page);
  await expect(card(page, "Hielo")).toContainText("Periodo cerrado.");

  // Clearing the fault removes the cause, and the press on the card is what sends the expense
  // again.
  server.faults.clear();
  await press(card(page, "Hielo"), "Reintentar");
  await expect(page.getByText("1 con error")).toBeHidden();
  await expect(card(page, "Hielo")).toContainText("$80.00");
});

test("an expense saved during a slow upload follows it, and a deleted draft takes its photo along", async ({
  device,
  server,
}) => {
  const { page } = device;
  await signInAs(device, server, "cashier");
  await openModule(page, "Gastos");
  await expect(card(page, "Renta")).toBeVisible();
  // Shows expenses of any status, so that the draft made below appears in the list.
  await press(page, "Todos");
  // Holds one reply and no more, so the second expense isn't caught by the same fault.
  const upload = server.faults.holdReply(CREATE_EXPENSE, { times: 1 });
  await spendOnIce(page);
  // The second expense may be captured only once the first upload is known to be under way.
  await upload.reached;

  await press(page, "Nuevo");
  const form = sheet(page, "Nuevo gasto");
  await fill(form, { Categoría: "Abarrotes", Monto: "1500" });
  await press(form, "Borrador", "Tomar foto de la nota");
  await press(sheet(page, "Cámara"), "Tomar foto");
  await expect(form).toContainText("Foto lista");
  await press(form, "Guardar");
  await expect(page.getByText("2 por subir")).toBeVisible();
  // Set before the first upload is released, because the second follows straight after it and its
  // photo would otherwise go through.
  const photo = server.faults.hang(/\/nota$/);
  upload.release();
  await photo.reached;
  // The ice has been uploaded, and the draft still counts as waiting because its photo hangs.
  await expect(page.getByText("1 por subir")).toBeVisible();

  await press(card(page, "Abarrotes"), "Eliminar");
  await press(dialog(page), "Eliminar");
  await expect(page.getByText("Borrador Abarrotes eliminado.")).toBeVisible();
  photo.release();
  // Once the photo request is let go, the deleted draft must leave nothing behind, neither waiting
  // nor failed.
  await expect(page.getByText(/por subir|con error/)).toBeHidden();
});

// One batch calls for 4 L. Making 1.5 of them should give 6 L, 5.5 came out, and so 0.5 is waste.
// The dish then takes 0.25, which leaves 5.25.
test("a stocked recipe is produced, sold in a dish and consumed once", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "owner");
  await openRecipes(page);

  await press(page, "Nuevo");
  const form = sheet(page, "Nueva receta");
  await fill(form, { Nombre: "Salsa roja", Rendimiento: "4" });
  await press(form, "Unidad: Pieza");
  await sheet(page, "Unidad de rendimiento")
    .getByRole("button", { name: /^Litro/ })
    .click();
  // Production by batch is what gives the recipe a stock of its own, which the later sale draws
  // on.
  await form.getByRole("switch", { name: "Producción por lote" }).click();
  await press(form, "+ Agregar");
  await page.getByRole("button", { name: "Jitomate (kg)" }).click();
  // Two decimal points are no number, so the form names the ingredient and stays open for the
  // correction.
  await fill(form, { "Cantidad de Jitomate": "1.5.2" });
  await press(form, "Guardar receta");
  await expect(form.getByRole("alert")).toHaveText('Captura una cantidad valida para "Jitomate".');
  await fill(form, { "Cantidad de Jitomate": "3" });
  await press(form, "+ Agregar");
  // The second ingredient is created from inside the recipe, which must keep what was typed so far
  // and take the new article in.
  await press(page, "Registrar nuevo ingrediente");
  await fill(sheet(page, "Nuevo artículo"), {
    Nombre: "Chile de árbol",
    Costo: "120",
    Stock: "2",
    Mínimo: "0",
  });
  await press(sheet(page, "Nuevo artículo"), "Guardar");
  await press(form, "Guardar receta");
  const salsa = card(page, "Salsa roja");
  await expect(salsa).toContainText("Rinde 4 L · 2 ingredientes");

  await press(salsa, "Platillo");
  const link = sheet(page, "Usar en un platillo");
  await link.getByRole("button", { name: /^Tacos al pastor · Tacos.*Centro/ }).click();
  await fill(link, { "Cuanto lleva (L)": "0,25" });
  await press(link, "Agregar");
  await expect(page.getByText("Listo. Ese platillo descuenta 0.25 L de Salsa roja.")).toBeVisible();
  // Opened a second time to see that the amount was stored with the dish, where the comma typed
  // before now reads as 0.25.
  await press(salsa, "Platillo");
  await link.getByRole("button", { name: /^Tacos al pastor · Tacos.*Centro/ }).click();
  await expect(link.getByLabel("Cuanto lleva (L)")).toHaveValue("0.25");
  await press(link, "Cerrar");

  await press(salsa, "Producir");
  const batch = sheet(page, "Registrar produccion");
  await fill(batch, { "Tandas producidas": "1,5", "Cuanto salio (L)": "5.5" });
  await press(batch, "Registrar");
  await expect(page.getByText("Lote registrado. Merma de 0.5 L.")).toBeVisible();
  await expect(salsa).toContainText("5.5 L disponibles");

  await press(page, "Volver a Menú");
  await openShift(page, "500");
  const floor = floorOf(page);
  await floor.sendFirstRound("4", "Tacos al pastor");
  await floor.serveAll();
  await floor.charge();
  await payAndLeave(page);
  // Consumption is worked out on the server, so the paid order has to arrive there before the sync
  // is asked for.
  await expect.poll(() => server.records(DEMO.organizationId, "order").at(-1)?.payload.status).toBe("paid");

  await openRecipes(page);
  // The same button is pressed twice: the first run must process at least one order, and the
  // second must create no movement, so a sale is consumed once. The dialog is closed in between,
  // as it would cover the button.
  for (const outcome of [/Ordenes procesadas: [1-9]/, /Movimientos creados: 0/]) {
    await page.getByRole("button", { name: "Sincronizar consumo de ventas" }).click();
    await expect(dialog(page)).toContainText(outcome);
    await dialog(page).getByRole("button").click();
  }
  const { recipes, articles } = stockOn(server);
  // Read from the server after both runs: 5.5 - 0.25 = 5.25.
  expect(recipes.find(({ name }) => name === "Salsa roja")?.stockQuantity).toBe(5.25);
  // Its articles left with the batch, and not again with the sale.
  expect(articles.find(({ name }) => name === "Chile de árbol")?.stockQuantity).toBe(0.5);
});

test("late replies cost the recipes neither an open form nor its notice", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "owner");
  await openRecipes(page);
  const salsa = card(page, "Salsa verde");
  await expect(salsa).toBeVisible();
  // The question mark picks out the list requests, and the slash in the later fault picks out the
  // detail of a single recipe, so the two can be released separately.
  const lists = server.faults.holdReply("GET /v1/admin/recetas?");
  await press(page, "Actualizar");
  await lists.reached;

  const detail = server.faults.holdReply("GET /v1/admin/recetas/");
  // The edit waits for its held detail, and a new recipe is opened meanwhile. When the detail
  // arrives, it must not replace that form.
  await press(salsa, "Editar");
  await press(page, "Nuevo");
  const form = sheet(page, "Nueva receta");
  await fill(form, { Nombre: "Adobo" });
  detail.release();
  // The button being enabled again tells that the late detail has been dealt with. The attribute
  // selector finds it even if the open form hides it from roles.
  await expect(page.locator("[aria-label='Eliminar Salsa verde']")).toBeEnabled();
  await press(form, "Guardar receta");
  const notice = page.getByText("Receta Adobo creada.");
  await expect(notice).toBeVisible();

  // Starts listening before the release, as the request could otherwise finish before anyone waits
  // for it.
  const answered = page.waitForEvent("requestfinished", (request) => request.url().includes("/recetas?"));
  lists.release();
  await answered;
  // The filter gives the page something visible to do after the late lists, so the notice is
  // checked once they have had their effect.
  await press(page, "Sin vincular");
  await expect(salsa).toBeHidden();
  await expect(notice).toBeVisible();
  // A refresh asked for by the user does clear the notice, unlike the one whose reply came late.
  await press(page, "Actualizar");
  await expect(notice).toBeHidden();
});
