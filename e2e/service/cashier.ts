/*
 * Plays the cashier: picks a served table, opens its bill, takes a payment and reports it to the
 * ledger. The attempt is reported before the confirming press, and confirmed only once the screen
 * shows no refusal. A visit may also end without payment if the bill has changed meanwhile.
 */
import { expect, type Page } from "@playwright/test";
import { parseTypedAmount } from "#src/lib/money.ts";
import { press } from "../drivers/backoffice.ts";
import { figure } from "../drivers/cash.ts";
import { enterPayment } from "../drivers/charge.ts";
import { floorOf } from "../drivers/floor.ts";
import type { Device } from "../support/device.ts";
import type { Ledger } from "./ledger.ts";
import { visitTable } from "./tableVisit.ts";

/**
 * `stored` is the method as the database names it and must fit what `payment` enters; an empty
 * payment is stored as cash.
 */
type Tender = { stored: string; payment: Parameters<typeof enterPayment>[1] };

const IN_FULL: Tender[] = [
  { stored: "cash", payment: {} },
  { stored: "cash", payment: { tip: "10%" } },
  { stored: "transfer", payment: { method: "Transferencia", reference: "SPEI", tip: "15%" } },
];
const IN_PART: Tender = { stored: "cash", payment: { tip: "10%", amount: "20" } };

/** The only refusals that a cashier may meet: another device has changed the bill under his hands. */
const BILL_CHANGED = /^Marca como servido|cambio\. Revisa/;

const CHARGEABLE_TABLES = `
  SELECT DISTINCT number FROM orders JOIN dining_tables ON dining_tables.id = table_id
  WHERE orders.status IN ('sent', 'ready_for_payment')
    AND NOT EXISTS (SELECT 1 FROM order_lines WHERE order_id = orders.id AND status <> 'served')
  ORDER BY number`;

/** Charges one of the tables that this device takes for served, if there is any: all it owes, or a part. */
export async function chargeSomeTable(device: Device, ledger: Ledger, roll: number): Promise<void> {
  const tables = await device.sql<{ number: string }>(CHARGEABLE_TABLES);
  // With no tables the remainder is NaN, which finds nothing, so the call ends without a payment.
  const table = tables[roll % tables.length]?.number;
  // A roll of 10 pays a part; a roll of 7 pays in full with entry 1, cash with a 10% tip.
  if (table) await chargeTable(device.page, ledger, table, roll % 5 === 0 ? IN_PART : inFull(roll));
}

export function inFull(roll: number): Tender {
  return IN_FULL[roll % IN_FULL.length] as Tender;
}

export async function chargeTable(page: Page, ledger: Ledger, table: string, tender: Tender): Promise<void> {
  const floor = floorOf(page);
  await visitTable(page, table);
  if (!(await floor.panel.getByRole("button", { name: /^Cobrar/ }).isVisible())) return;
  await floor.charge();

  const next = page.getByRole("button", { name: /^(Cobrar saldo|Cerrar cuenta)$/ });
  await expect(next, `table ${table} is open with nothing to pay`).toHaveText("Cobrar saldo");
  if (await next.isDisabled()) await expect(page.getByRole("alert")).toHaveText(BILL_CHANGED);
  else await takeMoney(page, ledger, table, tender);
  await page.getByRole("button", { name: /^(Listo|Volver a Cuenta)$/ }).click();
}

async function takeMoney(page: Page, ledger: Ledger, table: string, { stored, payment }: Tender) {
  const refusal = page.getByRole("alert").filter({ hasText: BILL_CHANGED });
  await press(page, "Cobrar saldo");
  // Either outcome ends the wait, so a refusal doesn't have to run into a timeout.
  await expect(page.getByRole("heading", { name: "Registrar pago" }).or(refusal)).toBeVisible();
  if (await refusal.isVisible()) return;
  await enterPayment(page, payment);
  // The amount is read from the screen, tip and all, and 93.5 pesos become 9350 cents.
  const pesos = parseTypedAmount(await figure(page, "Aplicado").innerText()) ?? 0;
  // Entered before the press: if the device fails in between, the ledger still knows of a payment
  // that may have been stored.
  const confirm = ledger.tryPayment({ table, method: stored, amount: Math.round(pesos * 100) });
  await press(page, "Confirmar pago");

  await expect(page.getByRole("heading", { name: /^(Pago registrado|Revisar y dividir)$/ })).toBeVisible();
  if (!(await refusal.isVisible())) confirm();
}
