/*
 * Plays the waiter's part on a device: orders a round, sends drafts to the kitchen and serves what
 * a table has. After each step the lines on the account panel are read back into the ledger, which
 * throws when a dish has gone backwards or was not ordered.
 */
import { expect, type Page } from "@playwright/test";
import { press } from "../drivers/backoffice.ts";
import { floorOf } from "../drivers/floor.ts";
import type { Device } from "../support/device.ts";
import type { Ledger } from "./ledger.ts";
import type { Dish } from "./script.ts";
import { visitTable } from "./tableVisit.ts";

/**
 * A draft such as "Sin enviar" leaves units and place undefined, while "2× · en cocina" gives 2
 * and "en cocina".
 */
const LINE = /^(?<product>.+)\s+(Sin enviar|(?<units>\d+)× · (?<place>en cocina|servido))/;

export async function takeRound(device: Device, ledger: Ledger, round: Dish[]): Promise<void> {
  const { page } = device;
  const { panel, menu } = floorOf(page);
  const table = round[0]?.table;
  if (!table) return;
  await visitTable(page, table);
  await press(panel, "Agregar del menú");
  for (const dish of round) {
    // Entered before the presses, so a power cut between them finds the dish already known as
    // tried.
    ledger.tryDish(dish);
    await press(menu, ...Array<string>(dish.quantity).fill(`Agregar ${dish.product}`));
  }
  await expect(panel).toContainText("Sin enviar");
  // Drafts are noted before sending, so they count as confirmed even if the power goes next.
  await noteShownLines(page, ledger, table);
  await press(menu, "Listo");
  await sendDrafts(device, ledger, table);
}

/** Also sends what a power cut left unsent. */
export async function serveTable(device: Device, ledger: Ledger, table: string): Promise<void> {
  const { page } = device;
  await visitTable(page, table);
  await sendDrafts(device, ledger, table);
  await workOnBill(page, "Servir todo");
  await noteShownLines(page, ledger, table);
}

/** A job that fails must be told to the waiter there and then. */
async function sendDrafts(device: Device, ledger: Ledger, table: string): Promise<void> {
  const { page } = device;
  // Failures from earlier rounds stay in the table, so only a rise over this count means a new one
  // and a dialog to accept.
  const failedBefore = await countPrintJobs(device, "'error'");
  if (!(await workOnBill(page, "Enviar a cocina"))) return;
  await noteShownLines(page, ledger, table);

  await expect.poll(() => countPrintJobs(device, "'pending', 'retrying'")).toBe(0);
  if ((await countPrintJobs(device, "'error'")) > failedBefore) {
    await press(page.getByRole("alertdialog", { name: "Comanda enviada" }), "Aceptar");
  }
}

/** False when the bill doesn't offer that step. */
async function workOnBill(page: Page, name: string): Promise<boolean> {
  const button = accountPanel(page).locator("button:enabled", { hasText: name });
  if (!(await button.isVisible())) return false;
  await button.click();
  await expect(accountPanel(page)).not.toContainText(/Enviando…|Sirviendo…/);
  return true;
}

/**
 * An item that doesn't match the pattern becomes the product "", which the ledger rejects as not
 * ordered.
 */
async function noteShownLines(page: Page, ledger: Ledger, table: string): Promise<void> {
  const texts = await accountPanel(page).locator("li").allInnerTexts();
  const lines = texts.map((text) => LINE.exec(text)?.groups ?? {});
  for (const { product = "", units, place } of lines) {
    if (place) ledger.confirmOnFloor(table, product, place === "servido" ? "served" : "sent", Number(units));
    else ledger.confirmOnFloor(table, product, "draft");
  }
}

/** Not found by role, which a dialog that opens over the panel would take away. */
function accountPanel(page: Page) {
  return page.getByLabel("Cuenta de la mesa", { exact: true });
}

/**
 * The statuses go into the SQL as they are, so callers pass them already quoted.
 */
async function countPrintJobs(device: Device, statuses: string): Promise<number> {
  return (await device.sql(`SELECT id FROM print_jobs WHERE status IN (${statuses})`)).length;
}
