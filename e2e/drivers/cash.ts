import { expect, type Locator, type Page } from "@playwright/test";
import { openModule, press, sheet } from "./backoffice.ts";

export const MAIN_REGISTER = "Caja principal";

/** From any tab to the detail of a register. */
export async function openRegister(page: Page, name = MAIN_REGISTER): Promise<void> {
  await openModule(page, "Caja");
  await registerRow(page, name).click();
}

export function registerRow(page: Page, name: string): Locator {
  return page.getByRole("button", { name: new RegExp(`^${name}`) });
}

/** From any tab; leaves the register's detail showing. Amounts are pesos, as typed. */
export async function openShift(page: Page, openingAmount: string, register?: string): Promise<void> {
  await openRegister(page, register);
  await page.getByRole("button", { name: "Abrir caja" }).first().click();
  const form = sheet(page, "Abrir caja");
  await form.getByLabel("Saldo inicial").fill(openingAmount);
  await press(form, "Abrir caja");
  await expect(page.getByText("Caja abierta.", { exact: true })).toBeVisible();
}

export async function selectCashTab(page: Page, name: string): Promise<void> {
  await page.getByRole("tab", { name, exact: true }).click();
}

export async function withdraw(page: Page, amount: string): Promise<void> {
  await selectCashTab(page, "Sacar $");
  await page.getByLabel("Importe").fill(amount);
  await press(page, "Registrar retiro");
}

/** Types the count on the register's close form, without sending it. */
export async function countCash(page: Page, amount: string): Promise<void> {
  await selectCashTab(page, "Corte");
  await page.getByRole("textbox", { name: "Efectivo contado" }).fill(amount);
}

/** The amount that stands beside a label. */
export function figure(page: Page, label: string): Locator {
  return page.getByText(label, { exact: true }).locator("xpath=following-sibling::*[starts-with(., '$')]");
}
