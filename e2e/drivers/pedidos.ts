import type { Page } from "@playwright/test";
import { press, sheet } from "./backoffice.ts";
import { openServiceTab } from "./floor.ts";

/** The "Pedidos" tab in the wide layout. */
export function pedidosOf(page: Page) {
  const open = () => openServiceTab(page, "Pedidos");

  /** The order whose title holds that text: a customer's name, "#001", "Rappi". */
  const row = (title: string) => page.getByRole("article", { name: title });

  return {
    open,
    row,
    refresh: () => press(page, "Actualizar"),

    /** Presses the order's one button, such as "Servir" or "Cobrar". */
    step: (title: string, button: string) => press(row(title), button),

    /** From any tab to the order screen of a new takeout order. */
    async startTakeout({ customer }: { customer?: string } = {}): Promise<void> {
      await open();
      await press(page, "Nueva orden: Para llevar");
      if (customer) await press(page, "Agregar cliente", customer);
      await press(page, "Crear orden");
    },

    /** From any tab to the order screen of a new delivery. */
    async startDelivery(customer: string, address: string): Promise<void> {
      await open();
      await press(page, "Nueva orden: Delivery");
      const form = sheet(page, "Nueva entrega");
      await form.getByLabel("Cliente").fill(customer);
      await form.getByLabel("Dirección").fill(address);
      await press(form, "Crear entrega");
    },
  };
}
