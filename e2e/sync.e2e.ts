/*
 * Checks that balances written on a device reach the server, and other devices, in spite of a
 * crash, an outage or a missing sign-in. Changes are put straight into the device's database as
 * pending rows, a visibility event prompts the page, and polling waits for the result.
 */
import { expect } from "@playwright/test";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { requireById } from "#dev/server/http/errors.ts";
import { openHub, shown } from "./drivers/frame.ts";
import { pinScreen, signInAs } from "./drivers/identity.ts";
import type { Device } from "./support/device.ts";
import { test, WITHIN_A_RUN } from "./support/test.ts";

const TACOS = demoId("item", "Tacos al pastor");

/**
 * The event is synthetic: the page's real visibility does not change.
 */
const bringToFront = ({ page }: Device) =>
  page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));

test("a change that outlives a crash reaches the other device, and so does a new price", async ({
  restaurant,
  server,
  device,
}) => {
  const other = await restaurant.startDevice("barra");
  await signInAs(device, server, "cashier");
  await signInAs(other, server, "cashier");

  // The device dies in the middle of a push.
  const push = server.faults.holdReply("POST /v1/sync/events", { times: Infinity });
  await device.sql("UPDATE gift_cards SET current_balance = 100, sync_status = 'pending' RETURNING id");
  await bringToFront(device);
  await push.reached;
  await device.kill();
  server.faults.clear();
  await device.start();
  await signInAs(device, server, "cashier");
  server.edit(DEMO.organizationId, ({ menuItems }) => {
    requireById(menuItems, TACOS, TACOS).price = 9900;
  });

  // The join gives one row per gift card, so the single row expected below also proves that the
  // crash left no duplicate card.
  const seenBy = (reader: Device) =>
    reader.sql(
      "SELECT current_balance, sync_status, price FROM gift_cards, menu_items WHERE menu_items.id = ?",
      TACOS,
    );
  for (const reader of [device, other]) {
    await expect
      .poll(() => seenBy(reader), WITHIN_A_RUN)
      .toEqual([{ current_balance: 100, sync_status: "synced", price: 9900 }]);
  }
});

test("a device syncs after a sign-in made offline, and at the PIN screen", async ({ server, device }) => {
  const { page } = device;
  const spendCard = (balance: number) =>
    device.sql("UPDATE gift_cards SET current_balance = ?, sync_status = 'pending' RETURNING id", balance);
  const balanceOnServer = () => server.records(DEMO.organizationId, "gift_card")[0]?.payload.currentBalance;
  await signInAs(device, server, "manager");
  await expect(shown(page, "Sincronizado")).toBeVisible(WITHIN_A_RUN);

  await server.stop();
  await signInAs(device, server, "manager");
  await openHub(page, "Inicio");
  // The last when the server went away in the middle of a push.
  await expect(shown(page, /(Sin|por) sincronizar|Requiere reintento/)).toBeVisible(WITHIN_A_RUN);
  // Written while the server is stopped, so 100 can get there only after the restart.
  await spendCard(100);
  await server.start();
  await bringToFront(device);
  await expect.poll(balanceOnServer, WITHIN_A_RUN).toBe(100);
  await expect(shown(page, "Sincronizado")).toBeVisible(WITHIN_A_RUN);
  const onlineOrders = page.getByRole("region", { name: "Pedidos online" });
  // Syncing has resumed, but online orders still ask for the PIN after an offline sign-in.
  await expect(onlineOrders).toContainText("vuelve a ingresar tu PIN");
  await expect(onlineOrders).not.toContainText("Buen trabajo");

  // The reload signs the manager out, so the next push happens with nobody signed in. It sends 50
  // because 100 is already on the server and would prove nothing.
  await device.open("/");
  await expect(pinScreen(page)).toBeVisible();
  await spendCard(50);
  await bringToFront(device);
  await expect.poll(balanceOnServer, WITHIN_A_RUN).toBe(50);
});
