/*
 * Playwright tests of what repeated taps, touches and held keys do: a repeat counts where the same
 * control still lies under the finger, and is swallowed where the first press has brought up
 * something else. Each test signs in or pairs through the drivers, makes its gesture, then checks
 * the screen, the device's database or the server's request list. Two helpers make the gestures:
 * one drives the mouse and waits between presses, the other sends raw touches with their own
 * timestamps. Between presses the tests wait for the first one's effect, since a second tap sent
 * earlier would meet the old screen.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { card, press, sheet } from "./drivers/backoffice.ts";
import { figure, openShift, selectCashTab } from "./drivers/cash.ts";
import { menuAdmin } from "./drivers/catalog.ts";
import { floorOf } from "./drivers/floor.ts";
import { pairDevice, pinScreen, signInAs, typePin } from "./drivers/identity.ts";
import { kitchenDisplay } from "./drivers/kitchen.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import { test } from "./support/test.ts";

/** The second tap waits for what the first one brings about, as a finger is slower than the screen. */
async function doubleTap(control: Locator, between: () => Promise<unknown>): Promise<void> {
  // The raw mouse stays where the click left it, so the second press lands on whatever is there by
  // then. A second `control.click()` would look the control up again and follow it. The click
  // count of 2 marks the press as the second of a double click.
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
  const floor = floorOf(page);
  await floor.open();
  await floor.openTable("4");

  // A product's second tap counts, even while its first is being written.
  await press(floor.panel, "Agregar del menú");
  await floor.menu.getByRole("button", { name: "Agregar Tacos al pastor" }).dblclick();
  await expect(floor.menu).toContainText("2 prod");
  await floor.openFullAccount();
  await order.card("Tacos al pastor").dblclick();
  // Two tacos from the quick menu and two from this card make 4.
  await expect(order.bar).toContainText("4 sin enviar");

  const choices = sheet(page, "Gringa");
  // The card opens a sheet, so the second tap falls on the sheet's content or its surroundings and
  // must neither choose nor close anything there.
  await doubleTap(order.card("Gringa"), () => expect(choices).toBeVisible());
  await choices.getByRole("radio", { name: "Bistec" }).click();
  // Here the sheet goes away, and the second tap falls on what it covered. The Gringa makes 5
  // unsent; a stray product would spoil the 6 and 7 awaited next.
  await doubleTap(choices.getByRole("button", { name: "Agregar a la orden" }), () =>
    expect(choices).toBeHidden(),
  );
  // This card stays in place under the finger, so both taps count: 5 becomes 6 after the first and
  // 7 after the second.
  await doubleTap(order.card("Tacos al pastor"), () => expect(order.bar).toContainText("6 sin enviar"));
  await expect(order.bar).toContainText("7 sin enviar");
  await order.send();
  await order.leave();

  await page.getByRole("navigation").getByRole("tab", { name: "Cocina" }).click();
  const ticket = kitchenDisplay(page).ticket("Mesa 4", "Gringa");
  const step = (name: string) => ticket.getByRole("button", { name, exact: true });
  // Starting the ticket brings up the button that marks it all ready; the second tap must not
  // press that one.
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
    { name: "Tacos al pastor", quantity: 6, status: "in_preparation" },
  ]);
});

test("a double tap does a button's work once, and leaves its answer", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "manager");
  await openShift(page, "1000");
  await selectCashTab(page, "Sacar $");
  await page.getByLabel("Importe").fill("70");
  const answer = page.getByText("Retiro registrado.");

  // The second tap comes once the answer shows. It must neither withdraw again nor replace the
  // answer with the complaint about a missing amount.
  await doubleTap(page.getByRole("button", { name: "Registrar retiro" }), () => expect(answer).toBeVisible());

  await expect(answer).toBeVisible();
  await expect(page.getByText("Captura un importe mayor a cero.")).toBeHidden();
  await selectCashTab(page, "Turno");
  // 1000 less a single withdrawal of 70 is 930; a second one would leave 860.
  await expect(figure(page, "Efectivo esperado")).toHaveText("$930");

  await signInAs(device, server, "owner");
  await menuAdmin(page).open("Productos");
  const duplicate = card(page, "Gringa").getByRole("button", { name: "Duplicar" });
  // Waiting for the button to be enabled again matters: a second tap on a disabled button would be
  // lost anyway and prove nothing.
  await doubleTap(duplicate, async () => {
    await expect(page.getByText("Producto Gringa copia duplicado.")).toBeVisible();
    await expect(duplicate).toBeEnabled();
  });
  await expect(duplicate).toBeEnabled();
  // The request list is read once, without retries, and counts the calls themselves, so a repeat
  // shows up even if the screen looks right.
  expect(server.requests.filter((call) => call.endsWith("/duplicar"))).toHaveLength(1);
});

