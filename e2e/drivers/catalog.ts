/*
 * Drives the menu's administration through its visible controls, for tests that list, add, select
 * or configure categories and products. `open` leads from any tab to one of the two views; the
 * other actions work on the view that is showing, so it comes first.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { card, fill, openModule, press, sheet } from "./backoffice.ts";

/**
 * The price is text as typed; category and station are the exact names of buttons in the form.
 */
interface NewProduct {
  name: string;
  price: string;
  category: string;
  station: string;
}

/** The menu's administration, from any tab. */
export function menuAdmin(page: Page) {
  const backToHub = page.getByRole("button", { name: "Volver a Menú" });
  const listed = page.getByRole("group").getByRole("heading", { level: 3 });

  async function open(view: "Categorías" | "Productos"): Promise<void> {
    // `isVisible` answers at once without waiting, so the page must have settled before this call.
    if (await backToHub.isVisible()) await backToHub.click();
    else await openModule(page, "Menú");
    // Until its own list arrives, the product view shows that of the hub.
    const ownList =
      view === "Productos" &&
      page.waitForResponse(
        (reply) => reply.request().method() === "GET" && reply.url().includes("sort=sortOrder"),
      );
    // The wait for the reply is set up before this click, or a quick reply could be missed.
    await page.getByRole("button", { name: new RegExp(`^${view} `) }).click();
    if (ownList) {
      const { products }: { products: { items: { name: string }[] } } = await (await ownList).json();
      // Retries until the headings match the reply in number, text and order, so that callers
      // don't act on the hub's list.
      await expect(listed).toHaveText(products.items.map(({ name }) => name));
    }
    await expect(page.getByRole("heading", { name: view, exact: true })).toBeVisible();
  }

  return {
    open,
    /** The names of the listed categories or products, in order. */
    listed,
    search: page.getByRole("searchbox", { name: "Buscar producto" }),
    notice: (text: string) => page.getByRole("status").filter({ hasText: text }),

    async addCategory(name: string, ...choices: string[]): Promise<void> {
      await press(page, "Nuevo");
      const form = sheet(page, "Nueva categoría");
      await form.getByLabel("Nombre").fill(name);
      // Does not wait for the form to close; the caller checks the outcome.
      await press(form, ...choices, "Guardar");
    },

    async addProduct({ name, price, category, station }: NewProduct): Promise<void> {
      await press(page, "Nuevo");
      const form = sheet(page, "Nuevo producto");
      await fill(form, { "Nombre POS": name, Precio: price });
      await press(form, category, station, "Guardar");
      // Lets several products be added in a row, each from a closed form.
      await expect(form).toBeHidden();
    },

    async select(...products: string[]): Promise<void> {
      // A click toggles, so a product already ticked would be unticked.
      for (const name of products) await card(page, name).getByRole("checkbox").click();
    },

    /** Opens a section of a product's configuration and gives that sheet. */
    async configure(product: string, section: string): Promise<Locator> {
      await press(card(page, product), "Configurar");
      const configuration = sheet(page, "Configuración del producto");
      await press(configuration, section);
      return configuration;
    },
  };
}
