import { gzipSync } from "node:zlib";
import { expect, type Page } from "@playwright/test";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { DEMO_ORDERING_TOKEN } from "#dev/demo/onlineOrdering.ts";
import { requireById } from "#dev/server/http/errors.ts";
import { expireCustomerAccesses } from "#dev/server/ordering/onlineCustomers.ts";
import { onlineOrders } from "#dev/server/ordering/onlineOrders.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { openStorefront } from "./drivers/publicOrdering.ts";
import { test } from "./support/test.ts";

const CHANNEL_PATH = `/v1/public/ordering/${DEMO_ORDERING_TOKEN}`;
/**
 * Measured after compression and over all scripts of the page together, not for each file.
 */
const SCRIPT_BUDGET_BYTES = 150_000;
const EXPIRED = "Tu acceso expiró.";

test("a customer fills a cart, reloads, registers, orders twice and follows both orders", async ({
  restaurant,
  server,
}) => {
  const phone = await openStorefront(restaurant);
  const summary = phone.card("Resumen");
  await expect(summary).toContainText("Agrega al menos un producto.");
  await expect(summary.getByRole("button")).toBeDisabled();

  await phone.add("Tacos al pastor", 2);
  await phone.askForDelivery("Mesones 21");
  await phone.page.reload();
  // Both the cart and the delivery address have outlived the reload: 2 x $85 is $170, and the
  // delivery adds $30.
  await expect(summary).toContainText("Productos$170.00Envio$30.00Total$200.00");
  await phone.press("Registrate para ordenar");
  await expect(summary).toContainText("Registrate para enviar tu pedido.");

  await phone.register("Sofía Luna");
  // Two quick clicks must place one order. The list with a single pattern on the next line fails
  // if there are two.
  await summary.getByRole("button", { name: "Enviar pedido" }).dblclick();
  await expect(phone.orders()).toHaveText([/Domicilio · Al recibir.*2x Tacos al pastor.*Mesones 21, 06000/]);
  await expect(phone.page.getByRole("heading", { name: DEMO.name })).toBeInViewport();
  await phone.press("Menu");
  await expect(phone.card("Pedido recibido")).toContainText(
    `Codigo de seguimiento: ${placedOrders(server)[0]?.statusToken}`,
  );

  await phone.page.reload();
  // The sent dishes mustn't come back with the reload, though the registration does: the next
  // order goes out without another one.
  await expect(summary).toContainText("Total$0.00");
  await phone.add("Refresco");
  await phone.send();
  expect(placedOrders(server).map((order) => order.customerName)).toEqual(["Sofía Luna", "Sofía Luna"]);

  await answerAsStaff(server, 0, "reject", { rejectionReason: "Sin repartidor" });
  await answerAsStaff(server, 1, "accept");
  await phone.expectStatus("Confirmado");
  await expect(phone.orders().last()).toHaveText(/^Rechazado.*Sin repartidor$/);
  await answerAsStaff(server, 1, "status", { status: "ready" });
  // Kept before it is blanked on the server, to compare with what the page still shows from the
  // first answer.
  const code = placedOrders(server)[1]?.statusToken;
  // A server may tell it only once.
  server.edit(DEMO.organizationId, () => Object.assign(placedOrders(server)[1] ?? {}, { statusToken: "" }));
  await phone.expectStatus("ready");
  await phone.press("Menu");
  await expect(phone.card("Pedido recibido")).toContainText("Estadoready");
  await expect(phone.card("Pedido recibido")).toContainText(`Codigo de seguimiento: ${code}`);
});

test("an order whose answer is lost with a reload of the page is placed once", async ({
  restaurant,
  server,
}) => {
  const phone = await openStorefront(restaurant);
  await phone.add("Tacos al pastor");
  await phone.register("Sofía Luna");
  // The server takes the order but its answer is held, so the reload comes when the page can't
  // know whether it went through.
  const answer = server.faults.holdReply(`POST ${CHANNEL_PATH}/orders`);
  await phone.press("Enviar pedido");
  await answer.reached;
  await phone.page.reload();
  // After the reload the page has to find the order in the customer's history instead of sending
  // the cart again.
  await expect(phone.orders()).toHaveText([/1x Tacos al pastor/]);

  await phone.page.reload();
  await expect(phone.card("Resumen")).toContainText("Total$0.00");
  expect(placedOrders(server)).toHaveLength(1);
});

