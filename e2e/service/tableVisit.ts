import { expect, type Page } from "@playwright/test";
import { press, sheet } from "../drivers/backoffice.ts";
import { floorOf } from "../drivers/floor.ts";
import { openHub } from "../drivers/frame.ts";

const seatingPages = new WeakSet<Page>();

/** From any tab to a table's bill as the device holds it now. A free table gets its party seated. */
export async function visitTable(page: Page, table: string): Promise<void> {
  const floor = floorOf(page);
  await seatPartiesAsAsked(page);
  // The floor reads the bills anew only when it is returned to.
  await openHub(page, "Más");
  await floor.open();
  const close = floor.panel.getByRole("button", { name: "Cerrar panel de la mesa" });
  await expect(close.or(floor.panel.getByText("Elige una mesa"))).toBeVisible();
  if (await close.isVisible()) await close.click();
  await floor.selectTable(table);
  await expect(floor.panel).toContainText(/Cuenta abierta|Sin productos todavía/);
}

/** Whether a table is free depends on what the other devices have got through, so the question may come or not. */
async function seatPartiesAsAsked(page: Page): Promise<void> {
  if (seatingPages.has(page)) return;
  seatingPages.add(page);
  await page.addLocatorHandler(sheet(page, "¿Cuántos comensales?"), (prompt) => press(prompt, "Continuar"));
}
