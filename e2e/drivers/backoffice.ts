import type { Locator, Page } from "@playwright/test";

/** Opens a row of the "Más" tab, such as "Empleados". */
export async function openModule(page: Page, title: string): Promise<void> {
  await page.getByRole("navigation").getByRole("tab", { name: "Más" }).click();
  await row(page, title).first().click();
}

/** A pressable row, by its title: its name may go on with its description. */
export function row(page: Page, title: string): Locator {
  return page.getByRole("button", { name: title }).filter({ has: page.getByText(title, { exact: true }) });
}

/** Presses the buttons of those exact names, one after another. */
export async function press(scope: Page | Locator, ...names: string[]): Promise<void> {
  for (const name of names) await scope.getByRole("button", { name, exact: true }).click();
}

export function sheet(page: Page, title: string): Locator {
  return page.getByRole("dialog", { name: title, exact: true });
}

/** The card or row of one employee, device, table or station. */
export function card(page: Page, name: string): Locator {
  return page.getByRole("group", { name, exact: true });
}

/** Types into the fields of those exact labels. */
export async function fill(scope: Locator, values: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(values))
    await scope.getByRole("textbox", { name, exact: true }).fill(value);
}
