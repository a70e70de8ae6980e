import { rm, writeFile } from "node:fs/promises";
import { expect, type Page } from "@playwright/test";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { placeDemoOnlineOrder } from "#dev/demo/onlineOrdering.ts";
import { seedDemoSalesWeek } from "#dev/demo/salesWeek.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { formatShortDayMonth, localDateKey, startOfLocalDay } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { card, press } from "./drivers/backoffice.ts";
import { openShift } from "./drivers/cash.ts";
import { payAndLeave } from "./drivers/charge.ts";
import { floorOf } from "./drivers/floor.ts";
import { navigateTo, openHub } from "./drivers/frame.ts";
import { signInAs } from "./drivers/identity.ts";
import { answerOnlineOrder } from "./drivers/publicOrdering.ts";
import type { Device } from "./support/device.ts";
import { test } from "./support/test.ts";

/** 20:00 in Mexico is already the next day in UTC. It lies in the past, where no session has expired. */
const EVENING = new Date(startOfLocalDay(new Date(), -1).setHours(20));
/**
 * If the tests run on the 10th, EVENING is the 9th at 20:00 and this key names the 9th. A screen
 * or file name that took its date from UTC would say the 10th and fail.
 */
const TODAY = localDateKey(EVENING);

/**
 * The seeding and the clock come before sign-in, so that the app never loads under the real date.
 * `days` sets how much history there is: the first test passes 2 because it divides by the
 * previous day's sales.
 */
async function arriveInTheEvening(device: Device, server: StandInServer, days: number) {
  seedDemoSalesWeek(server, { now: EVENING, days });
  await device.page.clock.setSystemTime(EVENING);
  await signInAs(device, server, "owner");
}

/**
 * Amounts are in cents. Each payment's `createdAt` is turned into a local day before it is
 * compared, so one taken at 20:00 counts for that evening although its UTC date is a day later.
 */
function salesOnServer(server: StandInServer, branchId: string, day = TODAY): number {
  const payments = server
    .records(DEMO.organizationId, "payment")
    .filter(
      (record) => record.branchId === branchId && localDateKey(String(record.payload.createdAt)) === day,
    );
  return sumBy(payments, (record) => Number(record.payload.amount));
}

async function openReport(page: Page, title: string) {
  await page.getByRole("tab", { name: "Reportes" }).click();
  await press(page, title);
}

/**
 * Yields one array per row. Rows must end in a bare `\n`, and a line break at the very end leaves
 * a last row holding one empty field.
 */
function parseCsv(text: string): string[][] {
  const rows: string[][] = [[]];
  // Each match is one field with the separator behind it. The quoted form is tried first and may
  // contain commas and line breaks; inside it a doubled quote stands for one, so `"a ""b"", c"`
  // becomes `a "b", c`.
  for (const [, quoted, bare = "", separator] of text.matchAll(/(?:"((?:[^"]|"")*)"|([^,\n]*))(,|\n|$)/g)) {
    rows.at(-1)?.push(quoted?.replaceAll('""', '"') ?? bare);
    // An empty separator means the end of the text. Without this break, `matchAll` would match
    // once more on nothing there and add an empty field.
    if (separator === "") break;
    if (separator === "\n") rows.push([]);
  }
  return rows;
}

