/*
 * Follows devices and employees through sign-up, pairing, PIN sign-in, lockout, revocation and
 * reset. The tests change the demo server's records directly, behind the app's back, and make
 * chosen requests fail, hang or wait for their reply. What the app made of it is read from the
 * page and, where the screen can't tell, from the device's own database. Much depends on the order
 * of events, so faults are set before the step that meets them, and the tests wait for a
 * particular request or state before they go on.
 */
import { expect, type Page, type Request } from "@playwright/test";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { issueDemoPairingCode } from "#dev/demo/seedDemo.ts";
import { requireById } from "#dev/server/http/errors.ts";
import { hasPin, setPin } from "#dev/server/organization/employees.ts";
import type { Employee, Organization } from "#dev/server/organization/organization.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { card, openModule, press } from "./drivers/backoffice.ts";
import { openShift } from "./drivers/cash.ts";
import { payAndLeave, preparePayment } from "./drivers/charge.ts";
import { button, heading, navigateTo } from "./drivers/frame.ts";
import { pairDevice, pinScreen, signInAs, submitPairingCode, typePin } from "./drivers/identity.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import { testWithCamera } from "./support/camera.ts";
import { test } from "./support/test.ts";

/**
 * The employee called server is renamed, as the tests already use that name for the server
 * fixture.
 */
const { cashier, manager, owner, server: waiter } = DEMO_STAFF;

/**
 * Runs the work on the server's own record of the employee and hands back its result, so it serves
 * both to change a record and to read from it.
 */
function withEmployee<T>(
  server: StandInServer,
  id: string,
  work: (employee: Employee, organization: Organization) => T,
) {
  return server.edit(DEMO.organizationId, (organization) =>
    work(requireById(organization.users, id, id), organization),
  );
}

/** Opens the till and leaves a bill of $85 on the charge screen. */
async function openTakeoutBill(page: Page): Promise<void> {
  await openShift(page, "1000");
  await pedidosOf(page).startTakeout();
  const order = orderScreen(page);
  await order.add("Tacos al pastor");
  await order.send();
  await order.charge();
}

test("a new owner signs up, through slips and a failed pairing, and signs in", async ({
  device: { page },
  server,
}) => {
  const alert = page.getByRole("alert");
  const code = page.getByRole("textbox", { name: "Código de 6 dígitos" });
  // A function rather than a value, because resending the code replaces the one mailed first.
  const mailedCode = () => server.lastCodeMailedTo("ana@fonda.example") ?? "";

  await button(page, "¿Cómo funciona Tolmar?").click();
  await page.getByRole("dialog").getByRole("button", { name: "Abrir mi restaurante" }).click();
  await page.getByLabel("Nombre del dueño").fill("Ana Luna");
  // Typed with a leading space and capitals, while the code is looked up under the plain
  // lower-case address.
  await page.getByLabel("Correo").fill(" Ana@Fonda.example");
  await page.getByLabel("Contraseña", { exact: true }).fill("mole poblano 1");
  await button(page, "Continuar").click();
  await expect(alert).toHaveText("Acepta los Términos y Condiciones para continuar.");
  await page.getByRole("checkbox").check();
  await button(page, "Continuar").click();

  await expect(page.getByRole("button", { name: /^Reenviar código en/ })).toBeDisabled();
  // Two digits too many for a field of six; the form must still be accepted and sent.
  await code.fill(`${mailedCode()}99`);
  await page.getByLabel("¿Cómo se llama tu restaurante?").fill("La Fonda");
  await button(page, "Agregar una mesa").click();
  // This refusal is shown as an expired code, which leads on to resending it.
  server.faults.fail("POST /v1/auth/register/organization", { status: 401 });
  await button(page, "Crear mi restaurante").click();

  await expect(page.getByText("Tu código de verificación expiró.")).toBeVisible();
  await button(page, "Reenviar código").click();
  await expect(
    page.getByText(/^Te reenviamos un código nuevo\..* Si ya tienes cuenta, el código no llegará/),
  ).toBeVisible();
  await code.fill(mailedCode());
  // The account exists by now and only the pairing fails, so the retry must finish from there
  // without a second sign-up.
  server.faults.fail("POST /v1/auth/device/pair");
  await button(page, "Crear mi restaurante").click();
  await button(page, "Reintentar").click();

  // The second entry differs in its last digit. After the mismatch both entries are asked for
  // again, which is why the PIN is typed twice in a row from here on.
  await typePin(page, "246810");
  await typePin(page, "246811");
  await expect(alert).toHaveText("Los PIN no coinciden. Vuelve a crearlo.");
  await expect(button(page, "Regresar")).toBeHidden();
  server.faults.fail("POST /v1/account/device-pin", { status: 401 });
  await typePin(page, "246810".repeat(2));
  // The way back, hidden before, is offered once saving the PIN has failed. Leaving the dialog
  // with "Volver" lets the PIN be chosen afresh.
  await button(page, "Regresar").click();
  await press(page.getByRole("alertdialog"), "Volver");
  await typePin(page, "246810".repeat(2));
  await expect(heading(page, "«La Fonda» está listo")).toBeVisible();
  // The count includes the table added in the form, so that choice outlived the failed attempts.
  await expect(page.getByText("7 mesas te esperan en el salón.")).toBeVisible();

  await button(page, "Entrar con mi PIN").click();
  await expect(page.getByText("Sucursal Matriz")).toBeVisible();
  await typePin(page, "246810");
  await expect(page).toHaveURL(/\/home$/);
});

