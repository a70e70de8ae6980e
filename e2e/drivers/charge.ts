import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { card, openModule, press, sheet } from "./backoffice.ts";
import { floorOf } from "./floor.ts";

interface Payment {
  /** The start of an option's title, such as "Transferencia" or "Terminal Clip". Cash when absent. */
  method?: string;
  /** "10%", "15%" or "20%". */
  tip?: string;
  /** Pesos, as typed. All that is due when absent. */
  amount?: string;
  received?: string;
  reference?: string;
}

const startsWith = (text: string) => new RegExp(`^${text}`);

/** From the review step: charges the chosen lines, or else the balance, and waits for the outcome. */
export async function pay(page: Page, payment: Payment = {}): Promise<void> {
  await preparePayment(page, payment);
  await press(page, "Confirmar pago");
  await expect(page.getByRole("heading", { name: "Registrar pago" })).toBeHidden();
}

/** As `pay`, but stops short of confirming. */
export async function preparePayment(page: Page, payment: Payment = {}): Promise<void> {
  await page.getByRole("button", { name: /^Cobrar (saldo|selección)$/ }).click();
  await enterPayment(page, payment);
}

/** In the payment step. */
export async function enterPayment(page: Page, payment: Payment): Promise<void> {
  const { method = "Efectivo", tip, amount, received, reference } = payment;
  const choose = (region: string, option: string) =>
    page
      .getByRole("region", { name: region })
      .getByRole("button", { name: startsWith(option) })
      .click();
  await choose("Método de pago", method);
  if (tip) await choose("Propina", tip);
  if (amount) await page.getByLabel("Monto a registrar").fill(amount);
  if (received) await page.getByLabel("Otro monto").fill(received);
  if (reference) await page.getByLabel("Folio o autorización (obligatorio)").fill(reference);
}

/** Pays the whole bill in cash and leaves for the tables tab. */
export async function payAndLeave(page: Page, payment: Payment = {}): Promise<void> {
  await pay(page, payment);
  await press(page, "Listo");
}

/** A line of the bill, such as "2x Tacos al pastor". */
export function billLine(page: Page, title: string): Locator {
  return card(page, title);
}

export async function selectLines(page: Page, ...titles: string[]): Promise<void> {
  for (const title of titles) await billLine(page, title).getByRole("button").first().click();
}

/** `discount` is pesos, or a percentage such as "10%". A PIN prompt, if one opens, is the caller's. */
export async function discountBill(page: Page, discount: string, reason: string): Promise<void> {
  await card(page, "Descuento de cuenta").getByRole("button").first().click();
  const form = sheet(page, "Descuento de cuenta");
  if (discount.endsWith("%")) await form.getByText("Porcentaje").click();
  await form.getByRole("textbox").first().fill(discount);
  await form.getByLabel("Motivo").fill(reason);
  await press(form, "Guardar descuento");
}

/** A registered payment, by its method's label. */
export function paymentRow(page: Page, method: string): Locator {
  return card(page, "Pagos registrados").getByRole("group", { name: method, exact: true });
}

export async function annulPayment(page: Page, method: string, reason: string): Promise<void> {
  await press(paymentRow(page, method), "Anular");
  await confirmWithReason(page, reason);
}

/** Answers the sheet of an annulment, a reprint or a reopening. */
export async function confirmWithReason(page: Page, reason: string): Promise<void> {
  const form = page.getByRole("dialog");
  await form.getByLabel("Motivo").fill(reason);
  await form.getByRole("button", { name: /^Confirmar/ }).click();
}

export async function openClosedBills(page: Page): Promise<void> {
  await openModule(page, "Cobros cerrados");
  await page.getByLabel("PIN autorizador").fill(DEMO_STAFF.manager.pin);
  await press(page, "Entrar");
}

/** From any tab, through "Cobros cerrados", to the last paid bill of a table. */
export async function openClosedBill(page: Page, table: string): Promise<void> {
  await openClosedBills(page);
  await page
    .getByRole("button", { name: `Mesa ${table} - ` })
    .first()
    .click();
}

/** From any tab: seats a party, serves it products without choices and opens its bill. */
export async function serveAndCharge(page: Page, table: string, ...products: string[]): Promise<void> {
  const floor = floorOf(page);
  await floor.sendFirstRound(table, ...products);
  await floor.serveAll();
  await floor.charge();
}
