/*
 * Drives the back office through the real interface against the demo server, one story per test.
 * Besides tapping, a test edits the server's state to play another user, makes requests fail, or
 * holds back a reply to fix the order of events. What the screen can't prove is checked in the
 * server's records, the device's own database or its saved files. Faults have to be set before the
 * tap that sends the request, and a held reply has to be reached before it is released.
 */
import { readdir } from "node:fs/promises";
import { expect, type Page } from "@playwright/test";
import decodeQR from "qr/decode.js";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { requireById } from "#dev/server/http/errors.ts";
import { putRecord } from "#dev/server/sync/records.ts";
import { card, openModule, press, row, sheet } from "./drivers/backoffice.ts";
import { floorOf } from "./drivers/floor.ts";
import { heading } from "./drivers/frame.ts";
import { authorizeAs, signInAs, submitPairingCode, typePin } from "./drivers/identity.ts";
import { kitchenDisplay } from "./drivers/kitchen.ts";
import type { Device } from "./support/device.ts";
import { test } from "./support/test.ts";

/**
 * Appears once a request that needed the PIN has been given up, either within the screen or as an
 * alert.
 */
const PIN_REQUIRED = "Confirma tu PIN para continuar.";
/**
 * Too narrow to show the list beside a module, which is when the buttons for going back appear.
 */
const NARROW = { width: 600, height: 860 };

/**
 * The label has to match exactly, or "Nombre" would also find "Nombre POS". The search is confined
 * to dialogs, so a field of the screen behind is not picked up.
 */
const field = (page: Page, label: string) =>
  page.getByRole("dialog").getByRole("textbox", { name: label, exact: true });
/**
 * Confirmations have the role `alertdialog`, which a search for `dialog` does not return, so
 * questions and sheets are not confused.
 */
const question = (page: Page) => page.getByRole("alertdialog");
/**
 * Asks through the page's own bridge. If the bridge were missing this would give `undefined`,
 * which `toBeNull` does not accept, so a broken page can't pass for an erased token.
 */
const deviceToken = ({ page }: Device) =>
  page.evaluate(() => window.tolmarDesktop?.secureStore.getItem("dazirero.deviceSession.token"));

test("the hub offers each role its modules, beside the list or over it", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "server");
  await openModule(page, "Mi perfil");
  await expect(page.getByText(/^Tolmar Dev \d/)).toBeVisible();
  await expect(page.getByText("Dispositivo vinculado para operar este restaurante.")).toBeVisible();
  await expect(page.getByText("Mesero", { exact: true })).toBeVisible();
  // The waiter isn't offered this group at all, rather than seeing it disabled.
  await expect(page.getByRole("region", { name: "Durante el turno" })).toHaveCount(0);
  await row(page, "Cambiar usuario").click();
  // The next sign-in starts from the entry screen, so the test waits until the page is back there.
  await page.waitForURL((url) => url.pathname === "/");

  await signInAs(device, server, "manager");
  await openModule(page, "Configurar mesas");
  // Given a list, `toHaveText` checks the number and the order too: the manager has exactly these
  // two modules in the group.
  await expect(page.getByRole("region", { name: "Menú y servicio" }).getByRole("button")).toHaveText([
    /^Estaciones/,
    /^Configurar mesas/,
  ]);
  await expect(heading(page, "Zonas")).toBeVisible();
  await expect(page.getByRole("button", { name: "Volver a Más" })).toHaveCount(0);

  await page.setViewportSize(NARROW);
  // On a narrow page, leaving a zone takes two steps: back to the zones, and from there back to
  // the list.
  await press(page, "Configurar mesas", "Terraza, 4 mesas", "Volver a Zonas", "Volver a Más");
  await row(page, "Biometría").click();
  await expect(sheet(page, "Biometría").getByRole("button", { name: "Activar biometría" })).toBeDisabled();
});

