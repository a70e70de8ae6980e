/*
 * Runs axe over the app's screens in three journeys: the way in and the customer's page, a service
 * from table to payment, and the reports with the back office. A journey drives the interface to a
 * screen, waits for something that proves it has loaded, and hands that to `audit`, which records
 * serious and critical findings without stopping. `auditSheet` does the same for a dialog and then
 * closes it, so that the journey can go on from where it was. Routes that can be opened directly
 * are listed in `VISITS`, which the last journey walks through.
 */
import { AxeBuilder } from "@axe-core/playwright";
import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { placeDemoOnlineOrder } from "#dev/demo/onlineOrdering.ts";
import { seedDemoSalesWeek } from "#dev/demo/salesWeek.ts";
import { addQrOrder, addWaiterCall } from "#dev/server/ordering/tableRequests.ts";
import { ADMIN_MODULES } from "#src/backoffice/rules/hub/adminModules.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { getReportCatalogItems } from "#src/reports/rules/reportCatalog.ts";
import type { RoutePath } from "#src/ui/navigation/routes.ts";
import { card, press } from "./drivers/backoffice.ts";
import { openShift } from "./drivers/cash.ts";
import { preparePayment } from "./drivers/charge.ts";
import { countGuests, floorOf } from "./drivers/floor.ts";
import { navigateTo, openHub } from "./drivers/frame.ts";
import { pairDevice, pinScreen, signInAs } from "./drivers/identity.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import { openStorefront } from "./drivers/publicOrdering.ts";
import { test } from "./support/test.ts";

// Each journey makes dozens of audits.
test.slow();

/**
 * The spoken names that are part of the product's wording and say what a control does rather than all it
 * shows: the button that reads "4 comensales" is "Editar comensales". Any other must contain its text.
 */
const FIXED_NAMES = [
  "Cuenta y dispositivo",
  "Servicio",
  "Nueva orden",
  "Corte del día",
  "Ir a Cocina",
  "Abrir Panel Dueño",
  "Editar comensales",
  /^Nueva orden: /,
  /^Mesa \S+( · \$.+)?$/,
  /^Agregar /,
  // A filter with its count, a zone, and an order's row.
  /: \d+$/,
  /, \d+ mesas$/,
  /^#\d+ · /,
  /^(Empresa|Sucursal · .+|Cocina|Barra): /,
  ...ADMIN_MODULES.map(({ title }) => title),
  ...getReportCatalogItems().map(({ title }) => title),
];

/**
 * Takes the spoken name from the markup that axe reports for an element. A plain string has to
 * equal the name, so "Servicio" doesn't excuse "Servicio de mesa", while a pattern may match part
 * of it.
 */
function hasFixedName(html: string): boolean {
  const name = /aria-label="([^"]*)"/.exec(html)?.[1] ?? "";
  return FIXED_NAMES.some((fixed) => (typeof fixed === "string" ? fixed === name : fixed.test(name)));
}

/** The routes that need a story to reach, and that the journeys below audit on their way. */
type JourneyPath =
  | "/"
  | "/welcome"
  | "/device-claim"
  | "/onboarding"
  | "/cash-gate"
  | "/order"
  | "/charge"
  | "/(tabs)/tables"
  | "/(tabs)/pedidos"
  | "/(tabs)/kds"
  | "/public-ordering/[token]";

/**
 * How the last journey opens a screen, recognises it, and finds the sheets to audit on it.
 */
interface Visit {
  /** A text that is there only once the screen has loaded. */
  shows: string;
  /**
   * Appended to the path as it stands, so it has to include the question mark.
   */
  query?: string;
  /** The buttons that open its main sheets. */
  sheets?: string[];
}

