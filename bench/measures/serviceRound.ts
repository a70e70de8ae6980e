import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { startOfLocalDay } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { openModule, press } from "../../e2e/drivers/backoffice.ts";
import { MAIN_REGISTER } from "../../e2e/drivers/cash.ts";
import { preparePayment } from "../../e2e/drivers/charge.ts";
import { floorOf } from "../../e2e/drivers/floor.ts";
import { openHub } from "../../e2e/drivers/frame.ts";
import { orderScreen } from "../../e2e/drivers/order.ts";
import type { StopwatchPrinter } from "../restaurant/stopwatchPrinter.ts";
import type { Till } from "../restaurant/till.ts";
import type { Sign } from "../stopwatch/probe.ts";
import { button, heading, labelled } from "../stopwatch/signs.ts";
import { timeTap, timeToPaint } from "../stopwatch/stopwatch.ts";
import type { Action, NoteSample } from "./actions.ts";

const TABLE = "4";
const FROM_QUICK_MENU = ["Tacos al pastor", "Tacos de suadero", "Guacamole", "Agua de horchata"];
const FROM_ORDER_SCREEN = [41, 42, 43, 44, 45, 46].map((number) => `Platillo ${number}`);

interface Round {
  till: Till;
  page: Page;
  printer: StopwatchPrinter;
  note: NoteSample;
  time(action: Action, tap: () => Promise<unknown>, sign: Sign): Promise<void>;
}

/**
 * One party from its first order to the manager's look at the figures. A tab keeps what it last showed,
 * so each screen counts as open only once it shows this very sale.
 */
export async function serveOneParty(till: Till, printer: StopwatchPrinter, note: NoteSample): Promise<void> {
  const { page } = till.device;
  const time: Round["time"] = async (action, tap, sign) => note(action, await timeToPaint(page, tap, sign));
  const round = { till, page, printer, note, time };
  await takeOrder(round);
  await sendOrder(round);
  await charge(round);
  await readFigures(round);
}

async function takeOrder({ page, time }: Round): Promise<void> {
  const floor = floorOf(page);
  let units = 0;
  await floor.open();
  await floor.openTable(TABLE);
  await press(floor.panel, "Agregar del menú");
  for (const product of FROM_QUICK_MENU) {
    units += 1;
    await time("quickTap", tapOn(page, `="Agregar ${product}"`), labelled("Menú", `· ${units} prod`));
  }
  await floor.openFullAccount();
  for (const product of FROM_ORDER_SCREEN) {
    units += 1;
    await time("tap", tapOn(page, `^="${product}, "`), labelled("Resumen de la cuenta", `· ${units} prod`));
  }
}

/** Finding one of hundreds of products by its role would keep the page busier than the tap does. */
function tapOn(page: Page, labelTest: string) {
  return () => page.locator(`button[aria-label${labelTest}]`).click({ delay: fingerDownMs() });
}

function touch(scope: Page | Locator, name: string) {
  return () => scope.getByRole("button", { name, exact: true }).click({ delay: fingerDownMs() });
}

/**
 * The driver presses and lifts at once, always at the same moment between two frames, and a quick action
 * would then only ever take two frames or three. A finger stays a while, and lifts at any moment.
 */
function fingerDownMs(): number {
  return 50 + Math.random() * 50;
}

async function sendOrder({ till, page, printer, note, time }: Round): Promise<void> {
  const order = orderScreen(page);
  const firstByte = printer.nextFirstByte();
  note("send", await timeTap(page, touch(order.bar, "Enviar a cocina"), () => firstByte));
  await expect(order.bar).not.toContainText("sin enviar");

  const billedTable = labelled(`Mesa ${TABLE} · ${await openBillTotal(till)}`);
  await time("floor", order.leave, billedTable);
  await time("kitchen", () => openHub(page, "Cocina"), { selector: `article[aria-label="Mesa ${TABLE}"]` });
}

async function charge({ page, time }: Round): Promise<void> {
  const floor = floorOf(page);
  await floor.open();
  await floor.serveAll();
  // Or the next party's ticket could not be told from this one's.
  await openHub(page, "Cocina");
  await expect(page.locator(`article[aria-label="Mesa ${TABLE}"]`)).toHaveCount(0);
  await floor.open();

  await time("charge", floor.charge, button("Cobrar saldo"));
  await preparePayment(page);
  await time("pay", touch(page, "Confirmar pago"), heading("Pago registrado"));
  await press(page, "Listo");
  await press(floor.panel, "Cerrar panel de la mesa");
}

async function readFigures({ till, page, time }: Round): Promise<void> {
  const takings = await takingsOfToday(till);
  await time("home", () => openHub(page, "Inicio"), labelled("Ventas de hoy", takings));

  await page.getByRole("tab", { name: "Reportes" }).click();
  await time("report", touch(page, "Métodos de pago"), {
    selector: `[role="group"][aria-label="Métodos de pago"]`,
    text: takings,
  });
  await press(page, "Volver a Reportes");

  // The pane keeps its module, and the cash screen has to load anew.
  await openModule(page, "Gastos");
  await time("cash", touch(page, "Caja"), button(MAIN_REGISTER));
}

function openBillTotal(till: Till): Promise<string> {
  const sql = "SELECT total AS cents FROM orders WHERE table_id = ? AND status = 'sent'";
  return readAmount(till, sql, demoId("table", TABLE));
}

function takingsOfToday(till: Till): Promise<string> {
  const sql = "SELECT SUM(amount) AS cents FROM payments WHERE created_at >= ? AND branch_id = ?";
  return readAmount(till, sql, startOfLocalDay(new Date()).toISOString(), DEMO.branchId);
}

async function readAmount({ device }: Till, sql: string, ...params: string[]): Promise<string> {
  const [row] = await device.sql<{ cents: number }>(sql, ...params);
  return MXN(row?.cents);
}