test("with an expired session, one PIN sheet settles every request that waits", async ({
  device,
  server,
}) => {
  const { page } = device;
  const pinSheet = sheet(page, "Confirmar PIN");
  // A function, so that polling counts the server's log afresh. The text has to match the whole
  // logged request.
  const employeeRequests = () =>
    server.requests.filter((request) => request === "GET /v1/admin/empleados").length;
  await signInAs(device, server, "owner");
  await openModule(page, "Estaciones");
  // The stations have to finish loading before the sessions expire, or their own request could be
  // the one that asks for the PIN.
  await expect(card(page, "Barra").first()).toBeVisible();
  // Or sync might learn of the expiry first, and the requests counted here would never be sent.
  server.faults.fail(/\/v1\/sync\//, { status: 503, times: Infinity });
  server.expireSessions();

  await press(page, "Dispositivos");
  await expect(pinSheet).toHaveCount(1);
  // The employees' request has been sent once and is not repeated while the sheet waits.
  await expect.poll(employeeRequests).toBe(1);
  await press(pinSheet, "Cancelar");
  await expect(page.getByText(PIN_REQUIRED)).toBeVisible();

  // Cancelling gave up the waiting requests, so the retry sends new ones and the count rises to
  // two.
  await press(page, "Reintentar");
  await expect.poll(employeeRequests).toBe(2);
  // Five digits are one too few, and the sheet says so instead of accepting them.
  await pinSheet.getByLabel(/dígitos ingresados/).fill("11111");
  await press(pinSheet, "Autorizar");
  await expect(pinSheet).toContainText("El PIN debe tener 6 digitos.");
  // The right PIN lets the waiting requests finish without another retry. The form below shows an
  // employee's name, so the employees have arrived as well as the devices.
  await authorizeAs(page, "owner");
  await press(card(page, "Equipo 1"), "Editar");
  await expect(sheet(page, "Editar dispositivo")).toContainText(DEMO_STAFF.server.name);

  // A save that fails offline leaves the sheet open with the typed name in it, so saving again is
  // enough once the connection is back.
  await device.goOffline();
  await field(page, "Nombre").fill("Caja principal");
  await press(page, "Guardar");
  await expect(page.getByText("Este modulo requiere conexion a internet.")).toBeVisible();
  await device.goOnline();
  await press(page, "Guardar");
  await expect(page.getByText("Dispositivo Caja principal actualizado.")).toBeVisible();
});

test("a new cook pairs a device, changes his PIN and sees only his station; revoking wipes it", async ({
  restaurant,
  device,
  server,
}) => {
  const { page } = device;
  // Reads a value that the sheet reveals, such as a PIN or a code. It has to be called before
  // "Listo" closes the sheet.
  const revealed = async (title: string) => (await sheet(page, title).getByRole("status").innerText()).trim();
  await signInAs(device, server, "manager");
  await openModule(page, "Empleados");
  await press(page, "Nuevo");
  await field(page, "Nombre").fill("Pepe Luna");
  await press(sheet(page, "Alta rápida"), "Cocina", "Barra", "Guardar");
  const temporaryPin = await revealed("PIN temporal");
  await press(page, "Listo");
  await expect(page.getByText("Empleado Pepe Luna creado.")).toBeVisible();
  await press(card(page, "Pepe Luna"), "Parear");
  const code = await revealed("Código de pareo");
  await press(page, "Listo");

  // A second device, independent of the manager's: it is paired with the code and unlocked with
  // the temporary PIN read above.
  const bar = await restaurant.startDevice("barra");
  await press(bar.page, "Vincular este equipo");
  await submitPairingCode(bar.page, code);
  await typePin(bar.page, temporaryPin);
  // The temporary PIN leads to choosing a new one, and only after that does the device reach the
  // kitchen screen.
  await bar.page.getByLabel(/^PIN nuevo/).fill("135790");
  await bar.page.getByLabel(/^Confirma el PIN/).fill("135790");
  await press(bar.page, "Guardar PIN");
  await bar.page.waitForURL(/kds/);

  const floor = floorOf(page);
  // One round for two stations: the tacos are made in the kitchen and the drink at the bar, so the
  // bar should receive a single ticket.
  await floor.sendFirstRound("4", "Tacos al pastor", "Agua de horchata");
  const kitchen = kitchenDisplay(bar.page);
  // The order has to travel from one device to the other through the server, hence the longer
  // wait.
  await expect(kitchen.ticket("Mesa 4", "Agua de horchata")).toBeVisible({ timeout: 45_000 });
  await expect(kitchen.tickets).toHaveCount(1);

  await openModule(page, "Empleados");
  // The manager's list now shows the PIN as active, because the cook replaced the temporary one on
  // his own device.
  await expect(card(page, "Pepe Luna")).toContainText("PIN activo");
  await press(page, "Dispositivos");
  await press(card(page, "Tablet de Pepe Luna"), "Revocar");
  // The card and the question both have a button named "Revocar", so the second tap is confined to
  // the question.
  await press(question(page), "Revocar");
  await expect(card(page, "Tablet de Pepe Luna")).toContainText("Revocado");
  await expect(card(page, "Tablet de Pepe Luna").getByRole("button")).toHaveCount(0);

  // The revoked device is opened again and his PIN is typed, which brings up the notice. Its users
  // are gone from the local database by then.
  await bar.open("/");
  await typePin(bar.page, "135790");
  await expect(question(bar.page)).toContainText("Dispositivo desvinculado");
  expect(await bar.sql("SELECT id FROM users")).toEqual([]);
});

test("a cook's form shows his station, though it is inactive and his other branch's are unknown", async ({
  device,
  server,
}) => {
  const { page } = device;
  // Looks the cook up on every call, so the poll at the end sees the record as it is after the
  // save.
  const cook = () => requireById(server.organization(DEMO.organizationId).users, DEMO_STAFF.kitchen.id, "");
  server.edit(DEMO.organizationId, ({ preparationAreas }) => {
    const bar = requireById(preparationAreas, demoId("area", "Barra"), "");
    bar.active = false;
    // The cook's one station is the inactive one, and he gains a second branch whose station list
    // is made to fail below.
    cook().preparationAreaIds = [bar.id];
    cook().branchIds.push(DEMO.secondBranchId);
  });
  server.faults.fail(`GET /v1/admin/estaciones?branchId=${DEMO.secondBranchId}`);
  await signInAs(device, server, "manager");
  await openModule(page, "Empleados");
  await press(card(page, DEMO_STAFF.kitchen.name), "Editar");
  // Tapping the inactive station clears it. If the form left it out, it could not be removed, and
  // the list would not end up empty.
  await press(sheet(page, "Editar empleado"), "Barra (inactiva)", "Guardar");
  await expect.poll(() => cook().preparationAreaIds).toEqual([]);
});

test("a manager resets a PIN, archives an employee and issues a device's code", async ({
  device,
  server,
}) => {
  const { page } = device;
  // A locator is resolved at each use, so this one follows the card as its text and buttons
  // change.
  const waiter = card(page, DEMO_STAFF.server.name);
  await signInAs(device, server, "manager");
  await openModule(page, "Empleados");
  await press(waiter, "PIN");
  // The field drops the letter: "24a6802" becomes "246802", which is why the confirmation typed
  // below matches.
  await page.getByLabel("Nuevo PIN").fill("24a6802");
  await press(page, "Guardar PIN");
  await expect(page.getByText("Los PINs no coinciden.")).toBeVisible();
  await page.getByLabel("Confirmar PIN").fill("246802");
  await press(page, "Guardar PIN");
  await expect(sheet(page, "PIN actualizado")).toContainText("246802");
  await press(page, "Listo");
  // A PIN set by a manager counts as temporary, like the one given to a new employee.
  await expect(waiter).toContainText("PIN temporal");

  await press(waiter, "Archivar");
  await press(question(page), "Archivar");
  await expect(page.getByText("Empleado Diego Salas archivado.")).toBeVisible();
  // An archived employee stays in the list, but a device can no longer be paired for him.
  await expect(waiter.getByRole("button", { name: "Parear" })).toBeDisabled();

  // Two groups of three characters joined by a hyphen, taken from the capital letters and the
  // digits 2 to 9.
  const code = page.getByText(/^[A-Z2-9]{3}-[A-Z2-9]{3}$/);
  await press(page, "Dispositivos", "Nuevo");
  await field(page, "Nombre del dispositivo").fill("Barra");
  await press(page, "Generar");
  await expect(code).toBeVisible();
  // Choosing another platform withdraws the code already generated, so one made for the earlier
  // choice can't be handed out.
  await press(page, "iOS");
  await expect(code).toHaveCount(0);
});

test("an edit puts back nothing that another changed meanwhile, and the header's buttons keep their places", async ({
  device,
  server,
}) => {
  const { page } = device;
  await signInAs(device, server, "owner");
  // Holding the listing back keeps the module in its loading state while the button's position is
  // measured.
  const listing = server.faults.holdReply("GET /v1/admin/catalogo?");
  await openModule(page, "Menú");
  await page.getByRole("button", { name: /^Productos / }).click();
  const refresh = page.getByRole("button", { name: "Actualizar", exact: true });
  // With `trial`, nothing is hovered, but Playwright still waits until the button is visible and
  // no longer moving, so the measurement is not taken halfway through an animation.
  await refresh.hover({ trial: true });
  const before = await refresh.boundingBox();
  // Released only after the server has received the request, which means the first measurement
  // belongs to the loading state.
  await listing.reached;
  listing.release();
  await expect(card(page, "Gringa")).toBeVisible();
  expect(await refresh.boundingBox()).toEqual(before);

  await press(card(page, "Gringa"), "Editar");
  await field(page, "Nombre POS").fill("Gringa grande");
  // Another user changes the price while the form still holds the old one. The save has to send
  // the new name without restoring that price. 8200 is shown as $82.00, since prices are in
  // hundredths.
  server.edit(DEMO.organizationId, ({ menuItems }) =>
    Object.assign(requireById(menuItems, demoId("item", "Gringa"), "Falta la gringa."), { price: 8200 }),
  );
  await press(sheet(page, "Editar producto"), "Guardar");
  await expect(card(page, "Gringa grande")).toContainText("$82.00");

  await openModule(page, "Empleados");
  const { id, name } = DEMO_STAFF.server;
  // The list has to be there before the fault is set, or loading it would use up the failure meant
  // for the save.
  await expect(card(page, name)).toBeVisible();
  // The form opens from the list. Only its save asks the server.
  server.faults.fail("GET /v1/admin/empleados", { message: "Sin línea." });
  await press(card(page, name), "Editar");
  await field(page, "Nombre").fill("Mesero del lunes");
  await press(sheet(page, "Editar empleado"), "Guardar");
  await expect(sheet(page, "Editar empleado")).toContainText("Sin línea.");
  // Between the failed save and its repetition the waiter is archived elsewhere. Saving the name
  // must not make him active again.
  server.edit(DEMO.organizationId, ({ users }) =>
    Object.assign(requireById(users, id, "Falta el mesero."), { status: "disabled" }),
  );
  await press(sheet(page, "Editar empleado"), "Guardar");
  await expect(card(page, "Mesero del lunes")).toContainText("Archivado");
});

test("a slow reply or page for an earlier filter never replaces the current list", async ({
  device,
  server,
}) => {
  const { page } = device;
  const rows = page.getByRole("region", { name: "Checadas recientes" }).getByText(/^Entrada /);
  const shiftsCall = /staff\/shifts/;
  const deliver = async (held: { release(): void }) => {
    // The wait is set up before the release, since the event could otherwise pass unnoticed.
    const arrived = page.waitForEvent("requestfinished", (request) => shiftsCall.test(request.url()));
    held.release();
    await arrived;
    // The query's result doesn't matter. Its round trip gives the page time to act on the late
    // reply before the rows are counted.
    await device.sql("SELECT 1");
  };
  const clockIn = (day: number) =>
    server.edit(DEMO.organizationId, (organization) => {
      const [id, { branchId }] = [`shift_${day}`, DEMO];
      // Months count from zero, so this is a day in January.
      const clockInAt = new Date(2026, 0, day).toISOString();
      // Days 1 and 2 get no clock-out, which leaves two open shifts. The other 28 of the first 30
      // end the moment they start.
      const payload = {
        id,
        branchId,
        userId: DEMO_STAFF.server.id,
        clockInAt,
        clockOutAt: day > 2 ? clockInAt : null,
      };
      putRecord(organization, { type: "staff_shift", id, branchId, payload });
    });
  for (let day = 1; day <= 30; day++) clockIn(day);
  await signInAs(device, server, "owner");
  await openModule(page, "Empleados");
  await press(page, "Checadas");
  // A page holds 25 rows, so five of the 30 shifts are left for the next one.
  await expect(rows).toHaveCount(25);

  // The reply held back is first a further page and then another filter. In both rounds "Abiertas"
  // overtakes it and must keep its two rows. A late page of five wrongly appended would make them
  // seven.
  for (const overtaken of ["Cargar más", "Cerradas"]) {
    // Only one reply is held: the call for "Abiertas" fits the same pattern and still gets
    // through.
    const held = server.faults.holdReply(shiftsCall);
    await press(page, overtaken);
    await held.reached;
    await press(page, "Abiertas");
    await expect(rows).toHaveCount(2);
    await deliver(held);
    await expect(rows).toHaveCount(2);
    await press(page, "Todas");
    await expect(rows).toHaveCount(25);
  }

  // It pushes a row that is shown already onto the next page.
  clockIn(31);
  // There are now 31 shifts, so the second page has six rows, one of them already on screen. 25 +
  // 6 - 1 gives 30; without removing the duplicate there would be 31.
  await press(page, "Cargar más");
  await expect(rows).toHaveCount(30);
  await expect(page.getByRole("button", { name: "Cargar más" })).toHaveCount(0);
  server.faults.fail(shiftsCall, { message: "Sin servicio." });
  await press(page, "Abiertas");
  await expect(page.getByText("No se pudieron cargar checadas: Sin servicio.")).toBeVisible();
  // A failed filter leaves the previous list in place under the message.
  await expect(rows).toHaveCount(30);
});

test("a new zone and table reach the floor, and the saved QR picture holds its link", async ({
  device,
  server,
}) => {
  const { page } = device;
  await signInAs(device, server, "owner");
  await openModule(page, "Configurar mesas");
  await press(page, "Nueva zona");
  await field(page, "Nombre").fill("Patio");
  // One chain of taps: the zone is saved, opened while still empty, and given its first table.
  await press(page, "Guardar", "Patio, 0 mesas", "Agregar la primera mesa");
  await field(page, "Número").fill("P1");
  // The first save of the table fails. The sheet stays open with its values, so a second tap on
  // "Guardar" is enough.
  server.faults.fail(/\/layout$/, { message: "Sin servicio." });
  await press(page, "Redonda", "Guardar");
  await expect(sheet(page, "Nueva mesa")).toContainText("Sin servicio.");
  await press(page, "Guardar");
  // The count of one shows that the repeated save did not leave a second table behind.
  await expect(page.getByText("Centro · 1 mesa")).toBeVisible();

  await press(card(page, "Mesa P1"), "QR");
  await press(page, "Compartir imagen");
  await expect(page.getByText("Archivo guardado.")).toBeVisible();
  // The newest QR record on the server holds the link that the picture, the clipboard and the
  // export are about.
  const link = server.records(DEMO.organizationId, "table_qr_code").at(-1)?.payload.url;
  expect(await scan(page, await device.savedFile("qr-centro-mesa-p1.png"))).toBe(link);

  await press(page, "Copiar liga");
  await expect(page.getByText("Liga copiada al portapapeles.")).toBeVisible();
  await press(page, "Cerrar", "Editar zona");
  // The field serves only to reveal what the clipboard holds. The sheet is cancelled afterwards,
  // so the link is not saved as the zone's order.
  await field(page, "Orden").clear();
  await page.keyboard.press("Control+V");
  await expect(field(page, "Orden")).toHaveValue(String(link));
  await press(page, "Cancelar", "Volver a Zonas", "Exportar", "Compartir CSV");
  await expect(page.getByText("Archivo guardado.")).toBeVisible();
  // The file begins with a byte order mark, by which spreadsheet programs recognise UTF-8. `\s+`
  // accepts either kind of line break after the header.
  expect(String(await device.savedFile("qr-mesas-centro.csv"))).toMatch(/^\uFEFFzona,mesa,url\s+Patio,P1,/);

  await press(page, "Cerrar", "Sincronización", "Reintentar sincronización");
  await expect(page.getByText("Sincronización reintentada.")).toBeVisible();
  const floor = floorOf(page);
  await floor.open();
  // The tab appears once the new zone has reached the device's own database, so it is given more
  // time than usual.
  await page.getByRole("tab", { name: /^Patio/ }).click({ timeout: 30_000 });
  await expect(floor.table("P1")).toHaveCount(1);
  // The shape chosen as "Redonda" arrives in the local table as `round`.
  expect(await device.sql("SELECT shape FROM dining_tables WHERE number = 'P1'")).toEqual([
    { shape: "round" },
  ]);
});

test("a station's PIN request is given up when its screen is left, and the next one asks again", async ({
  device,
  server,
}) => {
  const { page } = device;
  await signInAs(device, server, "owner");
  await openModule(page, "Estaciones");
  await press(page, "Nuevo");
  await field(page, "Nombre").fill("Parrilla");
  await press(page, "Crear estación");
  // Changing the station's type warns about the products and the printer it would move. Cancelling
  // leaves Barra as it was for the rest of the test.
  await press(card(page, "Barra").first(), "Editar");
  await press(sheet(page, "Editar estación"), "Cocina");
  await expect(
    page.getByText(/^Al cambiar el tipo, \d+ productos y 1 impresora pasan a imprimir como cocina\.$/),
  ).toBeVisible();
  await press(page, "Cancelar");

  server.expireSessions();
  // With the session expired, this request waits on the PIN sheet. It is the one given up when the
  // screen is left.
  await press(card(page, "Parrilla"), "Desactivar");
  await expect(sheet(page, "Confirmar PIN")).toBeVisible();
  // No tap gets past the sheet, but a notification can still lead elsewhere.
  await page.locator("nav [role=tab]").first().dispatchEvent("click");
  await expect(question(page)).toContainText(PIN_REQUIRED);
  await press(question(page), "Aceptar");

  await page.getByRole("navigation").getByRole("tab", { name: "Más" }).click();
  // Coming back brings up the PIN sheet again, so the abandoned request has not blocked later
  // ones.
  await authorizeAs(page, "owner");
  await press(card(page, "Parrilla"), "Eliminar Parrilla");
  await press(question(page), "Eliminar");
  // Seeing Barra first proves that the list is there. Otherwise an empty or loading list would
  // pass the check that Parrilla is gone.
  await expect(card(page, "Barra").first()).toBeVisible();
  await expect(card(page, "Parrilla")).toHaveCount(0);
});

test("with the server failing, the sync screen shows what failed and exports no secret", async ({
  device,
  server,
}) => {
  const { page } = device;
  const problems = page.getByRole("region", { name: "Problemas locales" });
  // The conflict is put straight into the server's state, so the screen has one to dismiss without
  // two devices having to clash.
  server.organization(DEMO.organizationId).sync.conflicts.push({
    id: "conflict_1",
    organizationId: DEMO.organizationId,
    branchId: DEMO.branchId,
    syncEventId: null,
    aggregateType: "cash_shift",
    aggregateId: "shift_1",
    reason: "cash_register_already_open",
    status: "open",
    payload: {},
    createdAt: "2026-01-01T00:00:00.000Z",
    resolvedAt: null,
  });
  await signInAs(device, server, "owner");
  await openModule(page, "Sincronización");
  await press(card(page, "cash_register_already_open"), "Ignorar");
  await expect(page.getByText("Conflicto remoto ignorado.")).toBeVisible();
  await expect(page.getByText("Sin conflictos en la nube.")).toBeVisible();

  // The text carries an address and a bearer token on purpose, so that the export can be searched
  // for both.
  const message = "Falla para lupita@example.mx con Bearer abc.123";
  server.faults.fail(/\/v1\/sync\//, { message, times: Infinity });
  // Sync may run at any moment, and would replace the failure before the export is read.
  await device.sql(
    "CREATE TRIGGER keep_failed BEFORE UPDATE ON sync_outbox WHEN old.status = 'error' BEGIN SELECT RAISE(IGNORE); END",
  );
  // A row marked as pending gives sync something to send, and therefore something to fail on.
  await device.sql("UPDATE gift_cards SET current_balance = 100, sync_status = 'pending' RETURNING id");
  await press(page, "Reintentar sincronización");
  await expect(page.getByRole("alert")).toHaveText(message);
  await expect(problems).toContainText("gift_card");
  await expect(page.getByText("Servidor no disponible")).toBeVisible();

  // The server is stopped before the export, which shows that the file can be made without it and
  // still holds the earlier failure.
  await server.stop();
  await press(page, "Exportar diagnóstico");
  await expect(page.getByText("Archivo guardado.")).toBeVisible();
  // The export is the first file this test saves, so the folder's first entry is taken without
  // knowing its name.
  const [name = ""] = await readdir(device.downloadsFolder);
  const diagnostic = String(await device.savedFile(name));
  expect(diagnostic).not.toMatch(/@|abc\.123/);
  // Checks the real tokens of the server's sessions as well, not just the one planted in the
  // message.
  for (const { accessToken } of server.state.sessions) expect(diagnostic).not.toContain(accessToken);
  const error = "Falla para [email] con Bearer [redacted]";
  expect(JSON.parse(diagnostic)).toMatchObject({
    sync: { latestIssue: { lastError: error } },
    backend: { status: "error", error },
  });

  // The trigger has to go first, because it blocks updates to failed events. The stopped server's
  // connection error can then replace the earlier message.
  await device.sql("DROP TRIGGER keep_failed");
  await press(page, "Reintentar sincronización");
  await expect(page.getByRole("alert")).toHaveText("Revisa la conexión a internet.");
  await expect(problems).toContainText(/gift_card.*Revisa la conexión a internet\./);

  // The fault was set to repeat without end, so restarting the server alone would not bring sync
  // back.
  server.faults.clear();
  await server.start();
  await press(page, "Reintentar sincronización");
  await expect(page.getByText("Sincronización reintentada.")).toBeVisible();
  await expect(problems).toContainText("Sin eventos fallidos.");

  await device.goOffline();
  await signInAs(device, server, "owner");
  await openModule(page, "Sincronización");
  await press(page, "Reintentar sincronización");
  await expect(page.getByText("Revisa la conexión a internet.").first()).toBeVisible();
  // Offline, the screen must not claim to be in sync. Just the visible texts count.
  await expect(page.getByText("Sincronizado", { exact: true }).filter({ visible: true })).toHaveCount(0);
});

test("erasing the device or the account leaves neither data nor token, and only once allowed", async ({
  device,
  server,
}) => {
  const { page } = device;
  // Three signs together: the page is back at its start, the local users are gone, and the
  // device's token has been removed.
  const expectErased = async () => {
    await expect(heading(page, "Empieza aquí")).toBeVisible();
    expect(await device.sql("SELECT id FROM users")).toEqual([]);
    expect(await deviceToken(device)).toBeNull();
  };
  await signInAs(device, server, "server");
  // Makes sure there is a token to begin with, so that its absence later means something.
  expect(await deviceToken(device)).toBeTruthy();
  await openModule(page, "Zona de riesgo");
  await expect(row(page, "Eliminar cuenta y todos los datos")).toHaveCount(0);
  await row(page, "Eliminar datos locales del restaurante").click();
  // The field turns the text into capitals but keeps the trailing space, and the button accepts it
  // all the same.
  await field(page, "ELIMINAR").fill("eliminar ");
  // The first tap leads to the PIN and the second backs out of it. The typed word survives, so it
  // need not be entered again.
  await press(page, "Eliminar", "Cancelar");
  await expect(field(page, "ELIMINAR")).toHaveValue("ELIMINAR ");
  await press(page, "Eliminar");
  await page.getByLabel(/dígitos ingresados/).fill("000000");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("dialog").getByRole("alert")).toHaveText("PIN incorrecto.");
  // For the device's own data the waiter's PIN is enough.
  await authorizeAs(page, "server");
  await expectErased();

  await signInAs(device, server, "owner");
  await openModule(page, "Zona de riesgo");
  await row(page, "Eliminar cuenta y todos los datos").click();
  await field(page, "ELIMINAR CUENTA").fill("eliminar cuenta");
  await field(page, "Motivo (opcional)").fill(" Cerramos ");
  // The typed phrase alone does not enable the button. The statement below has to be ticked too.
  await expect(page.getByRole("button", { name: "Eliminar cuenta", exact: true })).toBeDisabled();
  await page.getByText(/^Entiendo que/).click();
  await press(page, "Eliminar cuenta");
  // An administrator's PIN is refused here, since closing the account takes the owner's.
  await authorizeAs(page, "admin");
  await expect(page.getByRole("dialog").getByRole("alert")).toBeVisible();
  // The server turns down the first valid request. The token must still be there afterwards, as
  // nothing may be erased before the server has agreed.
  server.faults.fail("POST /v1/account/deletion-requests", { status: 409, message: "Intenta más tarde." });
  await authorizeAs(page, "owner");
  await expect(page.getByText("Intenta más tarde.")).toBeVisible();
  expect(await deviceToken(device)).toBeTruthy();
  await authorizeAs(page, "owner");
  await expectErased();
  // The spaces around the typed reason are gone from what the server stores.
  expect(server.organization(DEMO.organizationId).deletion?.reason).toBe("Cerramos");
});

/** Reads a picture as a phone would once it is printed: smaller, with paper around it. */
async function scan(page: Page, png: Buffer): Promise<string> {
  const size = 400;
  // The picture crosses into the page as a plain list of numbers, since arguments have to be
  // serialisable, and is turned back into bytes there.
  const pixels = await page.evaluate(
    async ([bytes, size]) => {
      const picture = await createImageBitmap(new Blob([Uint8Array.from(bytes)]));
      const paper = new OffscreenCanvas(size, size).getContext("2d");
      if (!paper) throw new Error("No canvas.");
      // A new canvas is transparent, and its pixels read as black. The white fill provides the
      // light margin that a QR reader needs around the code.
      paper.fillStyle = "white";
      paper.fillRect(0, 0, size, size);
      // A margin of 40 on each side leaves 400 - 80 = 320 pixels for the picture in both
      // directions.
      paper.drawImage(picture, 40, 40, size - 80, size - 80);
      return paper.getImageData(0, 0, size, size).data;
    },
    [[...png], size] as const,
  );
  // The size has to agree with the data, which holds four bytes per pixel: 400 × 400 × 4 = 640000.
  return decodeQR({ width: size, height: size, data: pixels });
}
