/*
 * Checks how online orders, QR orders and waiter calls reach the staff, and that one already
 * answered elsewhere can't be answered twice. The requests are put straight on the demo server,
 * and the records it returns stay live: setting their status changes the server while the page
 * still shows the old state. The second test follows one customer's note from the counter to the
 * printed papers and on to a second device in the kitchen.
 */
import { expect } from "@playwright/test";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { placeDemoOnlineOrder } from "#dev/demo/onlineOrdering.ts";
import { addQrOrder, addWaiterCall } from "#dev/server/ordering/tableRequests.ts";
import { press } from "./drivers/backoffice.ts";
import { openServiceTab } from "./drivers/floor.ts";
import { openHub, shown } from "./drivers/frame.ts";
import { signInAs } from "./drivers/identity.ts";
import { kitchenDisplay } from "./drivers/kitchen.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import { answerOnlineOrder } from "./drivers/publicOrdering.ts";
import { test, WITHIN_A_RUN } from "./support/test.ts";

const TACOS = { menuItemId: demoId("item", "Tacos al pastor"), quantity: 2 };
const HORCHATA = { menuItemId: demoId("item", "Agua de horchata"), quantity: 1 };

test("what was answered elsewhere leaves home and the floor, and reaches no bill", async ({
  device,
  server,
}) => {
  const { page } = device;
  const online = placeDemoOnlineOrder(server);
  const atTable = server.edit(DEMO.organizationId, (organization) =>
    addQrOrder(organization, { tableId: demoId("table", "2"), lines: [TACOS] }),
  );
  const call = server.edit(DEMO.organizationId, (organization) =>
    addWaiterCall(organization, { tableId: demoId("table", "3") }),
  );
  await signInAs(device, server, "manager");

  await expect(shown(page, "Sofía Luna")).toBeVisible();
  // Changed only once the order is on screen, so the manager answers something that is already
  // settled. The QR order and the call below are treated the same way.
  online.status = "rejected";
  await answerOnlineOrder(page, "Sofía Luna", "Aceptar");
  await expect(shown(page, "El pedido publico ya fue resuelto.")).toBeVisible();
  await expect(shown(page, "Sofía Luna")).toBeHidden();

  await openHub(page, "Servicio");
  const panel = page.getByRole("region", { name: "Pedidos QR" });
  await expect(panel).toBeVisible();
  atTable.status = "accepted";
  await press(panel, "Aceptar");
  await expect(shown(page, "El pedido QR ya fue resuelto.")).toBeVisible();
  await expect(panel).toBeHidden();

  const calls = page.getByRole("region", { name: "Llamadas de mesa" });
  // A reload that fails takes nobody off the list.
  server.faults.fail("GET /v1/public-menu/waiter-calls", { message: "Sin servicio." });
  // Leaving the floor and coming back makes it load the calls again, and this time the load fails.
  for (const tab of ["Pedidos", "Mesas"] as const) await openServiceTab(page, tab);
  await expect(calls).toContainText("Sin servicio.");
  call.status = "acknowledged";
  // That the call can still be pressed shows that it stayed on the list in spite of the error.
  await press(calls, "Tomar");
  await expect(shown(page, "La llamada ya fue atendida.")).toBeVisible();
  await expect(calls).toBeHidden();
  // None of the three answers may have left an order on the device.
  expect(await device.sql("SELECT id FROM orders")).toEqual([]);
});

test("what a customer wrote reaches the counter, each station's paper and the display", async ({
  restaurant,
  device,
  server,
  printer,
}) => {
  const { page } = device;
  const pedidos = pedidosOf(page);
  const note = "ALERGIA cacahuate";
  // Tacos and horchata go to different stations, which is why two papers and two tickets are
  // expected further down.
  placeDemoOnlineOrder(server, {
    lines: [TACOS, HORCHATA],
    deliveryAddress: "Madero 12",
    deliveryNeighborhood: "Centro",
    deliveryReference: "Portón azul",
    customerNote: note,
  });
  await signInAs(device, server, "cashier");
  // The address and the note stand in separate elements, whose texts are joined without a space
  // when compared.
  await expect(page.getByRole("region", { name: "Pedidos online" })).toContainText(
    `Madero 12, Centro${note}`,
  );

  await answerOnlineOrder(page, "Sofía Luna", "Aceptar");
  await expect(pedidos.row("Sofía Luna")).toContainText(
    `Madero 12, CentroReferencia: Portón azul - ${note} - Cuota de entrega: $30.00Sin enviar`,
  );
  // Accepting alone prints nothing here: the order stays unsent until it is opened and sent.
  await pedidos.step("Sofía Luna", "Editar");
  await orderScreen(page).send();
  await expect.poll(printer.texts).toEqual([expect.stringContaining(note), expect.stringContaining(note)]);

  const kitchen = await restaurant.startDevice("cocina");
  await signInAs(kitchen, server, "manager");
  await openHub(kitchen.page, "Cocina");
  // The tickets reach the second device by way of the server, so this waits longer than usual. One
  // ticket per station, each with the note.
  await expect(kitchenDisplay(kitchen.page).tickets.filter({ hasText: note })).toHaveCount(2, WITHIN_A_RUN);
});
