import { readFile } from "node:fs/promises";
import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { productExtras } from "#dev/server/catalog/productExtras.ts";
import { requireById } from "#dev/server/http/errors.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { card, fill, openModule, press, sheet } from "./drivers/backoffice.ts";
import { menuAdmin } from "./drivers/catalog.ts";
import { floorOf } from "./drivers/floor.ts";
import { authorizeAs, signInAs } from "./drivers/identity.ts";
import { orderScreen } from "./drivers/order.ts";
import { testWithCamera } from "./support/camera.ts";
import type { Device } from "./support/device.ts";
import { test } from "./support/test.ts";

/**
 * The question mark at the end keeps this to the list with its query; the paths below it, such as
 * DETAIL, do not match.
 */
const LISTING = "GET /v1/admin/catalogo?";
const DETAIL = "GET /v1/admin/catalogo/productos/";
/**
 * The same id serves as the model for the long menu and as the key to the product's extras on the
 * server.
 */
const GRINGA = demoId("item", "Gringa");

/**
 * Signing in has to come first, since the menu is opened as the owner. The driver is returned so
 * that a test can move on to another view without signing in again.
 */
async function openMenu(device: Device, server: StandInServer, view: "Categorías" | "Productos") {
  await signInAs(device, server, "owner");
  const menu = menuAdmin(device.page);
  await menu.open(view);
  return menu;
}

/** The device is not told of its own edits: they come with a sync like anybody else's. */
async function syncUntil(device: Device, sql: string, rows: unknown[]): Promise<void> {
  // The sync button lives in a module of its own, so the caller is taken away from the menu and
  // must open it again to go on there.
  await openModule(device.page, "Sincronización");
  await press(device.page, "Reintentar sincronización");
  // The sync ends some time after the press, hence the poll. The whole result is compared, so an
  // extra or a missing row fails as well.
  await expect.poll(() => device.sql(sql)).toEqual(rows);
}

/** Leaves the branch with nothing but "Platillo 1" to "Platillo 120", at $50. */
function seedLongMenu(server: StandInServer): void {
  server.edit(DEMO.organizationId, (organization) => {
    // The one product kept here lends its remaining fields to the 120 copies. Were GRINGA not in
    // the menu, the model would be empty and so would the new menu.
    const model = organization.menuItems.filter(({ id }) => id === GRINGA);
    // Number, id, name and sort order go together: n = 51 gives item_51, "Platillo 51" in place
    // 51, at 5000 cents. The tests below rely on this to work out which dish stands where.
    organization.menuItems = Array.from({ length: 120 }, (_, index) => index + 1).flatMap((n) =>
      model.map((item) => ({ ...item, id: `item_${n}`, name: `Platillo ${n}`, price: 5000, sortOrder: n })),
    );
    // Modifiers and combos are emptied too, because the products they belonged to are gone under
    // their old ids.
    Object.assign(organization, {
      modifierGroups: [],
      modifiers: [],
      menuComboGroups: [],
      menuComboOptions: [],
    });
  });
}

/**
 * Gives the names as the list shows them: dishes(12, 120) is "Platillo 12" and "Platillo 120".
 */
const dishes = (...numbers: number[]) => numbers.map((n) => `Platillo ${n}`);
/**
 * Entries of the request log read "METHOD path". The lookahead drops the GETs, so what is left are
 * the calls that change the catalogue; calls to other paths, such as the costs, are not counted.
 */
const writesTo = (server: StandInServer) =>
  server.requests.filter((call) => /^(?!GET)\w+ \/v1\/admin\/catalogo/.test(call));

/**
 * Filtering by the question makes the press wait for the right dialog, so a different confirmation
 * is never accepted by mistake.
 */
async function confirm(page: Page, question: string): Promise<void> {
  await press(page.getByRole("alertdialog").filter({ hasText: question }), "Eliminar");
}

