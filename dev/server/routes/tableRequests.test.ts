/*
 * Tests the table request routes through calls to a test server seeded with the demo restaurant.
 * openRestaurant ties one device to a branch and returns a send helper that acts as the manager on
 * that device. The tests add requests directly to the organization, then read and change them
 * through the routes.
 */
import { expect, it } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "../../demo/demoRestaurant.ts";
import { seedDemoRestaurant } from "../../demo/seedDemo.ts";
import { requireById } from "../http/errors.ts";
import { addQrOrder, addWaiterCall } from "../ordering/tableRequests.ts";
import { call, startTestServer } from "../testClient.ts";

const tableId = demoId("table", "4");

async function openRestaurant() {
  const server = await startTestServer();
  seedDemoRestaurant(server);
  const { organizationId } = DEMO;
  const token = server.issueSession({
    organizationId,
    deviceId: "caja",
    userId: DEMO_STAFF.manager.id,
  }).accessToken;
  const organization = server.organization(organizationId);
  // The routes filter by the device's branch. Without one, the first test would also list the
  // second branch's call.
  requireById(organization.devices, "caja", "").branchId = DEMO.branchId;
  const send = (method: string, path: string, body?: object) =>
    call(server, `${method} /v1/public-menu/${path}`, { token, body });
  return { organization, send };
}

it("lists a branch's own calls, keeps a claimed one open, and resolves it one way only", async () => {
  const { organization, send } = await openRestaurant();
  const { id } = addWaiterCall(organization, { tableId });
  // This call must stay out of the list below. toMatchObject compares array lengths, so an extra
  // entry would fail the test.
  addWaiterCall(organization, { tableId, branchId: DEMO.secondBranchId });

  await send("POST", `waiter-calls/${id}/claim`, {});
  expect((await send("GET", "waiter-calls")).body).toMatchObject({
    waiterCalls: [{ id, status: "open", tableNumber: "4", claimedByUserId: DEMO_STAFF.manager.id }],
  });
  const resolve = async (status: string) =>
    (await send("POST", `waiter-calls/${id}/resolve`, { status })).status;
  // The awaits run from left to right: the first settles the call, the second repeats the same
  // status and is accepted, the third asks for another and conflicts.
  expect([await resolve("acknowledged"), await resolve("acknowledged"), await resolve("cancelled")]).toEqual([
    200, 200, 409,
  ]);
});

it("gives a QR order the mode in force when it was placed", async () => {
  const { organization, send } = await openRestaurant();
  const wish = { tableId, lines: [{ menuItemId: demoId("item", "Refresco"), quantity: 2 }] };
  addQrOrder(organization, wish);
  await send("PATCH", "settings", { qrOrderMode: "auto_append" });
  addQrOrder(organization, wish);

  // The first order keeps its mode although the setting changed before this read. Its two drinks
  // at 3500 each make 7000.
  expect((await send("GET", "orders")).body).toMatchObject({
    orders: [{ acceptanceMode: "manual_acceptance", subtotal: 7000 }, { acceptanceMode: "auto_append" }],
  });
});