test("a device paired by a typed code signs a cashier in with the server stopped", async ({
  device,
  server,
}) => {
  const { page } = device;
  await button(page, "Vincular este equipo").click();
  await submitPairingCode(page, "AAAAAA");
  await expect(page.getByRole("alert")).toContainText("Código inválido o expirado.");
  await expect(page.getByRole("textbox")).toHaveValue("");

  const code = issueDemoPairingCode(server).toLowerCase();
  // Lower case and a hyphen after the third character must both be accepted, as in "abc-def". The
  // text goes to whatever has the focus, so the field must have kept or regained it after the
  // wrong code.
  await page.keyboard.insertText(`${code.slice(0, 3)}-${code.slice(3)}`);
  await button(page, "Vincular equipo").click();
  await expect(heading(page, DEMO.name)).toBeVisible();
  await expect(page.getByText("En línea")).toBeVisible();

  // Stopped before the restart, so the sign-in has to work from what the pairing left on the
  // device.
  await server.stop();
  await page.clock.install();
  await device.restart();
  await expect(pinScreen(page)).toBeVisible();
  // The status changes only after a probe has failed. Each round skips 15 seconds and looks for
  // half a second, which leaves time for many rounds.
  await expect(async () => {
    await page.clock.fastForward(15_000);
    await expect(page.getByText("En línea")).toBeHidden({ timeout: 500 });
  }).toPass();
  await typePin(page, cashier.pin);
  await expect(page).toHaveURL(/\/pedidos$/);
});

testWithCamera(
  "a device is paired by showing its camera the QR",
  async ({ device: { page }, server, camera }) => {
    await button(page, "Vincular este equipo").click();
    await button(page, "Escanear QR").click();
    await expect(page.getByRole("alert")).toContainText("El QR no contiene un código válido.");

    // The code belongs to the second branch, and the branch name below shows that the scanned code
    // decided where the device went.
    await camera.showQr(`tolmar://device-pair?code=${issueDemoPairingCode(server, DEMO.secondBranchId)}`);
    await button(page, "Escanear QR").click();
    await expect(page.getByText("Sucursal Roma")).toBeVisible();
  },
);

