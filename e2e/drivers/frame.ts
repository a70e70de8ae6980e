import type { Locator, Page } from "@playwright/test";

export function button(page: Page, name: string): Locator {
  return page.getByRole("button", { name, exact: true });
}

export function heading(page: Page, name: string): Locator {
  return page.getByRole("heading", { name, exact: true });
}

/** A text on the current screen; the covered ones stay mounted and may hold it too. */
export function shown(page: Page, text: string | RegExp): Locator {
  return page.getByText(text).filter({ visible: true });
}

/** The rail of a wide window, or the bottom bar of a narrow one. */
export function tabBar(page: Page): Locator {
  return page.getByRole("navigation", { name: "Principal" });
}

export async function openHub(page: Page, name: "Inicio" | "Servicio" | "Cocina" | "Más"): Promise<void> {
  await tabBar(page).getByRole("tab", { name }).click();
}

/**
 * Asks the page's own router for an address that no button leads to. Loading the address would sign the
 * employee out, so the router is picked from among the exports of the scripts already running.
 */
export async function navigateTo(page: Page, address: string): Promise<void> {
  await page.evaluate(async (href) => {
    const tags = document.querySelectorAll("script[type=module], link[rel=modulepreload]");
    for (const tag of tags) {
      const url = tag.getAttribute("src") ?? tag.getAttribute("href") ?? "";
      const exported: Record<string, ((href: string) => void) | undefined>[] = Object.values(
        await import(url),
      );
      const router = exported.find((value) => value?.dismissTo && value.push);
      if (router) return router.push?.(href);
    }
    throw new Error("No script of the page exports the router.");
  }, address);
}