/** A new route does not compile until it is here. */
const VISITS: Record<Exclude<RoutePath, JourneyPath>, Visit> = {
  "/(tabs)/home": { shows: "Top del día" },
  "/(tabs)/reports": { shows: "Top productos" },
  "/(tabs)/more": { shows: "Zona de riesgo" },
  "/report-detail": { query: "?reportId=operational-daily", shows: "Venta por servicio" },
  "/manager": { shows: "Caja del turno" },
  "/admin-cash": { shows: "Caja principal", sheets: ["Nuevo"] },
  "/admin-order-recovery": { shows: "Autorizar consulta" },
  "/admin-expenses": { shows: "Renta", sheets: ["Nuevo"] },
  "/printer-status": { shows: "127.0.0.1", sheets: ["Nuevo"] },
  "/admin-menu": { shows: "Recetas" },
  "/admin-recipes": { shows: "Salsa verde", sheets: ["Editar", "Producir"] },
  "/admin-stations": { shows: "Desactivar", sheets: ["Nuevo"] },
  "/admin-tickets": { shows: "Todo heredado" },
  "/admin-tables": { shows: "Terraza", sheets: ["Nueva zona"] },
  "/admin-inventory": { shows: "Aguacate", sheets: ["Nuevo", "Nueva compra", "Registrar merma"] },
  "/admin-suppliers": { shows: "Molino La Espiga", sheets: ["Nuevo", "Detalle"] },
  "/admin-employees": { shows: DEMO_STAFF.cashier.name, sheets: ["Nuevo"] },
  "/admin-devices": { shows: "Revocar", sheets: ["Nuevo"] },
  "/admin-sync": { shows: "Base local" },
  "/change-pin": { shows: "Define tu PIN" },
};

/**
 * Hidden copies of the words don't count, and taking the first match avoids Playwright's error
 * when a locator fits several elements.
 */
const text = (page: Page, words: string) => page.getByText(words).filter({ visible: true }).first();

/** Audits the page once `shown` is on it. A finding fails the test at its end, so that one run lists all. */
async function audit(shown: Locator): Promise<void> {
  // Without this wait, axe could examine a screen that is still loading and report on the wrong
  // content.
  await expect(shown).toBeVisible();
  const page = shown.page();
  // The pages have no frames, and the other mode opens a tab for each audit.
  const { violations } = await new AxeBuilder({ page })
    .setLegacyMode()
    .options({ resultTypes: ["violations"] })
    // The brand's palette is fixed.
    .disableRules(["color-contrast"])
    .analyze();
  // Lesser impacts are dropped. The rest is flattened to one entry per element, so one rule broken
  // by two buttons gives two findings. A mismatch between name and text is forgiven only for the
  // fixed names.
  const findings = violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => ({ id, html })))
    .filter(({ id, html }) => id !== "label-content-name-mismatch" || !hasFixedName(html));
  // The message names the path and the awaited element, because several audits in one journey may
  // share a path.
  expect.soft(findings, `${new URL(page.url()).pathname} with ${shown}`).toEqual([]);
}

/** Opens a sheet with the first button of that name, audits it and closes it. */
async function auditSheet(page: Page, button: string | RegExp): Promise<void> {
  const sheets = page.getByRole("dialog");
  // Sheets can be stacked. With one already open, the new one is the second, which is `nth(1)`, so
  // the earlier count serves as its index.
  const alreadyOpen = await sheets.count();
  // `exact` affects names given as strings. A pattern decides for itself how much it matches.
  await page.getByRole("button", { name: button, exact: true }).first().click();
  await audit(sheets.nth(alreadyOpen));
  await page.keyboard.press("Escape");
  // The sheet has to be gone before the journey continues, or it would cover the next button.
  await expect(sheets).toHaveCount(alreadyOpen);
}

test("the way in and the customer's page are accessible", async ({ restaurant, device, server }) => {
  const { page } = device;
  await audit(text(page, "Vincular este equipo"));
  await auditSheet(page, "¿Cómo funciona Tolmar?");
  await device.open("/onboarding");
  await audit(text(page, "Nombre del dueño"));
  await device.open("/device-claim");
  await audit(text(page, "Escanear QR"));

  // The page's clock goes back a day so that the shift is opened yesterday. Once the clock is put
  // right, a new sign-in comes upon a shift left open, which is the screen to audit.
  await page.clock.setSystemTime(Date.now() - DAY_MS);
  await device.open("/welcome");
  await pairDevice(device, server);
  await audit(pinScreen(page));
  await signInAs(device, server, "cashier");
  await openShift(page, "1000");
  await page.clock.setSystemTime(Date.now());
  await signInAs(device, server, "cashier");
  await audit(text(page, "El turno de ayer sigue abierto"));

  const phone = await openStorefront(restaurant);
  await phone.add("Tacos al pastor", 2);
  await phone.askForDelivery("Regina 12");
  await audit(phone.card("Resumen"));
});