test("offline, every screen shows the same gross: the sum of the day's payments", async ({
  device,
  server,
}) => {
  const { page } = device;
  await arriveInTheEvening(device, server, 2);
  // From here on the sale exists on the device alone.
  await device.goOffline();
  await openShift(page, "1000");
  const floor = floorOf(page);
  await floor.sendFirstRound("4", "Tacos al pastor");
  await openHub(page, "Inicio");
  await expect(card(page, "Ahora en cocina")).toContainText("Mesa 4 · 1× Tacos al pastor");
  await floor.open();
  await floor.serveAll();
  await floor.charge();
  await payAndLeave(page);

  // The server doesn't know the offline sale, so its 8500 cents ($85) are added here.
  const gross = salesOnServer(server, DEMO.branchId) + 8500;
  const yesterday = salesOnServer(server, DEMO.branchId, localDateKey(startOfLocalDay(EVENING, -1)));
  // With 12000 today against 10000 yesterday this gives `20%`. The sign is dropped, so the
  // direction of the change isn't checked.
  const change = `${Math.abs(Math.round((100 * (gross - yesterday)) / yesterday))}%`;
  const grossIn = (title: string) => card(page, title).getByText(MXN(gross), { exact: true });

  await openHub(page, "Inicio");
  await expect(grossIn("Ventas de hoy")).toBeVisible();
  await expect(card(page, "Ventas de hoy")).toContainText(change);
  await expect(card(page, "Ventas de hoy")).toContainText("por sincronizar");

  await press(page, "Abrir Panel Dueño");
  // There is no space before `vs` because the texts of neighbouring elements are joined as they
  // stand.
  await expect(card(page, "Ventas de hoy")).toContainText(`${change}vs ayer`);
  await expect(grossIn("Ventas de hoy")).toBeVisible();
  await page.getByRole("button", { name: "Inicio" }).click();

  await page.getByRole("tab", { name: "Reportes" }).click();
  await expect(grossIn("Ventas")).toBeVisible();

  await press(page, "Métodos de pago");
  const amounts = card(page, "Métodos de pago").getByText(/^\$/);
  // `$1,234.50` becomes 123450. Rounding removes floating-point remainders, as 1.1 * 100 is
  // slightly more than 110.
  const centsOf = (text: string) => Math.round(Number(text.replace(/[$,]/g, "")) * 100);
  // `allInnerTexts` doesn't wait for the list to fill, hence the polling. The split by method has
  // to add up to the same gross as the other screens.
  await expect.poll(async () => sumBy(await amounts.allInnerTexts(), centsOf)).toBe(gross);
});

test("in the evening a report is exported in each format under that day's date", async ({
  device,
  server,
}) => {
  const { page } = device;
  await arriveInTheEvening(device, server, 1);
  await device.goOffline();
  // The comma, the quotes and the line break each force quoting in a CSV. The update below has no
  // condition, so whichever product ranks first bears this name.
  const oddName = 'Taco "ñ", <b>doble</b>\ncon todo';
  await device.sql("UPDATE order_lines SET name = ? RETURNING id", oddName);

  await openReport(page, "Top productos");
  const exported = async (format: string) => {
    await press(page, format.toUpperCase());
    // A file that isn't there yet reads as an empty text, which keeps the poll going. The name
    // contains the local date, so an export saved under another day is never found.
    const read = () => device.savedFile(`tolmar-top-products-${TODAY}.${format}`).then(String, () => "");
    await expect.poll(read).not.toBe("");
    await expect(page.getByText("Archivo guardado.")).toBeVisible();
    return read();
  };

  const [headers, product = []] = parseCsv(await exported("csv"));
  // The first header starts with a byte order mark, which tells spreadsheet programs that the text
  // is UTF-8. parseCsv leaves it in place.
  expect(headers).toEqual(["\uFEFFTipo", "Nombre", "Cantidad", "Venta"]);
  expect(product).toEqual(["Producto", oddName, expect.any(String), expect.any(String)]);
  // The sales column holds cents: a quantity of 3 and a sale of 25500 must appear on the card as
  // `3u` followed by $255 in the form that `MXN` gives it.
  await expect(card(page, "Top productos")).toContainText(`${product[2]}u${MXN(Number(product[3]))}`);
  expect(await exported("html")).toContain(`Generado por Tolmar el ${TODAY}`);
  expect(await exported("pdf")).toMatch(/^%PDF-/);

  await page.getByRole("button", { name: "Reportes" }).click();
  // Written as ISO text, this time already bears the next day's date, yet the list has to show the
  // local one. For a key ending in `-05-09` the slices below give `09/05`.
  await device.sql("UPDATE cash_shifts SET opened_at = ? RETURNING id", EVENING.toISOString());
  await press(page, "Caja y cortes");
  await expect(card(page, "Caja y cortes")).toContainText(`Cerrada · ${TODAY.slice(8)}/${TODAY.slice(5, 7)}`);

  // A file where the folder should be makes the host's save fail.
  await rm(device.downloadsFolder, { recursive: true });
  await writeFile(device.downloadsFolder, "");
  await press(page, "CSV");
  await expect(page.getByRole("heading", { name: "No se pudo exportar" })).toBeVisible();
  await press(page, "Aceptar");
  // The pattern asks for at least one character after the sentence, so a message without a reason
  // fails.
  await expect(page.getByText(/^No se pudo exportar\. ./)).toBeVisible();
  await expect(page.getByRole("button", { name: "CSV" })).toBeEnabled();
});

