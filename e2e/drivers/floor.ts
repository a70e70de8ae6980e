import { expect, type Page } from "@playwright/test";
import { press, sheet } from "./backoffice.ts";

/** Opens a sub-tab of "Servicio". A waiter has only the tables, and so no sub-tabs. */
export async function openServiceTab(page: Page, name: "Mesas" | "Pedidos"): Promise<void> {
  await page.getByRole("navigation").getByRole("tab", { name: "Servicio" }).click();
  await expect(page.getByRole("heading", { name: "Servicio" })).toBeVisible();
  const subTabs = page.getByRole("tablist", { name: "Servicio" });
  if (await subTabs.isVisible()) await subTabs.getByRole("tab", { name }).click();
}

/** The tables tab in the wide layout, with the quick account beside the floor. */
export function floorOf(page: Page) {
  const panel = page.getByRole("complementary", { name: "Cuenta de la mesa" });
  const menu = page.getByRole("region", { name: "Menú", exact: true });
  const table = (number: string) => page.getByRole("button", { name: new RegExp(`^Mesa ${number}( ·|$)`) });
  const line = (name: string) => panel.getByRole("listitem", { name, exact: true });

  /** Shows a table's bill in the panel. */
  async function selectTable(number: string): Promise<void> {
    if (await menu.isVisible()) await press(menu, "Listo");
    await table(number).click();
  }

  /** Seats a party at a free table; without `guests`, as many as it has seats. */
  async function openTable(number: string, { guests }: { guests?: number } = {}): Promise<void> {
    await selectTable(number);
    await countGuests(page, guests);
  }

  /** Adds products without choices from the quick menu, and closes it. */
  async function add(...products: string[]): Promise<void> {
    await press(panel, "Agregar del menú");
    const summary = menu.getByText(/\d+ prod · /);
    for (const product of products) {
      const before = await summary.innerText();
      await press(menu, `Agregar ${product}`);
      await expect(summary).not.toHaveText(before);
    }
    await press(menu, "Listo");
  }

  async function send(): Promise<void> {
    await press(panel, "Enviar a cocina");
    await expect(panel.getByText("Sin enviar")).toHaveCount(0);
  }

  /** Leaves for the order screen. */
  const openFullAccount = () => press(panel, "Ver cuenta completa");

  return {
    panel,
    menu,
    table,
    line,
    selectTable,
    openTable,
    add,
    send,
    openFullAccount,
    open: () => openServiceTab(page, "Mesas"),

    /** From any tab to the order screen of a table that is free. */
    async startOrder(number: string, party?: { guests?: number }): Promise<void> {
      await openServiceTab(page, "Mesas");
      await openTable(number, party);
      await openFullAccount();
    },

    /** From any tab: seats a party at a free table and sends its products from the quick menu. */
    async sendFirstRound(number: string, ...products: string[]): Promise<void> {
      await openServiceTab(page, "Mesas");
      await openTable(number);
      await add(...products);
      await send();
    },

    async serveAll(): Promise<void> {
      await press(panel, "Servir todo");
      await expect(panel.getByText("· en cocina")).toHaveCount(0);
    },

    /** Leaves for the charge screen. */
    charge: () => panel.getByRole("button", { name: /^Cobrar/ }).click(),
  };
}

/** Answers the question that a free table asks. */
export async function countGuests(page: Page, guests?: number): Promise<void> {
  const prompt = sheet(page, "¿Cuántos comensales?");
  if (guests !== undefined) {
    const fewer = prompt.getByRole("button", { name: "Un comensal menos" });
    while (await fewer.isEnabled()) await fewer.click();
    for (let count = 1; count < guests; count++) await press(prompt, "Un comensal más");
  }
  await press(prompt, "Continuar");
}
