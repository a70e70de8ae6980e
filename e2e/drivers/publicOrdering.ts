import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO_ORDERING_PATH } from "#dev/demo/onlineOrdering.ts";
import type { Restaurant } from "../support/restaurant.ts";
import { press } from "./backoffice.ts";

type Card = "Menu" | "Entrega y pago" | "Tus datos" | "Resumen" | "Mis pedidos" | "Pedido recibido";

/** The ordering page on a customer's phone. */
export class CustomerPhone {
  readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  card(title: Card): Locator {
    return this.page.getByRole("group", { name: title, exact: true });
  }

  /** The cards of "Mis pedidos", newest first. */
  orders(): Locator {
    return this.page.getByRole("article");
  }

  field(label: string): Locator {
    return this.page.getByRole("textbox", { name: label });
  }

  async press(name: string): Promise<void> {
    await this.page.getByRole("button", { name, exact: true }).click();
  }

  async add(product: string, quantity = 1): Promise<void> {
    for (let added = 0; added < quantity; added += 1) await this.press(`Agregar ${product}`);
  }

  async askForDelivery(address: string, postalCode = "06000"): Promise<void> {
    await this.press("Domicilio");
    await this.press("Al recibir");
    await this.field("Dirección").fill(address);
    await this.field("Código postal").fill(postalCode);
  }

  async register(name: string, email = "cliente@example.com"): Promise<void> {
    await this.field("Nombre").fill(name);
    await this.field("Correo").fill(email);
    await this.submitRegistration();
  }

  /** Also waits for the history that follows, which would otherwise meet the test's next server fault. */
  async submitRegistration(): Promise<void> {
    const history = this.page.waitForResponse((reply) => reply.url().endsWith("/orders") && reply.ok());
    await this.press("Registrarme para ordenar");
    await history;
    await expect(this.card("Resumen")).toContainText("Registro listo.");
  }

  /** Ends on "Mis pedidos". */
  async send(): Promise<void> {
    await this.press("Enviar pedido");
    await this.expectNewestOrder("Pendiente de confirmacion");
  }

  /** Asks the server for the status of the newest order, until it is the expected one. */
  async expectStatus(label: string): Promise<void> {
    await expect(async () => {
      await this.press("Actualizar estatus");
      await this.expectNewestOrder(label, 500);
    }).toPass();
  }

  private async expectNewestOrder(statusLabel: string, timeout?: number): Promise<void> {
    await expect(this.orders().first().getByRole("heading")).toHaveText(statusLabel, { timeout });
  }
}

/** Opens the demo restaurant's ordering link in a browser without the bridge. */
export async function openStorefront(restaurant: Restaurant): Promise<CustomerPhone> {
  const phone = new CustomerPhone(await restaurant.openOnPhone(DEMO_ORDERING_PATH));
  await expect(phone.card("Menu")).toBeVisible();
  return phone;
}

/** Answers a customer's order in the "Pedidos online" panel, on the home screen or the orders tab. */
export async function answerOnlineOrder(page: Page, customerName: string, answer: "Aceptar" | "Rechazar") {
  const orders = page.getByRole("region", { name: "Pedidos online" }).getByRole("listitem");
  await orders.filter({ hasText: customerName }).getByRole("button", { name: answer }).click();
  if (answer === "Rechazar") await press(page.getByRole("alertdialog"), "Sí, rechazar");
}
