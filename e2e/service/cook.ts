import { expect, type Page } from "@playwright/test";
import { kitchenDisplay } from "../drivers/kitchen.ts";
import type { Ledger, Stage } from "./ledger.ts";

const STEPS: Record<string, Stage> = {
  Empezar: "in_preparation",
  "Marcar todo listo": "ready",
  "Marcar servido": "served",
};

/** Takes one of the tickets on the display a step further, if there is any. */
export async function advanceTicket(page: Page, ledger: Ledger, roll: number): Promise<void> {
  const display = kitchenDisplay(page);
  const cards = await display.tickets.allInnerTexts();
  const text = cards[roll % cards.length] ?? "";
  const table = /^Mesa (\d+)/.exec(text)?.[1];
  const [label, stage] = Object.entries(STEPS).find(([name]) => text.includes(name)) ?? [];
  const dishes = ledger.dishes.filter((dish) => dish.table === table && text.includes(dish.product));
  if (!table || !label || !stage || !dishes[0]) return;

  const ticket = display.ticket(`Mesa ${table}`, dishes[0].product);
  const button = ticket.getByRole("button", { name: label, exact: true });
  let isPressed = false;
  // The display follows the other devices, so the ticket may leave or move on under the cook's hand.
  await expect(async () => {
    if (page.isClosed() || !(await button.isVisible())) return;
    await button.click({ timeout: 5000 });
    isPressed = true;
  }).toPass({ timeout: 90_000 });
  if (!isPressed) return;

  await expect(ticket.locator("footer:not(:has(button))")).toHaveCount(0);
  if (await button.isVisible()) return;
  for (const { product } of dishes) ledger.confirmDish(table, product, stage);
}