test("wrong PINs lock sign-in for a time, also across a reload, and half a PIN stays as typed", async ({
  device,
  server,
}) => {
  const { page } = device;
  await page.clock.install();
  await pairDevice(device, server);
  // One wrong PIN for each message: a warning that one attempt is left, the plain error, then the
  // lock. The second pattern is anchored at both ends so that the warning can't pass for it.
  // "00:1" fits any rest from 10 to 19 seconds, as the countdown runs on meanwhile.
  for (const status of [
    "PIN incorrecto. 1 intento antes del bloqueo.",
    /^PIN incorrecto\.$/,
    "Intenta de nuevo en 00:1",
  ]) {
    await typePin(page, "000000");
    await expect(page.getByText(status)).toBeVisible();
  }

  await page.reload();
  await expect(page.getByText("Intenta de nuevo en 00:")).toBeVisible();
  await expect(button(page, "Dígito 4")).toBeDisabled();

  // Once the first lock is over, a single wrong PIN locks again; the free attempts don't start
  // anew.
  await page.clock.fastForward(15_000);
  await typePin(page, "000000");
  await expect(page.getByText("Intenta de nuevo en 00:")).toBeVisible();

  // With the clock a day back, a lock kept only as an end time would last a day longer. The first
  // two digits are typed now and the rest a minute later, so the entry must neither be blocked nor
  // cleared in between.
  await page.clock.setSystemTime(Date.now() - DAY_MS);
  await typePin(page, cashier.pin.slice(0, 2));
  await page.clock.fastForward(60_000);
  await typePin(page, cashier.pin.slice(2));
  await expect(page).toHaveURL(/\/pedidos$/);
});

test("a start that failed on a full disk is tried again, and then syncs", async ({ device, server }) => {
  const { page } = device;
  const execute = (sql: string) => page.evaluate((text) => window.tolmarDesktop?.db.execAsync(text), sql);
  await pairDevice(device, server);
  // A temporary trigger belongs to the database connection, not to the page, so it is still in
  // force after the reload. It makes the insert that the start needs fail with the text of a full
  // disk.
  await execute(
    "CREATE TEMP TRIGGER no_room BEFORE INSERT ON schema_meta BEGIN SELECT RAISE(ABORT, 'Disco lleno'); END",
  );
  await page.reload();
  await expect(heading(page, "No pudimos abrir la app")).toBeVisible();
  await expect(page.getByRole("button")).toHaveText(["Reintentar", "Vincular dispositivo"]);

  // The bridge still works while the error screen shows, so the obstacle can be removed from that
  // same page.
  await execute("DROP TRIGGER no_room");
  // The wait begins together with the click, as the request could otherwise be sent before anyone
  // listens.
  await Promise.all([page.waitForRequest("**/v1/sync/events"), button(page, "Reintentar").click()]);
  await expect(pinScreen(page)).toBeVisible();
});

