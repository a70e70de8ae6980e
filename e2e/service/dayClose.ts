/*
 * Takes the payments stored on the till as the truth, types the cash they imply as the counted
 * drawer, and checks the screen's figures against them. The shift is closed first and the day
 * after it, with a manager's authorization.
 */
import { expect } from "@playwright/test";
import { centsToDecimalText, MXN } from "#src/lib/money.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { press } from "../drivers/backoffice.ts";
import { countCash, figure, openRegister, selectCashTab } from "../drivers/cash.ts";
import { authorizeAs } from "../drivers/identity.ts";
import type { Device } from "../support/device.ts";

export const OPENING_PESOS = 1000;

/** Counts the drawer as the payments say it must be, and closes the shift and the day without a difference. */
export async function closeTheDay(till: Device): Promise<void> {
  const { page } = till;
  const payments = await till.sql<{ method: string; amount: number }>("SELECT method, amount FROM payments");
  const inCash = payments.filter(({ method }) => method === "cash");
  // The float is in pesos and the amounts are in cents, so it is multiplied before adding: one
  // cash payment of 25000 gives 1000 * 100 + 25000 = 125000.
  const drawer = OPENING_PESOS * 100 + sumBy(inCash, ({ amount }) => amount);

  await openRegister(page);
  await countCash(page, centsToDecimalText(drawer));
  await expect(figure(page, "Efectivo esperado")).toHaveText(MXN(drawer));
  await press(page, "Cerrar corte");
  await expect(page.getByText("Corte cerrado.", { exact: true })).toBeVisible();

  await selectCashTab(page, "Día");
  // Gross sales count payments by whatever method, unlike the drawer above.
  await expect(figure(page, "Venta bruta")).toHaveText(MXN(sumBy(payments, ({ amount }) => amount)));
  await expect(figure(page, "Diferencia total")).toHaveText("$0");
  await press(page, "Cerrar día y exportar CSV");
  await authorizeAs(page, "manager");
  await expect(page.getByText("Cierre de día registrado y CSV generado.")).toBeVisible();
}