test("an owner switches branch, name and figures together; a cashier is refused", async ({
  device,
  server,
}) => {
  const { page } = device;
  await arriveInTheEvening(device, server, 1);
  const title = page.getByRole("heading", { name: "Panel Dueño" }).locator("..");
  // The name may take its time, but the figures are read once. The check can tell the branches
  // apart only as long as their sums differ.
  const expectBranch = async (name: string, branchId: string) => {
    await expect(title).toContainText(name);
    // No waiting here: the figures must already be those of the name.
    expect(await card(page, "Ventas de hoy").innerText()).toContain(MXN(salesOnServer(server, branchId)));
  };

  await press(page, "Abrir Panel Dueño");
  await expectBranch("Centro", DEMO.branchId);
  await press(page, "Roma");
  await expectBranch("Roma", DEMO.secondBranchId);
  await page.getByRole("region", { name: "Caja del turno" }).getByRole("button").click();
  await expect(page.getByRole("region", { name: "Cajas" })).toContainText("Roma");
  await press(page, "Volver a Más");
  await page
    .getByRole("region", { name: "Mis sucursales" })
    .getByRole("button", { name: /^Centro/ })
    .click();
  await expectBranch("Centro", DEMO.branchId);
  // `toBeVisible` would also accept a card scrolled off the screen; this one requires the figures
  // to be within the window after the switch.
  await expect(card(page, "Ventas de hoy")).toBeInViewport();

  await signInAs(device, server, "cashier");
  // Going straight to the route tests the screen's own refusal, not just a hidden button. The
  // card's absence is checked after the refusal appears, since a page still loading has no card
  // either.
  await navigateTo(page, "/manager");
  await expect(page.getByText("Acceso restringido")).toBeVisible();
  await expect(card(page, "Ventas de hoy")).toHaveCount(0);
});

test("yesterday's open shift and today's shortage are pointed out, and lead to the register", async ({
  device,
  server,
}) => {
  const { page } = device;
  await arriveInTheEvening(device, server, 0);
  await device.goOffline();
  await openShift(page, "1000");
  await openHub(page, "Inicio");
  await press(page, "Abrir Panel Dueño");
  await expect(page.getByRole("region", { name: "Caja del turno" })).toContainText("Sin contar");
  await expect(page.getByText("Inventario sin revisar")).toHaveCount(4);
  await page.getByRole("button", { name: "Inicio" }).click();

  // In cents: 85000 counted against 100000 expected, the $1,000 the shift was opened with, is
  // 15000 short and shows as `Falta $150`.
  const counted = "status = 'closed', expected_cash = 100000, counted_cash = 85000, difference = -15000";
  await device.sql(`UPDATE cash_shifts SET ${counted} RETURNING id`);
  await press(page, "Abrir Panel Dueño");
  await expect(page.getByText("Falta $150")).toBeVisible();
  await page.getByRole("button", { name: /^Faltante en caja/ }).click();
  await expect(page).toHaveURL(/\/admin-cash$/);

  // The same shift is reopened with a start on the previous local day, which is what the home
  // screen has to notice.
  await device.sql(
    "UPDATE cash_shifts SET status = 'open', opened_at = ? RETURNING id",
    startOfLocalDay(EVENING, -1).toISOString(),
  );
  await navigateTo(page, "/(tabs)/home");
  const dayClose = page.getByRole("button", { name: "Corte del día" });
  await expect(dayClose).toContainText("Turno de ayer sin cerrar");
  await dayClose.click();
  await expect(card(page, "Cerrar corte")).toBeVisible();
});

