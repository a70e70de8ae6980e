/*
 * Gives tests the order screen as a set of locators and actions. Products are tapped on the cards,
 * while sending and charging go through the summary bar. Changes to a single line, and table
 * actions, go through the account dialog, which those methods open first. No state is kept: the
 * locators are looked up afresh on use, so one object serves for order after order. Actions that
 * end in a wait return once the screen has caught up, the others right after their last click.
 */
import { expect, type Locator, type Page } from "@playwright/test";

/** The order screen, once it is open. */
export function orderScreen(page: Page) {
  const bar = page.getByRole("region", { name: "Resumen de la cuenta" });
  const account = page.getByRole("dialog", { name: "Cuenta abierta" });

  // Matches part of the button's name. The closing `, $` ends the product's name, so "Refresco"
  // finds "Refresco, $35" but not "Refresco grande, $45".
  const card = (product: string) =>
    page.getByRole("region", { name: "Productos" }).getByRole("button", { name: `${product}, $` });
  const line = (product: string) => account.getByRole("listitem", { name: product, exact: true });

  async function openAccount(): Promise<Locator> {
    // Skips the click when the sheet is already open, so callers may call this at any moment.
    if (!(await account.isVisible())) await bar.getByRole("button", { name: "Cuenta", exact: true }).click();
    return account;
  }

  return {
    bar,
    account,
    card,
    /** A row of the open account sheet. */
    line,
    openAccount,
    closeAccount: () => account.getByRole("button", { name: "Cerrar", exact: true }).click(),

    /** With `choices` (even none) the product is expected to open its sheet. */
    async add(product: string, choices?: readonly string[], note?: string): Promise<void> {
      await card(product).click();
      // An empty array is truthy: `[]` still confirms the sheet, while leaving `choices` out
      // expects none.
      if (choices) {
        const sheet = page.getByRole("dialog", { name: product, exact: true });
        for (const choice of choices) await optionOf(sheet, choice).click();
        if (note) await sheet.getByLabel("Nota para cocina").fill(note);
        await sheet.getByRole("button", { name: "Agregar a la orden" }).click();
        await expect(sheet).toBeHidden();
      }
      await expect(card(product)).toHaveAttribute("aria-busy", "false");
    },

    async send(): Promise<void> {
      await bar.getByRole("button", { name: "Enviar a cocina" }).click();
      await expect(bar).not.toContainText("sin enviar");
    },

    charge: () => bar.getByRole("button", { name: "Cobrar" }).click(),

    leave: () => page.getByRole("button", { name: /^Volver a (Mesas|Pedidos)$/ }).click(),

    /** Up to "Confirmar"; a waiter is then asked for a manager's PIN. */
    async cancelLine(product: string, reason: string): Promise<void> {
      await openAccount();
      await line(product).getByRole("button", { name: "Cancelar" }).click();
      await account.getByRole("button", { name: "No se preparó" }).click();
      await account.getByLabel("Motivo de cancelación").fill(reason);
      await account.getByRole("button", { name: "Confirmar" }).click();
    },

    /** Presses the sizes and modifiers of `choices` and saves; a waiter is then asked for a manager's PIN. */
    async correctLine(product: string, choices: readonly string[], reason: string): Promise<void> {
      await openAccount();
      await line(product).getByRole("button", { name: "Corregir" }).click();
      const sheet = page.getByRole("dialog", { name: `Corregir ${product}` });
      for (const choice of choices) await optionOf(sheet, choice).click();
      await sheet.getByRole("textbox", { name: "Motivo" }).fill(reason);
      await sheet.getByRole("button", { name: "Guardar corrección" }).click();
    },

    /** `target` is "Mesa 4" or a waiter's name. */
    async tableAction(
      action: "Cambiar de mesa" | "Juntar con otra mesa" | "Pasar a otro mesero",
      target: string,
    ) {
      await openAccount();
      await account.getByRole("button", { name: action }).click();
      // The comma ends the name, so "Mesa 1" does not also match "Mesa 10,".
      await page
        .getByRole("dialog")
        .getByRole("button", { name: `${target},` })
        .click();
    },
  };
}

/**
 * Callers needn't know whether an option is a radio or a checkbox.
 */
function optionOf(sheet: Locator, name: string): Locator {
  return sheet.getByRole("radio", { name }).or(sheet.getByRole("checkbox", { name }));
}