test("what a customer adds after sending, or after an attempt without an answer, stays in his cart", async ({
  restaurant,
  server,
}) => {
  const phone = await openStorefront(restaurant);
  const summary = phone.card("Resumen");
  /** The order is in sight, since its dishes have left the cart. */
  const expectArrival = async (total: string) => {
    await expect(phone.page.getByRole("status")).toContainText(`Tu pedido de ${total} ya llegó.`);
    await expect(phone.orders().first()).toContainText(total);
    await phone.press("Menu");
  };
  await phone.add("Tacos al pastor");
  await phone.register("Sofía Luna");
  const sent = server.faults.holdReply(`POST ${CHANNEL_PATH}/orders`);
  await phone.press("Enviar pedido");
  await sent.reached;
  // Added while the first order is still under way. Only what was sent may leave the cart, so the
  // $35 refresco stays.
  await phone.add("Refresco");
  sent.release();
  await expectArrival("$85.00");
  await expect(summary).toContainText("Total$35.00");

  // The page asks for the customer's orders before it sends. Holding that request gives time to
  // set the next two faults, so that they hit the sending and the look after it.
  const lookBeforeSending = server.faults.hang(`GET ${CHANNEL_PATH}/orders`);
  await phone.press("Enviar pedido");
  await lookBeforeSending.reached;
  server.faults.loseReply(`POST ${CHANNEL_PATH}/orders`);
  server.faults.drop(`GET ${CHANNEL_PATH}/orders`);
  lookBeforeSending.release();
  await expect(summary).toContainText("No sabemos si tu pedido llegó.");
  await phone.press("Quitar Refresco");
  await phone.add("Agua de horchata", 2);
  // The attempt of unknown outcome is settled first: the $35 refresco turns out to have arrived,
  // though it's no longer in the cart. The two horchatas stay and go out with the next press.
  await phone.press("Enviar pedido");
  await expectArrival("$35.00");

  const unheard = server.faults.holdReply(`POST ${CHANNEL_PATH}/orders`);
  await phone.press("Enviar pedido");
  await unheard.reached;
  await phone.add("Quesadilla");
  await phone.page.reload();
  await expectArrival("$80.00");

  await phone.send();
  // Four orders in the order of sending: tacos 8500, refresco 3500, two horchatas 8000 and the
  // quesadilla 4500. A repeated one would show up as a fifth.
  expect(placedOrders(server).map(({ totalCents }) => totalCents)).toEqual([8500, 3500, 8000, 4500]);
});

test("an expired access, a product off the menu and a failed history all leave a way to order", async ({
  restaurant,
  server,
}) => {
  const phone = await openStorefront(restaurant);
  await phone.add("Tacos al pastor");
  await phone.add("Refresco");
  await phone.register("Sofía Luna", "sofia@example.com");

  server.faults.fail(`GET ${CHANNEL_PATH}/orders`, { message: "Sin servicio.", times: 1 });
  server.edit(DEMO.organizationId, ({ menuItems }) => {
    // Taken off the menu while it lies in the customer's cart, which was saved before.
    requireById(menuItems, demoId("item", "Refresco"), "").active = false;
  });
  await phone.page.reload();
  await phone.press("Mis pedidos");
  await expect(phone.page.getByRole("alert")).toHaveText("Sin servicio.");
  // A history that couldn't be read mustn't look like an empty one, or the customer might order
  // again.
  await expect(phone.page.getByText("Aun no tienes pedidos")).toBeHidden();

  server.edit(DEMO.organizationId, expireCustomerAccesses);
  await phone.press("Actualizar estatus");
  await expect(phone.page.getByRole("alert")).toContainText(EXPIRED);
  await phone.page.reload();
  // The address survives the reload, so registering again takes no typing.
  await expect(phone.field("Correo")).toHaveValue("sofia@example.com");
  await phone.submitRegistration();

  server.edit(DEMO.organizationId, expireCustomerAccesses);
  await phone.press("Enviar pedido");
  await expect(phone.card("Resumen")).toContainText(EXPIRED);
  await phone.submitRegistration();
  await phone.send();
  // The inactive refresco has dropped out by itself: 8500 is the tacos alone, without its 3500.
  expect(placedOrders(server)).toMatchObject([{ lines: [{ name: "Tacos al pastor" }], totalCents: 8500 }]);

  server.faults.fail(`GET ${CHANNEL_PATH}/orders`);
  await phone.page.reload();
  await phone.add("Quesadilla");
  await phone.send();
  await expect(phone.orders()).toHaveCount(2);
});

test("the page is light, asks only for its storefront, and explains a dead link", async ({
  restaurant,
  server,
}) => {
  const { page } = await openStorefront(restaurant);
  // Every resource the page has loaded, by address: scripts are picked out by their ending and
  // calls to the server by its URL.
  const fetched = await page.evaluate(() => performance.getEntriesByType("resource").map(({ name }) => name));

  expect(fetched.filter((url) => url.startsWith(server.url))).toEqual([server.url + CHANNEL_PATH]);
  // No database may be created on a customer's phone by a page that only takes orders.
  expect(await page.evaluate(() => indexedDB.databases())).toEqual([]);
  expect(
    await gzippedSize(
      page,
      fetched.filter((url) => url.endsWith(".js")),
    ),
  ).toBeLessThan(SCRIPT_BUDGET_BYTES);

  await page.goto(`${page.url()}-viejo`);
  await expect(page.getByRole("alert")).toHaveText(/No pudimos abrir este enlace.*no existe/);
});

function placedOrders(server: StandInServer) {
  // Read anew on each call, so a test sees what the server has at that moment.
  return onlineOrders(server.organization(DEMO.organizationId));
}

/**
 * Goes through the staff's own HTTP route with a fresh session, not through server.edit, so the
 * step follows the server's rules. An index without an order puts "undefined" in the path and
 * fails on the status.
 */
async function answerAsStaff(server: StandInServer, orderIndex: number, step: string, body = {}) {
  const { accessToken } = server.issueSession({ organizationId: DEMO.organizationId });
  const url = `${server.url}/v1/public-ordering/orders/${placedOrders(server)[orderIndex]?.id}/${step}`;
  const headers = { authorization: `Bearer ${accessToken}` };
  expect((await fetch(url, { method: "POST", headers, body: JSON.stringify(body) })).status).toBe(200);
}

async function gzippedSize(page: Page, urls: string[]): Promise<number> {
  let total = 0;
  // Each file is compressed on its own, as it would travel, so the sum doesn't depend on whether
  // the server compresses.
  for (const url of urls) total += gzipSync(await (await page.request.get(url)).body()).length;
  return total;
}