test("a new product with a required modifier is sold, and printed at its station", async ({
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const menu = await openMenu(device, server, "Categorías");
  await menu.addCategory("Cocteles");
  await expect(menu.notice("Categoría Cocteles creada.")).toBeVisible();

  await menu.open("Productos");
  await menu.addProduct({ name: "Cantarito", price: "120", category: "Cocteles", station: "Barra" });
  const configuration = await menu.configure("Cantarito", "Modificadores");
  // A minimum of 1 is what makes the group required.
  await fill(configuration, { Nombre: "Destilado", Mínimo: "1" });
  await press(configuration, "Crear grupo", "Agregar opción");
  await fill(card(page, "Nueva opción"), { Nombre: "Mezcal", "Precio adicional": "25" });
  await press(configuration, "Crear opción");
  await expect(card(page, "Destilado")).toContainText("Mezcal +25.00");
  await press(configuration, "Cerrar");
  // The option is typed as 25 and stored as 2500 cents. Waiting for it here makes sure that the
  // order below is taken with the new menu on the device.
  await syncUntil(device, "SELECT price_delta FROM modifiers WHERE name = 'Mezcal'", [{ price_delta: 2500 }]);

  await floorOf(page).startOrder("4");
  const order = orderScreen(page);
  await order.add("Cantarito", ["Mezcal"]);
  // 120 for the product and 25 for the option.
  await expect(order.bar).toContainText("$145");
  await order.send();
  // The s flag lets the pattern run across the line breaks between the product and its modifier.
  // Comparing with a list of one also shows that nothing else was printed.
  await expect.poll(printer.texts).toEqual([expect.stringMatching(/1 x Cantarito.*Mezcal/s)]);
  expect(await device.sql("SELECT name FROM print_jobs JOIN printers ON printers.id = printer_id")).toEqual([
    { name: "Barra" },
  ]);
});

test("a long menu is paged, reordered, paused in bulk and priced by branch", async ({ device, server }) => {
  const { page } = device;
  seedLongMenu(server);
  const menu = await openMenu(device, server, "Productos");
  // Pages hold 50 rows, so two presses lead from 50 to 100 and on to 120. Waiting for the count
  // before each press keeps the second one from coming while the page before it is still loading.
  for (const count of [50, 100]) {
    await expect(menu.listed).toHaveCount(count);
    await press(page, "Cargar mas");
  }
  await expect(menu.listed.last()).toHaveText("Platillo 120");
  await expect(page.getByRole("button", { name: "Cargar mas" })).toBeHidden();

  // The reload after the move returns to the first page, and lets go of what was selected beyond it.
  await menu.select(...dishes(1, 2, 3, 4, 120));
  // Platillo 51 opens the second page. Moved up by one it takes place 50, the last row of the
  // first page, so the reloaded list ends with it. Platillo 120 is out of reach by then, which
  // leaves 4 of the 5 ticked.
  await press(card(page, "Platillo 51"), "Subir");
  await expect(menu.listed.last()).toHaveText("Platillo 51");
  await expect(card(page, "Selección")).toContainText("4 productos seleccionados");

  // Index 3 is Platillo 4, deleted by somebody else while it is still ticked on this screen. The
  // pause must go through regardless: 1 to 3 leave the list as paused, 4 is gone, and 5 comes
  // first.
  server.edit(DEMO.organizationId, (organization) => organization.menuItems.splice(3, 1));
  await press(card(page, "Selección"), "Pausar");
  await expect(menu.notice("4 productos actualizados.")).toBeVisible();
  await expect(menu.listed.first()).toHaveText("Platillo 5");

  await press(card(page, "Platillo 5"), "Precios");
  // The two branches get different prices so that a mix-up would show: this device has to end up
  // with Centro's 6150 cents and not with Roma's 7000.
  await fill(sheet(page, "Precios por sucursal"), { Centro: "61.50", Roma: "70" });
  await press(page, "Guardar");
  await expect(card(page, "Platillo 5")).toContainText("$61.50");
  await syncUntil(device, "SELECT price FROM menu_items WHERE id = 'item_5'", [{ price: 6150 }]);

  await floorOf(page).startOrder("4");
  const order = orderScreen(page);
  // This card is awaited first because a hidden check also passes while the screen is still empty.
  // Once Platillo 5 is there, the absence of the paused dishes means something.
  await expect(order.card("Platillo 5")).toContainText("$61.50");
  for (const paused of dishes(1, 2, 3)) await expect(order.card(paused)).toBeHidden();
});

test("late replies never replace the list of the current filter", async ({ device, server }) => {
  const { page } = device;
  seedLongMenu(server);
  const menu = await openMenu(device, server, "Productos");
  await expect(menu.listed).toHaveCount(50);
  // Counting starts once the first page is on screen, so both numbers begin level. A request that
  // is aborted raises no "requestfinished" and would keep them apart for good.
  const listings = { asked: 0, answered: 0 };
  page.on("request", (request) => request.url().includes("/catalogo?") && listings.asked++);
  page.on("requestfinished", (request) => request.url().includes("/catalogo?") && listings.answered++);
  // Used before a second look at the list: without it the check would pass at once on the rows
  // already there, before a late reply had its chance to replace them.
  const allAnswered = () => expect.poll(() => listings.asked - listings.answered).toBe(0);

  // Holds the second page of the unfiltered list, and "reached" tells that the request is under
  // way before the filter is typed.
  const secondPage = server.faults.holdReply(/catalogo\?.*page=2/);
  await press(page, "Cargar mas");
  await secondPage.reached;
  // "platillo 12" has 11 characters, so there is one random delay of up to 300 ms for each key,
  // and replies may come back in another order than they were asked for.
  server.faults.delay(LISTING, () => Math.random() * 300, { times: 11 });
  // Typing key by key sends the list through the filters in between; fill would set the last one
  // straight away.
  await menu.search.pressSequentially("platillo 12");
  await expect(menu.listed).toHaveText(dishes(12, 120));
  // The oldest request is answered last, when the filtered list is already shown. Its 50 rows must
  // be neither added to the two matches nor put in their place.
  secondPage.release();
  await allAnswered();
  await expect(menu.listed).toHaveText(dishes(12, 120));
  // However often the list was asked for, the costs were fetched once.
  expect(server.requests.filter((call) => call.includes("/costeo/"))).toHaveLength(1);

  // A reload that was answered before a change does not stand for the one that follows it.
  const outdated = server.faults.holdReply(LISTING);
  // The reload after the copy is the one held, and it still knows Platillo 120 as active. The
  // fault takes a single reply, so the reload after the pause gets through and shows the list
  // without it.
  await press(card(page, "Platillo 12"), "Duplicar");
  await outdated.reached;
  await press(card(page, "Platillo 120"), "Pausar");
  await expect(menu.listed).toHaveText(["Platillo 12", "Platillo 12 copia"]);
  outdated.release();
  await allAnswered();
  await expect(menu.listed).toHaveText(["Platillo 12", "Platillo 12 copia"]);
});

test("a category created as unavailable ends so, and only an empty one is deleted", async ({
  device,
  server,
}) => {
  const { page } = device;
  const menu = await openMenu(device, server, "Categorías");
  // Creating a category as unavailable takes a second call, a PATCH, and that is the one that
  // fails here. The category exists by then, so the sheet turns into the one for editing, and
  // saving again changes it instead of creating another.
  server.faults.fail("PATCH /v1/admin/catalogo/categorias/", { message: "Intenta de nuevo." });
  await menu.addCategory("Temporada", "No");
  await expect(sheet(page, "Editar categoría")).toContainText("Intenta de nuevo.");
  await press(sheet(page, "Editar categoría"), "Guardar");
  await expect(card(page, "Temporada")).toContainText("Inactiva");

  // Reads the list anew at each call. A row that is missing gives -1, and the poll below would
  // then wait for -2, which can never come.
  const position = async () => (await menu.listed.allInnerTexts()).indexOf("Temporada");
  const before = await position();
  await press(card(page, "Temporada"), "Subir");
  await expect.poll(position).toBe(before - 1);

  // A category with products is refused in a dialog that can only be accepted.
  await press(card(page, "Tacos").first(), "Eliminar");
  await press(page.getByRole("alertdialog", { name: "No se puede eliminar" }), "Aceptar");
  await press(card(page, "Temporada"), "Eliminar");
  await confirm(page, '¿Eliminar "Temporada" permanentemente?');
  await expect(card(page, "Temporada")).toBeHidden();
  // One DELETE in all: the refusal for Tacos was decided without sending anything.
  expect(writesTo(server).filter((call) => call.startsWith("DELETE"))).toHaveLength(1);
});

test("the product sheets send nothing that is invalid, and neither a late cost nor a tick moves a row", async ({
  device,
  server,
}) => {
  const { page } = device;
  const boxOfGringa = () => card(page, "Gringa").boundingBox();
  // At 3000 cents the tacos are cheap enough for their cost to bring up the "Margen bajo" label,
  // which is how the test knows that the costs have arrived.
  server.edit(DEMO.organizationId, ({ menuItems }) =>
    Object.assign(requireById(menuItems, demoId("item", "Tacos al pastor"), "Faltan los tacos."), {
      price: 3000,
    }),
  );
  // Held before the menu is opened, as the costs are asked for on the way in. The row can then be
  // measured without them and once more with them.
  const costs = server.faults.holdReply("GET /v1/admin/costeo/");
  const menu = await openMenu(device, server, "Productos");
  const withoutCosts = await boxOfGringa();
  costs.release();
  await expect(card(page, "Tacos al pastor")).toContainText("Margen bajo");
  expect(await boxOfGringa()).toEqual(withoutCosts);

  await press(card(page, "Gringa"), "Editar");
  const form = sheet(page, "Editar producto");
  await expect(form.getByRole("button", { name: "Cocina", pressed: true })).toBeVisible();
  // With the stations of Roma still unanswered, the form may offer only "Caja (no se prepara)".
  // Cocina belonged to the branch chosen before and must not be carried over, so saving asks for a
  // station.
  const stations = server.faults.holdReply("GET /v1/admin/estaciones");
  await press(form, "Roma");
  await expect(card(page, "Estacion").getByRole("button")).toHaveText(["Caja (no se prepara)"]);
  stations.release();
  await press(form, "Guardar");
  await expect(form.getByRole("alert")).toHaveText(["Selecciona una estación."]);
  await press(form, "Cancelar");

  // Measured with the pointer already on the card, so that an effect of hovering does not pass for
  // a shift caused by the tick.
  await card(page, "Gringa").hover();
  const unticked = await boxOfGringa();
  await menu.select("Gringa");
  expect(await boxOfGringa()).toEqual(unticked);
  await press(page, "Editar en lote", "Aplicar");
  const bulk = sheet(page, "Editar en lote");
  await expect(bulk.getByRole("alert")).toHaveText("Captura al menos un cambio (categoría, precio o tasa).");
  // Up to here the form was refused and cancelled, and the bulk sheet applied with nothing filled
  // in: none of it may have reached the server as a write.
  expect(writesTo(server)).toEqual([]);

  // The session ends with the sheet open. Once the PIN is given the change goes through without
  // pressing "Aplicar" again. The comma in the price separates thousands.
  server.expireSessions();
  await fill(bulk, { Precio: "1,250.50" });
  await press(bulk, "Aplicar");
  await authorizeAs(page, "owner");
  await expect(card(page, "Gringa")).toContainText("$1,250.50");
});

test("branch prices that could not be read are saved all the same, and none is lost", async ({
  device,
  server,
}) => {
  const { page } = device;
  await openMenu(device, server, "Productos");
  // Syncs fail from here to the end, so the device cannot learn of the branch added next.
  server.faults.fail("GET /v1/sync/", { times: Infinity });
  const unheardOf = { branchId: "branch_new", priceCents: 9900, active: false };
  // What edit returns is the server's own record of the product, not a snapshot, so polling it
  // later shows what the save has written.
  const extras = server.edit(DEMO.organizationId, (organization) => {
    organization.branches.push(
      ...organization.branches.slice(-1).map((branch) => ({ ...branch, id: unheardOf.branchId })),
    );
    return Object.assign(productExtras(organization, GRINGA), { branchPrices: [unheardOf] });
  });

  // The sheet opens without the current prices, so it cannot know that branch_new has one. Saving
  // Roma's 70 must add 7000 cents for that branch and leave the other entry as it was.
  server.faults.fail(DETAIL, { message: "Sin detalle." });
  await press(card(page, "Gringa"), "Precios");
  const prices = sheet(page, "Precios por sucursal");
  await expect(prices).toContainText("Sin detalle.");
  await fill(prices, { Roma: "70" });
  await press(prices, "Guardar");
  await expect
    .poll(() => extras.branchPrices)
    .toEqual([{ branchId: DEMO.secondBranchId, priceCents: 7000, active: true }, unheardOf]);
});

async function uploadPicture(page: Page, configuration: Locator): Promise<void> {
  // The wait starts before the press and is awaited after it; started later, it could miss the
  // event.
  const chooser = page.waitForEvent("filechooser");
  await press(configuration, "Galeria");
  // The path is relative to the working directory of the run. The icon is 512 pixels wide, which
  // the test looks for afterwards.
  await (await chooser).setFiles({
    name: "gringa.png",
    mimeType: "image/png",
    buffer: await readFile("build/icon.png"),
  });
}

test("a product gets its picture, ingredients, allergens and combo, and none leaks to the next", async ({
  device,
  server,
}) => {
  const { page } = device;
  const menu = await openMenu(device, server, "Productos");
  const configuration = await menu.configure("Gringa", "Imagen");
  await fill(configuration, { "Texto alternativo": "Gringa dorada" });
  await uploadPicture(page, configuration);
  // An image that failed to load has a natural width of 0, so the width proves more than the
  // element being visible.
  await expect(configuration.getByRole("img", { name: "Gringa dorada" })).toHaveJSProperty(
    "naturalWidth",
    512,
  );
  await press(configuration, "Quitar");
  await expect(configuration.getByText("Sin imagen")).toBeVisible();

  await press(configuration, "Ingredientes", "Agregar ingrediente", "Aguacate (kg)", "Agregar ingrediente");
  // The same article exists once per branch, and only the branch at the end of the label tells the
  // two apart.
  await expect(configuration.getByRole("button", { name: "Carne al pastor" })).toHaveText([
    "Carne al pastor (kg) · Centro",
    "Carne al pastor (kg) · Roma",
  ]);
  // Aguacate goes in a second time, which gives two quantity boxes of the same name. The first
  // gets a 0, which is refused, and the last a decimal comma, which is read as 0.25.
  await press(configuration, "Aguacate (kg)");
  const quantities = configuration.getByRole("textbox", { name: "Cantidad de Aguacate" });
  await quantities.first().fill("0");
  await quantities.last().fill("0,25");
  await press(configuration, "Guardar ingredientes");
  await expect(configuration.getByRole("alert")).toHaveText('Captura una cantidad valida para "Aguacate".');
  await configuration.getByRole("button", { name: "Quitar Aguacate" }).first().click();
  const rice = { ingredientId: demoId("article", "Arroz"), ingredientName: "Arroz", quantity: 2, unit: "kg" };
  // Rice is added on the server while the sheet is open. A save that simply replaced the recipe
  // with what the sheet knows would drop it.
  server.edit(DEMO.organizationId, (organization) =>
    productExtras(organization, GRINGA).ingredients.push({
      ...rice,
      id: "rice",
      unitCostCents: 0,
      sortOrder: 0,
    }),
  );
  await press(configuration, "Guardar ingredientes");
  await expect(quantities).toHaveValue("0.25");
  // Somebody else's, added meanwhile.
  await expect(configuration.getByRole("textbox", { name: "Cantidad de Arroz" })).toHaveValue("2");

  await press(configuration, "Alergenos");
  // Set by hand, and brought by the recipe too.
  server.edit(DEMO.organizationId, (organization) =>
    productExtras(organization, GRINGA).allergenIds.push("allergen_gluten", "allergen_gluten"),
  );
  // Dairy is typed twice and gluten is on the server twice, yet each must be shown once, and
  // gluten must survive a save that did not mention it.
  await fill(configuration, { "IDs de alergenos": "allergen_dairy\nallergen_dairy" });
  await press(configuration, "Guardar alergenos");
  await expect(configuration.getByText(/^(Gluten|Lácteos)$/)).toHaveText(["Gluten", "Lácteos"]);

  await press(configuration, "Combos");
  await fill(configuration, { Nombre: "Bebida" });
  await press(configuration, "Crear grupo de combo", "Agregar producto");
  await fill(configuration, { "Precio extra": "5" });
  await press(card(page, "Agregar producto al combo"), "Refresco", "Agregar producto");
  await expect(card(page, "Bebida")).toContainText("Refresco x1 +5.00");

  // Typed but not saved: the form of the next product has to start empty.
  await fill(configuration, { Nombre: "A medias" });
  await press(configuration, "Cerrar");
  await press(card(page, "Alambre"), "Configurar");
  await expect(card(page, "Nuevo grupo de combo").getByLabel("Nombre")).toHaveValue("");
  await expect(card(page, "Bebida")).toBeHidden();
  await press(configuration, "Cerrar");
  await menu.open("Productos");
  await expect(card(page, "Gringa")).toContainText(/Costo \$\d+\.\d\d.*% margen/);
  await press(card(page, "Gringa"), "Precios");
  // A new branch price has to change the margin on the card as well, not just the price.
  await fill(sheet(page, "Precios por sucursal"), { Centro: "195" });
  await press(page, "Guardar");
  await expect(card(page, "Gringa")).toContainText("60% margen");
});

test("modifiers are edited and deleted, and a failed save keeps what was typed", async ({
  device,
  server,
}) => {
  const { page } = device;
  const menu = await openMenu(device, server, "Productos");
  const configuration = await menu.configure("Gringa", "Modificadores");
  await press(card(page, "Carne"), "Editar grupo");
  // The fault strikes once. The second press saves without typing again, so the new name can only
  // come from what the form has kept.
  server.faults.fail("PATCH /v1/admin/catalogo/modificadores/", { message: "Intenta de nuevo." });
  await fill(configuration, { Nombre: "Guiso" });
  await press(configuration, "Guardar grupo");
  await expect(configuration.getByRole("alert")).toHaveText("Intenta de nuevo.");
  await press(configuration, "Guardar grupo");

  // Looked up by its new name, so the steps that follow also show that the rename was stored.
  const group = card(page, "Guiso");
  await press(group, "Pastor +0.00");
  await fill(group, { "Precio adicional": "-5" });
  // The label carries the surcharge, so pressing "Pastor -5.00" waits until the lower price has
  // been saved.
  await press(group, "Guardar opción", "Pastor -5.00");
  await press(card(page, "Editar opción"), "Eliminar");
  await confirm(page, "Eliminar Pastor?");
  // The notice comes first, because the check for absence would otherwise not tell a deletion from
  // a list being redrawn.
  await expect(menu.notice("Opción eliminada.")).toBeVisible();
  await expect(group).not.toContainText("Pastor");

  await press(group, "Eliminar");
  await confirm(page, "Eliminar Guiso y sus opciones?");
  await expect(menu.notice("Grupo eliminado.")).toBeVisible();
  await expect(group).toBeHidden();
});

testWithCamera("a photo from the camera becomes the product's picture", async ({ device, server }) => {
  const menu = await openMenu(device, server, "Productos");
  const configuration = await menu.configure("Gringa", "Imagen");
  await press(configuration, "Camara");
  await press(sheet(device.page, "Cámara"), "Tomar foto");

  // No alternative text was entered, so the picture goes by the default one. Its 640 pixels set it
  // apart from the 512 of the uploaded icon.
  await expect(configuration.getByRole("img", { name: "Imagen del producto" })).toHaveJSProperty(
    "naturalWidth",
    640,
  );
});
