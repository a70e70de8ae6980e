import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { issueDemoPairingCode } from "#dev/demo/seedDemo.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import type { Device } from "../support/device.ts";

export type DemoRole = keyof typeof DEMO_STAFF;

/**
 * Leaves the device signed in as the demo's employee of that role, on his first screen. It pairs the
 * device when it has no restaurant, and reloads to sign out whoever is at it.
 */
export async function signInAs(device: Device, server: StandInServer, role: DemoRole): Promise<void> {
  const { page } = device;
  const welcome = page.getByRole("button", { name: "Vincular este equipo" });
  if (!["/", "/welcome"].includes(new URL(page.url()).pathname)) await device.open("/");
  await expect(welcome.or(pinScreen(page))).toBeVisible();
  if (await welcome.isVisible()) await pairDevice(device, server);

  await typePin(page, DEMO_STAFF[role].pin);
  await page.waitForURL((url) => url.pathname !== "/");
}

/** From the welcome screen to the PIN screen of a branch of the demo restaurant. */
export async function pairDevice({ page }: Device, server: StandInServer, branchId?: string): Promise<void> {
  await page.getByRole("button", { name: "Vincular este equipo" }).click();
  await submitPairingCode(page, issueDemoPairingCode(server, branchId));
  await expect(pinScreen(page)).toBeVisible();
}

export async function submitPairingCode(page: Page, code: string): Promise<void> {
  await page.getByRole("textbox", { name: "Código de 6 caracteres" }).fill(code);
  await page.getByRole("button", { name: "Vincular equipo" }).click();
}

/** Visible exactly while the PIN screen is. */
export function pinScreen(page: Page): Locator {
  return page.getByRole("button", { name: "Restablecer dispositivo" });
}

export async function typePin(page: Page, pin: string): Promise<void> {
  for (const digit of pin) await page.getByRole("button", { name: `Dígito ${digit}` }).click();
}

/** Answers the open PIN prompt with the PIN of the demo's employee of that role. */
export async function authorizeAs(page: Page, role: DemoRole): Promise<void> {
  const field = page.getByRole("dialog").getByLabel(/dígitos ingresados/);
  await field.fill(DEMO_STAFF[role].pin);
  await field.press("Enter");
}
