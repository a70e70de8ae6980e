import { expect, type Page } from "@playwright/test";

/** The kitchen display, once it is open. A ticket is found by its place ("Mesa 4") and one of its dishes. */
export function kitchenDisplay(page: Page) {
  const tickets = page.getByRole("article");
  const ticket = (place: string, dish: string) =>
    page.getByRole("article", { name: place, exact: true }).filter({ hasText: dish });

  return {
    tickets,
    ticket,

    /** Pushes and pulls now, rather than at the next tick. */
    refresh: () => page.getByRole("button", { name: "Actualizar" }).click(),

    /** Takes a new ticket through cooking and ready to served. */
    async serve(place: string, dish: string): Promise<void> {
      for (const step of ["Empezar", "Marcar todo listo", "Marcar servido"]) {
        await ticket(place, dish).getByRole("button", { name: step, exact: true }).click();
      }
      await expect(ticket(place, dish)).toBeHidden();
    },

    /** A station ("Barra", "Recall") or a status ("Listos") of the filter sheet. */
    async filterBy(option: string): Promise<void> {
      await page.getByRole("button", { name: "Filtros" }).click();
      await page.getByRole("radio", { name: option }).click();
      await page.getByRole("button", { name: "Cerrar filtros" }).click();
    },
  };
}