test("a temporary PIN is changed under the employee's own session and then no longer works", async ({
  device,
  server,
}) => {
  const { page } = device;
  // Set before the pairing, so the device receives the temporary PIN with its first data.
  withEmployee(server, waiter.id, (employee, organization) =>
    setPin(organization, employee, "909090", { mustChange: true }),
  );
  // Fills both fields anew each time, so it can be repeated inside the retry loops below.
  async function choosePin(pin: string): Promise<void> {
    await page.getByLabel("PIN nuevo").fill(pin);
    await page.getByLabel("Confirma el PIN").fill(pin);
    await button(page, "Guardar PIN").click();
  }

  // Finds whose session a request was sent under. The device's own session has a userId of null,
  // while a token the server doesn't know gives undefined, so the null expected below can't come
  // from a stray token.
  async function holderOf(call: Request) {
    const authorization = await call.headerValue("authorization");
    return server.state.sessions.find(({ accessToken }) => authorization === `Bearer ${accessToken}`)?.userId;
  }

  // Until his own session arrives, the current one is still the pairing's.
  const ownSession = server.faults.hang(/account-sessions\/pin$/);
  await pairDevice(device, server);
  await typePin(page, "909090");
  await choosePin("135790");
  await expect(page.getByRole("alert")).toContainText("Conectando con el servidor.");
  ownSession.release();
  // The session arrives some time after the release, and until then the form answers with the
  // connection message. So the whole entry is repeated until the server itself refuses the PIN,
  // which is the owner's.
  await expect(async () => {
    await choosePin(owner.pin);
    await expect(page.getByRole("alert")).toContainText("Ese PIN ya está en uso.", { timeout: 1000 });
  }).toPass();

  // Cancelling ends that session: the PIN screen is back to the device's own token.
  const nextCall = page.waitForRequest("**/v1/device/workspace");
  await button(page, "Cancelar").click();
  expect(await holderOf(await nextCall)).toBeNull();

  // Cancelling changed nothing: the temporary PIN still opens the same form.
  await typePin(page, "909090");
  await expect(async () => {
    await choosePin("135790");
    await expect(page).toHaveURL(/\/tables$/, { timeout: 3000 });
  }).toPass();
  expect(withEmployee(server, waiter.id, (employee) => hasPin(employee, "135790"))).toBe(true);

  // Without the server, the device must reject the old PIN and accept the new one from its own
  // records.
  await server.stop();
  await page.reload();
  await typePin(page, "909090");
  await expect(page.getByText("PIN incorrecto.")).toBeVisible();
  await typePin(page, "135790");
  await expect(page).toHaveURL(/\/tables$/);
});

test("an idle manager is locked out, and the next employee can neither answer for him nor get back to his screens", async ({
  device,
  server,
}) => {
  const { page } = device;
  await page.clock.install();
  await pairDevice(device, server);
  await device.open("/admin-employees");
  await typePin(page, manager.pin);
  await expect(page).toHaveURL(/\/admin-employees$/);
  // Looked up by tag, because a lookup by role passes over hidden elements and would miss a screen
  // still mounted underneath.
  const managersScreen = page.locator("h1", { hasText: "Empleados" });
  await expect(managersScreen).toBeVisible();
  // Leaves the question open on purpose: the lock has to take the dialog away, or the next
  // employee could confirm it.
  await press(card(page, cashier.name), "Archivar");
  await expect(page.getByRole("alertdialog")).toBeVisible();
  const historyLength = () => page.evaluate(() => history.length);
  // Read before the lock. The same length after the waiter's sign-in means that neither step added
  // an entry to the history.
  const entriesBeforeLock = await historyLength();

  await page.clock.fastForward("05:30");
  await expect(page).toHaveURL(/\/$/);
  await expect(page.getByRole("alertdialog")).toHaveCount(0);
  await typePin(page, waiter.pin);
  await expect(page).toHaveURL(/\/tables$/);
  await expect(page.getByRole("tab", { name: "Inicio" })).toHaveCount(0);
  // Not even hidden under the waiter's screen, nor a step back in the browser.
  await expect(managersScreen).toHaveCount(0);
  expect(await historyLength()).toBe(entriesBeforeLock);

  await navigateTo(page, "/admin-employees");
  await expect(page).toHaveURL(/\/tables$/);
});