test("the screens of a service are accessible", async ({ device, server }) => {
  const { page } = device;
  const floor = floorOf(page);
  const order = orderScreen(page);
  // The online order, the waiter call and the QR order are put on the server before the sign-in,
  // so that the screens below have something to show.
  placeDemoOnlineOrder(server);
  server.edit(DEMO.organizationId, (organization) => {
    addWaiterCall(organization, { tableId: demoId("table", "2") });
    const lines = [{ menuItemId: demoId("item", "Guacamole") }];
    addQrOrder(organization, { tableId: demoId("table", "3"), lines });
  });
  await signInAs(device, server, "manager");
  // The shift is opened first, since the journey ends with a cash payment.
  await openShift(page, "1000");
  await audit(text(page, "Turno en curso"));

  await pedidosOf(page).open();
  await audit(text(page, "Sofía Luna"));
  await auditSheet(page, "Nueva orden: Para llevar");
  await auditSheet(page, "Nueva orden: Delivery");

  await floor.open();
  await floor.selectTable("4");
  // Selecting the table opens a dialog, which is audited here because `countGuests` then deals
  // with it.
  await audit(page.getByRole("dialog"));
  await countGuests(page);
  await floor.add("Tacos al pastor");
  await audit(text(page, "Llamadas de mesa"));
  await press(page, "Agregar del menú");
  await audit(floor.menu);

  await floor.openFullAccount();
  await audit(order.card("Gringa"));
  await auditSheet(page, /^Gringa, /);
  // Sending the order is what puts Mesa 4 on the kitchen screen audited below.
  await order.send();
  await audit(await order.openAccount());
  await auditSheet(page, /^Corregir/);
  await order.closeAccount();
  await order.leave();

  await openHub(page, "Cocina");
  await audit(page.getByRole("article", { name: "Mesa 4" }));
  await auditSheet(page, "Filtros");
  await auditSheet(page, /^Alertas KDS/);

  await floor.open();
  await floor.serveAll();
  await floor.charge();
  await audit(card(page, "Descuento de cuenta"));
  // Opens the discount sheet only to audit it. Escape closes it with nothing applied.
  await auditSheet(page, "Aplicar");
  // The amount received has to exceed the total, or there would be no change to show on the next
  // line.
  await preparePayment(page, { received: "200" });
  await audit(text(page, "Cambio a entregar"));
  await press(page, "Confirmar pago");
  await audit(text(page, "Pago registrado"));
});

test("the reports and the back office are accessible", async ({ device, server }) => {
  const { page } = device;
  // Seeded before the sign-in so that the reports have sales to show.
  seedDemoSalesWeek(server, { days: 1 });
  await signInAs(device, server, "owner");

  for (const [path, { query = "", shows, sheets = [] }] of Object.entries(VISITS)) {
    await navigateTo(page, path + query);
    // A group in parentheses is not part of the address: `/(tabs)/reports` is served at
    // `/reports`. The check also catches a redirect, which would have the wrong screen audited.
    await expect(page).toHaveURL(({ pathname }) => pathname === path.replace("/(tabs)", ""));
    await audit(text(page, shows));
    // The sheets are opened one at a time, since `auditSheet` expects its own to be the one added.
    for (const button of sheets) await auditSheet(page, button);
  }

  // The product list lies inside the menu module, so it is reached by tapping through rather than
  // by a path of its own.
  await navigateTo(page, "/(tabs)/more");
  await press(page, "Menú");
  await page.getByRole("button", { name: /^Productos / }).click();
  await audit(card(page, "Tacos al pastor"));
  for (const button of ["Nuevo", "Precios", "Configurar"]) await auditSheet(page, button);
});