test("Enter counts once however long it is held", async ({ device, server }) => {
  const { page } = device;
  const order = orderScreen(page);
  const pedidos = pedidosOf(page);
  await signInAs(device, server, "cashier");
  await pedidos.open();
  await press(page, "Nueva orden: Delivery");
  const form = sheet(page, "Nueva entrega");
  await form.getByLabel("Cliente").fill("Lulú");
  await form.getByLabel("Dirección").fill("Roma 3");
  await form.getByRole("button", { name: "Crear entrega" }).focus();
  await page.keyboard.down("Enter");
  await expect(form).toBeHidden();
  // Without a key up in between, Playwright sends this as an auto-repeat of the held key, now to
  // whatever has the focus after the form has gone.
  await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");

  await order.card("Guacamole").focus();
  // One press and two repeats: only the press may add a Guacamole, hence 1 unsent and not 3.
  for (const _ of [1, 2, 3]) await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  await expect(order.bar).toContainText("1 sin enviar");
  await order.send();
  await order.leave();
  await expect(pedidos.row("Lulú")).toBeVisible();
  await expect(form).toBeHidden();
});

/** Each tap carries its own time, so that a busy machine cannot stretch the gesture. */
async function touchScreenOf(page: Page) {
  // The DevTools protocol lets a touch carry a timestamp, and needs a Chromium browser.
  const session = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  // `afterSeconds` counts from the creation of this function, not from the previous tap, so
  // successive calls need rising values.
  return async (x: number, y: number, afterSeconds: number) => {
    const timestamp = start + afterSeconds;
    const touchPoints = [{ x, y }];
    await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints, timestamp });
    await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [], timestamp });
  };
}

test("a cook's quick ticks go to one dish each, which no pill or notice moves", async ({
  restaurant,
  server,
}) => {
  const device = await restaurant.startDevice("tableta", { hasTouch: true });
  const { page } = device;
  await page.setViewportSize({ width: 1280, height: 800 });
  await signInAs(device, server, "manager");
  await floorOf(page).sendFirstRound("4", "Tacos al pastor", "Tacos de suadero", "Tacos de cochinita");
  await page.getByRole("navigation").getByRole("tab", { name: "Cocina" }).click();
  // The pattern fits a dish's button both before and after it is ticked, so each index keeps
  // meaning the same row while the names change.
  const steps = kitchenDisplay(page).tickets.getByRole("button", { name: /^Marcar Tacos/ });
  const served = kitchenDisplay(page).tickets.getByRole("button", { name: /^Marcar Tacos .* como servido$/ });
  const findBoxes = () => Promise.all([0, 1, 2].map((row) => steps.nth(row).boundingBox()));
  // `boundingBox` takes no account of rows still to come, so all three must be there before the
  // positions are recorded.
  await expect(steps).toHaveCount(3);
  const boxes = await findBoxes();

  // From the foot of one button to the head of the next is less than a finger's width.
  const tap = await touchScreenOf(page);
  const [first, second, third] = boxes;
  await tap((first?.x ?? 0) + 20, (first?.y ?? 0) + 34, 0);
  await expect(served).toHaveCount(1);
  expect(await findBoxes()).toEqual(boxes);
  // Only 0.3 s after the first tap and close below it, yet on another dish, so it must count. The
  // position was measured before the first tick, hence the check that nothing has moved.
  await tap((second?.x ?? 0) + 20, (second?.y ?? 0) + 4, 0.3);
  await expect(served).toHaveCount(2);
  await tap((third?.x ?? 0) + 20, (third?.y ?? 0) + 4, 0.6);

  await expect(served).toHaveCount(3);
  await expect(page.getByRole("alert")).toContainText("Mesa 4 lista en Cocina.");
  // The last tick also brings up the notice, which must not push the rows either.
  expect(await findBoxes()).toEqual(boxes);
});

test("a finger's second tap is known even when it lands a little aside", async ({ restaurant, server }) => {
  const device = await restaurant.startDevice("tableta", { hasTouch: true });
  const { page } = device;
  await signInAs(device, server, "manager");
  await floorOf(page).sendFirstRound("4", "Tacos al pastor");
  await page.getByRole("navigation").getByRole("tab", { name: "Cocina" }).click();
  const step = (name: string) => kitchenDisplay(page).tickets.getByRole("button", { name, exact: true });
  // Hovering scrolls the button into view and waits for it to stand still, so that the box read
  // next stays true.
  await step("Empezar").hover();
  const { x = 0, y = 0 } = (await step("Empezar").boundingBox()) ?? {};
  const touch = await touchScreenOf(page);
  const tap = (right: number, afterSeconds: number) => touch(x + right, y + 20, afterSeconds);

  await tap(50, 0);
  await expect(step("Marcar todo listo")).toBeEnabled();
  // 35 pixels to the right and 0.45 s later is still the same gesture, and must not press the new
  // button.
  await tap(85, 0.45);
  await expect(step("Marcar todo listo")).toBeEnabled();
  // 0.75 s after the previous tap, at the same spot, this is a tap of its own and counts.
  await tap(85, 1.2);
  await expect(step("Marcar servido")).toBeEnabled();
  // Had the tap at 0.45 s counted as well, the one at 1.2 s could have gone on to serve the
  // ticket.
  expect(await device.sql("SELECT status FROM kitchen_tickets")).toEqual([{ status: "ready" }]);
});

test("a PIN's repeated digit counts, however fast", async ({ device, server }) => {
  const { page } = device;
  await pairDevice(device, server);
  // Both clicks must enter a digit: with the four handed to `typePin` they make six, and dropping
  // one would leave five.
  await page.getByRole("button", { name: "Dígito 1" }).dblclick();
  await typePin(page, "1111");
  await expect(pinScreen(page)).toBeHidden();
});