test("after midnight the reports carry the new date, and still show the open till", async ({
  device,
  server,
}) => {
  const { page } = device;
  await arriveInTheEvening(device, server, 0);
  await openShift(page, "1000");
  await openHub(page, "Inicio");
  await page.getByRole("tab", { name: "Reportes" }).click();
  await expect(page.getByText(`Hoy · ${formatShortDayMonth(EVENING)}`)).toBeVisible();

  // This is the midnight that ends EVENING's day, four hours later and the first instant of the
  // new date.
  const closingTime = startOfLocalDay(EVENING, 1);
  await page.clock.setSystemTime(closingTime);
  // Setting the system time fires no timers, so leaving the tab and coming back gives the screen
  // its occasion to take up the new date.
  await page.getByRole("tab", { name: "Hoy" }).click();
  await page.getByRole("tab", { name: "Reportes" }).click();
  await expect(page.getByText(`Hoy · ${formatShortDayMonth(closingTime)}`)).toBeVisible();
  await press(page, "Caja y cortes");
  await expect(card(page, "Caja y cortes")).toContainText("Esperado$1,000");
});

test("a day without sales shows its empty texts, and home answers online orders", async ({
  device,
  server,
}) => {
  const { page } = device;
  const accepted = placeDemoOnlineOrder(server, { customerName: "Sofía Luna" });
  const rejected = placeDemoOnlineOrder(server, { customerName: "Beto Cruz" });
  // The reply must be held before sign-in, or the orders could arrive before the buttons are
  // measured.
  const orders = server.faults.holdReply("GET /v1/public-ordering/orders");
  await signInAs(device, server, "manager");
  await expect(card(page, "Top del día")).toContainText("Sin productos vendidos hoy.");
  const places = () => {
    const names = ["Nueva orden", "Corte del día", "Abrir Panel Dueño", "Ir a Cocina"];
    return Promise.all(names.map((name) => page.getByRole("button", { name }).boundingBox()));
  };
  // A trial hover only waits until the button is visible, at rest and uncovered, so the boxes are
  // measured on a settled layout.
  await page.getByRole("button", { name: "Nueva orden" }).hover({ trial: true });
  const before = await places();
  orders.release();
  await expect(page.getByText("Beto Cruz")).toBeVisible();
  // Orders that arrive late mustn't push the buttons away from under a finger.
  expect(await places()).toEqual(before);

  await answerOnlineOrder(page, "Sofía Luna", "Aceptar");
  await expect(page.getByText("Pedido online aceptado.")).toBeVisible();
  await expect(page.getByText("Sofía Luna")).toHaveCount(0);
  await answerOnlineOrder(page, "Beto Cruz", "Rechazar");
  await expect(page.getByText("Pedido online rechazado.")).toBeVisible();
  expect([accepted.status, rejected.status]).toEqual(["accepted", "rejected"]);
  await openHub(page, "Servicio");
  await openHub(page, "Inicio");
  await expect(page.getByText("Pedido online rechazado.")).toBeHidden();

  await press(page, "Abrir Panel Dueño");
  await expect(page.getByText("Sin comparativo · vs ayer")).toBeVisible();
  await expect(page.getByText("Sin pagos registrados hoy.")).toBeVisible();
  // Dividing by a day without sales would surface as one of these. `-0` also matches inside a text
  // such as `-05`.
  await expect(page.getByRole("main")).not.toContainText(/NaN|-0|Infinity/);

  // The parameter is given twice, with the unknown value first. The screen must refuse it and
  // offer no export, even though the second names a real report.
  await navigateTo(page, "/report-detail?reportId=unknown&reportId=top-products");
  await expect(page.getByText("Reporte no disponible")).toBeVisible();
  await expect(page.getByRole("button", { name: "CSV" })).toHaveCount(0);
});