test("a disabled employee is signed out and an unsent sale kept; revoking the device wipes it", async ({
  device,
  server,
}) => {
  const { page } = device;
  const sales = () => device.sql("SELECT amount FROM payments WHERE sync_status <> 'synced'");
  // Every upload fails for the whole test, so the payment stays unsent on the device.
  server.faults.fail("POST /v1/sync/events", { times: Infinity });
  await signInAs(device, server, "cashier");
  await openTakeoutBill(page);
  await payAndLeave(page);

  // The PIN screen opens offline and no pull succeeds, so the device learns of the change only once he is in.
  server.faults.fail("GET /v1/sync/materialized-records", { times: Infinity });
  await device.goOffline();
  // Waits until the app has asked for its workspace and failed. Without that, the request might go
  // out after the connection is back and bring the change before the waiter signs in.
  await Promise.all([
    page.waitForEvent("requestfailed", (call) => call.url().endsWith("/workspace")),
    device.open("/"),
  ]);
  withEmployee(server, waiter.id, (employee) => Object.assign(employee, { status: "disabled" }));
  await device.goOnline();
  await typePin(page, waiter.pin);
  await expect(page.getByRole("alertdialog")).toContainText("Tu acceso a esta sucursal fue revocado.");
  await button(page, "Aceptar").click();
  // The first time his PIN still worked from stored data; now the device knows better and rejects
  // it without a dialog.
  await typePin(page, waiter.pin);
  await expect(page.getByText("PIN incorrecto.")).toBeVisible();
  // Amounts are kept in cents, so the $85 bill is 8500. Signing the waiter out must not touch a
  // sale that isn't his.
  expect(await sales()).toEqual([{ amount: 8500 }]);

  server.edit(DEMO.organizationId, ({ devices }) => {
    for (const paired of devices) paired.status = "revoked";
  });
  // Signing in makes the device learn that it was revoked. Then even the unsent sale goes, and the
  // query below finds an empty table.
  await typePin(page, cashier.pin);
  await page.getByRole("alertdialog", { name: "Dispositivo desvinculado" }).getByRole("button").click();
  await expect(heading(page, "Vincula este equipo")).toBeVisible();
  expect(await sales()).toEqual([]);
});

test("a cashier archived from another device is signed out once her payment is written", async ({
  device: office,
  restaurant,
  server,
}) => {
  const till = await restaurant.startDevice("barra");
  const { page } = till;
  await signInAs(office, server, "manager");
  await openModule(office.page, "Empleados");
  await signInAs(till, server, "cashier");
  await openTakeoutBill(page);
  await preparePayment(page, { method: "Terminal Clip" });
  // The payment is now halfway: the request has reached the server, but the till has no reply yet.
  const terminalReply = server.faults.holdReply("POST /v1/clip/pinpad/orders");
  await press(page, "Confirmar pago");
  await terminalReply.reached;

  await press(card(office.page, cashier.name), "Archivar");
  await press(office.page.getByRole("alertdialog"), "Archivar");
  // Proves that the archiving has arrived on the till. Only then does the open payment screen show
  // that the sign-out is waiting for the payment.
  await expect
    .poll(() => till.sql("SELECT id FROM users WHERE status = 'disabled'"), { timeout: 30_000 })
    .toEqual([{ id: cashier.id }]);
  await expect(heading(page, "Registrar pago")).toBeVisible();

  terminalReply.release();
  await expect(page.getByRole("alertdialog")).toContainText("Tu acceso a esta sucursal fue revocado.");
  await press(page, "Aceptar");
  await expect(pinScreen(page)).toBeVisible();
  // Polled, as the upload may end after the sign-out. The payment must be both written and synced
  // although its cashier has lost access.
  await expect
    .poll(() => till.sql("SELECT amount, sync_status FROM payments"))
    .toEqual([{ amount: 8500, sync_status: "synced" }]);
});

test("a reset, once confirmed, leaves the device ready for another branch", async ({ device, server }) => {
  const { page } = device;
  await pairDevice(device, server);
  await button(page, "Restablecer dispositivo").click();
  await button(page, "Restablecer").click();
  await expect(heading(page, "Vincula este equipo")).toBeVisible();
  // The stored credentials must be gone, since the next pairing is for another branch.
  expect(await device.sql("SELECT id FROM local_auth_credentials")).toEqual([]);

  await submitPairingCode(page, issueDemoPairingCode(server, DEMO.secondBranchId));
  // Her PIN is recognised, but she doesn't belong to the second branch, so she gets the message
  // about access instead of a wrong PIN.
  await typePin(page, cashier.pin);
  await expect(
    page.getByText("Este usuario no tiene acceso a la sucursal de este dispositivo."),
  ).toBeVisible();
});
