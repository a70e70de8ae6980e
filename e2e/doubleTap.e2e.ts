import { expect, type Locator } from "@playwright/test";
import { sheet } from "./drivers/backoffice.ts";
import { floorOf } from "./drivers/floor.ts";
import { pairDevice, pinScreen, signInAs, typePin } from "./drivers/identity.ts";
import { kitchenDisplay } from "./drivers/kitchen.ts";
import { orderScreen } from "./drivers/order.ts";
import { test } from "./support/test.ts";

/** The second tap waits for what the first one brings about, as a finger is slower than the screen. */
async function doubleTap(control: Locator, between: () => Promise<unknown>): Promise<void> {
  const { mouse } = control.page();
  await control.click();
  await between();
  await mouse.down({ clickCount: 2 });
  await mouse.up({ clickCount: 2 });
}

test("a double tap presses nothing that appears under the finger", async ({ device, server }) => {
  const { page } = device;
  const order = orderScreen(page);
  await signInAs(device, server, "manager");
  await floorOf(page).startOrder("4");

  const choices = sheet(page, "Gringa");
  await doubleTap(order.card("Gringa"), () => expect(choices).toBeVisible());
  await choices.getByRole("radio", { name: "Bistec" }).click();
  await doubleTap(choices.getByRole("button", { name: "Agregar a la orden" }), async () => {
    await expect(choices).toBeHidden();
    await expect(order.card("Gringa")).toBeEnabled();
  });
  await doubleTap(order.card("Tacos al pastor"), async () => {
    await expect(order.bar).toContainText("2 sin enviar");
    await expect(order.card("Tacos al pastor")).toBeEnabled();
  });
  await expect(order.bar).toContainText("3 sin enviar");
  await order.send();
  await order.leave();

  await page.getByRole("navigation").getByRole("tab", { name: "Cocina" }).click();
  const ticket = kitchenDisplay(page).ticket("Mesa 4", "Gringa");
  const step = (name: string) => ticket.getByRole("button", { name, exact: true });
  await doubleTap(step("Empezar"), () => expect(step("Marcar todo listo")).toBeEnabled());
  await doubleTap(step("Marcar Gringa como listo"), () =>
    expect(step("Marcar Gringa como servido")).toBeEnabled(),
  );

  expect(
    await device.sql(
      `SELECT l.name, l.quantity, l.status FROM order_lines l JOIN orders o ON o.id = l.order_id
       WHERE o.status = 'sent' AND o.id = (SELECT id FROM orders ORDER BY opened_at DESC) ORDER BY l.name`,
    ),
  ).toEqual([
    { name: "Gringa", quantity: 1, status: "ready" },
    { name: "Tacos al pastor", quantity: 2, status: "in_preparation" },
  ]);
});

test("a PIN's repeated digit counts, however fast", async ({ device, server }) => {
  const { page } = device;
  await pairDevice(device, server);
  await page.getByRole("button", { name: "Dígito 1" }).dblclick();
  await typePin(page, "1111");
  await expect(pinScreen(page)).toBeHidden();
});
