/*
 * Runs guest orders, placed online or by QR code at a table, through import, acceptance, rejection
 * and status messages, and checks the rows on the devices and the status on the server.
 * `openRestaurant` gives a test its own demo server and one paired device; the test places an
 * order on the server, acts on it and often calls `settle` to bring a second device up to date.
 * The placed order objects are the server's live records, so their `status` shows what the server
 * has heard, while a `structuredClone` of one stands for the older list that a device still holds.
 * Faults have to be set on the server before the call that they are meant to hit.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { placeDemoOnlineOrder } from "#dev/demo/onlineOrdering.ts";
import { addQrOrder } from "#dev/server/ordering/tableRequests.ts";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { pairDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { expectNoChange, expectRefusal, rowsOf, tableStatus } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { loadProductProfile } from "#src/catalog/data/productProfiles.ts";
import { nowIso } from "#src/lib/dates.ts";
import { loadKdsTickets } from "#src/orders/data/kitchen/kdsQueries.ts";
import { sendOrderToKitchen } from "#src/orders/data/kitchen/sendToKitchen.ts";
import { addMenuItemToOrder } from "#src/orders/data/lines/addMenuItem.ts";
import { loadOpenDeliveryOrderSummaries } from "#src/orders/data/lists/openOrderLists.ts";
import { updateOrderLineQuantity } from "#src/orders/data/orderEdits.ts";
import { loadOpenBillsOfTable } from "#src/orders/data/orderRows.ts";
import { updateById } from "#src/store/database/sql.ts";
import { clearCurrentBackendSession } from "#src/store/session/backendSession.ts";
import {
  acceptCustomerOrder,
  loadCustomerOrders,
  rejectCustomerOrder,
} from "../../api/customerOrdersClient.ts";
import { loadPendingQrOrders, resolveQrOrder } from "../../api/qrOrdersClient.ts";
import type { PublicCustomerOrder } from "../../rules/publicOrders.ts";
import type { QrOrder } from "../../rules/tableRequests.ts";
import { acceptOnlineOrder, rejectOnlineOrder } from "../../screens/onlineOrders/decideOnlineOrder.ts";
import { tellMissedSteps } from "./missedSteps.ts";
import { importPublicCustomerOrderIntoLocalOrder } from "./publicOrderImport.ts";
import {
  acceptQrOrder,
  acceptQrOrderIfPending,
  acceptQrOrderIntoLocalOrder,
  processQrOrdersForMode,
  rejectQrOrder,
} from "./qrOrderAutoAccept.ts";

/**
 * The quantities 2, 1 and 3 differ, so an expected row that names just its quantity still tells
 * which dish it is.
 */
const TACOS = { menuItemId: demoId("item", "Tacos al pastor"), quantity: 2 };
const SODA = { menuItemId: demoId("item", "Refresco"), quantity: 1 };
const HORCHATA = { menuItemId: demoId("item", "Agua de horchata"), quantity: 3 };
const GRINGA = demoId("item", "Gringa");
const TABLE = demoId("table", "4");
const INACTIVE_PRODUCT = "El producto no existe o esta inactivo.";
const ALREADY_IMPORTED = "Este pedido ya está en una cuenta. Presiona Aceptar para confirmarlo.";
const openedByUserId = DEMO_STAFF.cashier.id;

/**
 * A new server and till for the caller, so rows, faults and statuses do not leak from one test
 * into the next.
 */
async function openRestaurant() {
  const server = await startDemoServer();
  const till = await pairDevice(server, "device_caja");
  const { db } = till;
  return {
    server,
    till,
    db,
    // Works on the device's database with the order object as handed over. Tests that need the
    // server to count the order as accepted call `acceptCustomerOrder` as well.
    importOrder: (order: PublicCustomerOrder) =>
      importPublicCustomerOrderIntoLocalOrder({ db, order, openedByUserId }),
    // `fields` comes last in the spread, so it overrides the defaults. The result is the server's
    // own record: a later resolve changes its `status`, and a test that needs the old one must
    // clone it first.
    orderAtTable: (fields: Partial<Parameters<typeof addQrOrder>[1]> = {}) =>
      server.edit(DEMO.organizationId, (organization) =>
        addQrOrder(organization, {
          tableId: TABLE,
          lines: [TACOS, SODA],
          acceptanceMode: "auto_append",
          ...fields,
        }),
      ),
    // The mode belongs to the pass and the `acceptanceMode` to each order: even in an
    // "auto_append" pass, an order marked "manual_acceptance" is left for the staff.
    processQrOrders: (orders: QrOrder[], acceptOrder?: typeof acceptQrOrderIfPending) =>
      processQrOrdersForMode({ db, mode: "auto_append", orders, openedByUserId, acceptOrder }),
  };
}

describe("an online order", () => {
  it("for pickup becomes one unsent takeout order, at the local prices", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const order = placeDemoOnlineOrder(server, {
      customerName: " Sofía   Luna ",
      lines: [TACOS, SODA, TACOS],
    });
    // The price changes after the order was placed, so the expected subtotal can come only from
    // the price on the device at import: 4 × 9000 for the tacos plus 3500 for the soda is 39500.
    await updateById(db, "menu_items", TACOS.menuItemId, { price: 9000 });

    const { orderId } = await expectAllOrNothing(db, () => importOrder(order));
    expect(await rowsOf(db, "orders")).toMatchObject([
      {
        id: orderId,
        service_type: "takeout",
        status: "open",
        note: `Pedido publico: ${order.id} · Sofía Luna`,
        customer_id: null,
        opened_by_user_id: openedByUserId,
        subtotal: 39500,
      },
    ]);
    // Three requested lines become two rows, because the two equal lines of tacos merge into one
    // of 2 + 2 = 4. "draft" means that the kitchen has not been sent them.
    expect(await rowsOf(db, "order_lines")).toMatchObject([
      { quantity: 4, status: "draft" },
      { quantity: 1 },
    ]);
  });

  it("for delivery becomes a customer and a delivery whose fee is only a note", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const details = {
      deliveryAddress: "Mesones 21",
      deliveryNeighborhood: "Centro",
      deliveryReference: "Portón",
      customerNote: "Sin cebolla",
    };
    const order = placeDemoOnlineOrder(server, details);

    // The order's total stays at 17000, without the fee of 30.00, which appears just as text in
    // the delivery's notes. Code that adds up totals must not expect to find it there.
    expect(await expectAllOrNothing(db, () => importOrder(order))).toMatchObject({ serviceType: "delivery" });
    const customer = (await rowsOf(db, "customers")).at(-1);
    expect(customer).toMatchObject({
      name: "Sofía Luna",
      address: "Mesones 21, Centro",
      notes: "Pedido publico - Sin cebolla",
    });
    expect(await rowsOf(db, "orders")).toMatchObject([{ customer_id: customer?.id, total: 17000 }]);
    // A delivery carries its marker in the notes of `order_delivery_details`, in the midst of
    // other text, and not in the order's own note. That is why `findMarkedOrder` searches both
    // tables.
    expect(await rowsOf(db, "order_delivery_details")).toMatchObject([
      { notes: `Referencia: Portón - Pedido publico: ${order.id} - Sin cebolla - Cuota de entrega: $30.00` },
    ]);
    // The list shown to staff leaves the marker out of the notes but keeps the parts around it.
    expect(await loadOpenDeliveryOrderSummaries(db, DEMO.branchId)).toMatchObject([
      { address: "Mesones 21, Centro", notes: "Referencia: Portón - Sin cebolla - Cuota de entrega: $30.00" },
    ]);
  });

  it("that cannot be imported says why and leaves nothing behind", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const order = placeDemoOnlineOrder(server, { deliveryAddress: "Mesones 21", lines: [TACOS, SODA] });
    await updateById(db, "menu_items", SODA.menuItemId, { active: false });
    // Each flaw is laid over an otherwise good order. The soda is already inactive in these cases
    // too, so they also fix the order of the checks: a missing name or address is reported before
    // an unsold product. The empty flaw comes last and fails on the soda alone. A neighborhood
    // without an address still counts as a delivery and is refused for lack of the address.
    const refusals: Record<string, Partial<PublicCustomerOrder>> = {
      "El pedido publico ya fue resuelto.": { status: "accepted" },
      "El pedido publico no tiene productos.": { lines: [] },
      "El pedido publico no pertenece a este restaurante.": { organizationId: "org_other" },
      "La sucursal del pedido publico no esta disponible en este dispositivo.": {
        branchId: DEMO.secondBranchId,
      },
      "Captura el nombre del cliente.": { customerName: " " },
      "Captura la dirección de entrega.": { deliveryAddress: null, deliveryNeighborhood: "Centro" },
      [INACTIVE_PRODUCT]: {},
    };
    for (const [message, flaw] of Object.entries(refusals)) {
      await expectRefusal(db, () => importOrder({ ...order, ...flaw }), message);
    }
  });

  // Null makes a pickup and an address a delivery. Both are tried because their markers are stored
  // in different tables.
  it.each([null, "Mesones 21"])(
    "to %s is imported once, and rejected on no device, when the server misses the accept",
    async (deliveryAddress) => {
      const { server, till, db } = await openRestaurant();
      const other = await pairDevice(server, "device_cocina");
      installTestPage(db);
      const order = placeDemoOnlineOrder(server, { deliveryAddress });
      // Frozen while the order still waits, as a device holds it between two loads. `order` itself
      // goes on changing with the server.
      const asListed = structuredClone(order);
      server.faults.fail(`POST /v1/public-ordering/orders/${order.id}/accept`, {
        message: "Sin servicio.",
        times: 1,
      });

      // The bill is taken in before the server is told, so this failure leaves an order on the
      // device that the server still lists as waiting. Rejecting it now would tell the guest no
      // while the dishes are here, hence the refusal that follows.
      await expect(acceptOnlineOrder(asListed)).rejects.toThrow("Sin servicio.");
      await expectRefusal(db, () => rejectOnlineOrder(order.id), ALREADY_IMPORTED);
      await settle(till, other);
      // `acceptOnlineOrder` and `rejectOnlineOrder` take no database; the installed page decides
      // which device they act on. From here it is the second device, which knows the order just
      // through `settle`.
      installTestPage(other.db);
      await expectRefusal(other.db, () => rejectOnlineOrder(order.id), ALREADY_IMPORTED);
      // The repeat finds the bill that came from the other device, adds no row and merely gets the
      // acceptance through to the server.
      const imported = await expectNoChange(other.db, () => acceptOnlineOrder(asListed));
      expect(order.status).toBe("accepted");
      expect(await rowsOf(db, "orders")).toMatchObject([
        { id: imported.orderId, service_type: imported.serviceType },
      ]);
      expect(await loadOpenDeliveryOrderSummaries(other.db, DEMO.branchId)).toMatchObject(
        deliveryAddress ? [{ publicOrderId: order.id }] : [],
      );
    },
  );

  // Both devices import before either has heard of the other, so the copies can become one only if
  // they agree on the ids of the order and its lines. The two sodas merge into a quantity of 2,
  // and the horchata that the till added alone must survive the merge.
  it.each([null, "Mesones 21"])("to %s that two devices accept at once is one order", async (address) => {
    const { server, till, importOrder } = await openRestaurant();
    const other = await pairDevice(server, "device_cocina");
    const order = placeDemoOnlineOrder(server, { deliveryAddress: address, lines: [SODA, TACOS, SODA] });
    const { orderId } = await importOrder(order);
    await importPublicCustomerOrderIntoLocalOrder({ db: other.db, order, openedByUserId });
    await addMenuItemToOrder(till.db, { ...HORCHATA, orderId });
    await settle(till, other);
    for (const { db } of [till, other]) {
      expect(await rowsOf(db, "orders")).toMatchObject([{ id: orderId, status: "open" }]);
      expect(await rowsOf(db, "order_lines")).toMatchObject([
        { quantity: 2 },
        { quantity: 2 },
        { quantity: 3 },
      ]);
    }
  });

  it("is not imported from a list that the server has left behind, or cannot confirm", async () => {
    const { server, db } = await openRestaurant();
    installTestPage(db);
    // The clone still says that the order waits, although it has been answered. The refusal
    // therefore has to come from asking the server again, for accepting and for rejecting alike.
    for (const answerElsewhere of [acceptCustomerOrder, rejectCustomerOrder]) {
      const asListed = structuredClone(placeDemoOnlineOrder(server, { deliveryAddress: "Mesones 21" }));
      await answerElsewhere(asListed.id);
      await expectRefusal(db, () => acceptOnlineOrder(asListed), "El pedido publico ya fue resuelto.");
      await expectRefusal(db, () => rejectOnlineOrder(asListed.id), "El pedido publico ya fue resuelto.");
    }

    const order = placeDemoOnlineOrder(server);
    // When the current list cannot be loaded, nothing may be imported on the strength of the old
    // one. The same goes for a missing session, which is checked before any bill is made.
    server.faults.fail("GET /v1/public-ordering/orders", { message: "Sin servicio.", times: 1 });
    await expectRefusal(db, () => acceptOnlineOrder(order), "Sin servicio.");
    clearCurrentBackendSession();
    await expectRefusal(db, () => acceptOnlineOrder(order), "No hay una sesión activa.");
  });

  it("is not taken for one whose id starts alike, nor for its own cancelled import", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const order = placeDemoOnlineOrder(server);
    // "po_12" goes in first because the range that `findMarkedOrder` searches for "po_1" includes
    // it, and only the exact comparison of the parsed id sets it aside. Cancelling the import of
    // "po_1" then lets it be imported anew, which gives three orders: "po_12", the cancelled
    // "po_1" and the new one.
    await importOrder({ ...order, id: "po_12" });
    const first = await importOrder({ ...order, id: "po_1" });
    await updateById(db, "orders", first.orderId, { status: "cancelled" });
    await importOrder({ ...order, id: "po_1" });
    expect(await rowsOf(db, "orders")).toHaveLength(3);
  });

  it("tells its customer what became of it elsewhere, even after a message was lost", async () => {
    const { server, db, importOrder } = await openRestaurant();
    // Each case holds the status that the customer should be told, the columns written to the
    // local order, extra fields of the online order and the status of its lines, "served" unless
    // given. The same "ready_for_payment" is told as "ready" for a pickup, as "delivered" for a
    // delivery, and not at all while a line is still "sent".
    const cases = [
      ["ready", { status: "ready_for_payment" }],
      // A part of it was paid while it is cooked.
      ["accepted", { status: "ready_for_payment" }, {}, "sent"],
      ["delivered", { status: "ready_for_payment" }, { deliveryAddress: "Mesones 21" }],
      ["completed", { status: "paid" }],
      ["cancelled", { status: "cancelled", closed_at: "2026-01-01T00:00:00.000Z" }],
      // Its next product may be on the way.
      ["accepted", { status: "cancelled", closed_at: nowIso() }],
      ["accepted", { status: "sent" }],
    ] as const;
    const orders: PublicCustomerOrder[] = [];
    for (const [, columns, fields, lineStatus = "served"] of cases) {
      const order = placeDemoOnlineOrder(server, fields);
      const { orderId } = await importOrder(order);
      await acceptCustomerOrder(order.id);
      await updateById(db, "orders", orderId, columns);
      await db.runAsync("UPDATE order_lines SET status = ? WHERE order_id = ?", [lineStatus, orderId]);
      orders.push(order);
    }
    // Never imported here, so no pass may say anything about it.
    const waiting = placeDemoOnlineOrder(server);

    // One message is lost. The first order therefore stays "accepted" after the first pass while
    // the later ones are still told, and the second pass makes up for it because the freshly
    // loaded list shows the step as missing.
    server.faults.drop(/\/status$/);
    await tellMissedSteps(db, await loadCustomerOrders());
    expect(orders.map(({ status }) => status)).toEqual(["accepted", ...cases.slice(1).map(([told]) => told)]);
    await tellMissedSteps(db, await loadCustomerOrders());
    expect(orders.map(({ status }) => status)).toEqual(cases.map(([told]) => told));
    expect(waiting.status).toBe("pending_confirmation");
  });

  it("is told of no step again that the server has refused", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const order = placeDemoOnlineOrder(server);
    const { orderId } = await importOrder(order);
    await acceptCustomerOrder(order.id);
    await updateById(db, "orders", orderId, { status: "paid" });
    // The fault answers just once, so a second attempt would get through and change the status.
    // That it stays "accepted" after two polls shows that the refused step was not sent again,
    // unlike a message that was lost on the way.
    server.faults.fail(/\/status$/, { status: 409, message: "No se puede.", times: 1 });
    for (let poll = 0; poll < 2; poll++) await tellMissedSteps(db, await loadCustomerOrders());
    expect(order.status).toBe("accepted");
  });
});

describe("a QR order", () => {
  it("opens a free table's bill, all or nothing, and the next one joins it", async () => {
    const { db, orderAtTable } = await openRestaurant();
    const accept = (order: QrOrder) => acceptQrOrderIntoLocalOrder({ db, order, openedByUserId });
    const first = orderAtTable();

    const { orderId } = await expectAllOrNothing(db, () => accept(first));
    // The second order returns the same bill. Its tacos get a row of their own, since their note
    // sets them apart from the plain tacos, and the note is stored without its outer spaces.
    expect(await accept(orderAtTable({ lines: [{ ...TACOS, notes: " sin piña " }] }))).toEqual({ orderId });
    expect(await tableStatus(db, TABLE)).toBe("occupied");
    expect(await rowsOf(db, "order_lines")).toMatchObject([
      { quantity: 2 },
      { quantity: 1 },
      { notes: "sin piña" },
    ]);

    const noTable = "La mesa del pedido QR no esta disponible en este dispositivo.";
    // A new id is needed because the device already has the first order on a bill. With it, each
    // refusal below comes from the flaw that is laid over the copy.
    const next = { ...first, id: "qr_next" };
    await expectRefusal(db, () => accept({ ...next, status: "accepted" }), "El pedido QR ya fue resuelto.");
    await expectRefusal(db, () => accept({ ...next, lines: [] }), "El pedido QR no tiene productos.");
    await expectRefusal(db, () => accept({ ...next, branchId: DEMO.secondBranchId }), noTable);
    await updateById(db, "dining_tables", TABLE, { status: "disabled" });
    await expectRefusal(db, () => accept(next), noTable);
  });

  it("is added once when the resolve fails, and when two loads overlap", async () => {
    const { server, db, orderAtTable, processQrOrders } = await openRestaurant();
    const order = orderAtTable();
    const listed = await loadPendingQrOrders();
    server.faults.fail(`POST /v1/public-menu/orders/${order.id}/resolve`, {
      message: "Sin servicio.",
      times: 1,
    });

    // Both passes get the same list. The first adds the dishes but its resolve fails, so it keeps
    // the order in view and reports the error; the second finds the dishes on the bill and only
    // has to tell the server. Two lines instead of four show that nothing was added twice.
    expect(await Promise.all([processQrOrders(listed), processQrOrders(listed)])).toMatchObject([
      { visibleOrders: listed, failedOrderIds: [order.id], errorMessage: "Sin servicio." },
      { visibleOrders: [], acceptedOrderIds: [order.id], errorMessage: null },
    ]);
    expect(await rowsOf(db, "order_lines")).toMatchObject([{ quantity: 2 }, { quantity: 1 }]);
    expect(await loadPendingQrOrders()).toEqual([]);
  });

  it.each(["accepted", "rejected"] as const)("that was %s elsewhere is not added", async (status) => {
    const { db, orderAtTable, processQrOrders } = await openRestaurant();
    // Cloned before the resolve, so the device's copy still reads as pending and only a question
    // to the server can reveal the answer.
    const order = structuredClone(orderAtTable());
    await resolveQrOrder(order.id, status);

    const accept = () => acceptQrOrderIfPending({ db, order, openedByUserId });
    await expectRefusal(db, accept, "El pedido QR ya fue resuelto.");
    // An order that was answered elsewhere drops out of view without counting as accepted or as an
    // error, so staff get no message about it.
    const pass = await expectNoChange(db, () => processQrOrders([order], acceptQrOrderIfPending));
    expect(pass).toMatchObject({ visibleOrders: [], acceptedOrderIds: [], errorMessage: null });
    // Without a caller's own check, the pass goes by the list that it is given.
    await processQrOrders([order]);
    expect(await rowsOf(db, "order_lines")).toHaveLength(2);
  });

  // The list names the devices that know of the open bill before the order comes in. In the last
  // case the second device takes the table for free and makes a bill of its own, which must become
  // the till's bill after `settle`.
  it.each([
    ["free", []],
    ["occupied", ["till", "other"]],
    ["occupied, as only one of them knows,", ["till"]],
  ])("for a table that is %s ends once on one bill when two devices take it in", async (_, informed) => {
    const { server, till, db, orderAtTable } = await openRestaurant();
    const other = await pairDevice(server, "device_cocina");
    if (informed.length > 0) await addMenuItemToOrder(db, { ...HORCHATA, tableId: TABLE });
    if (informed.includes("other")) await settle(till, other);

    const order = orderAtTable({ lines: [SODA, SODA, TACOS] });
    const { orderId } = await acceptQrOrderIntoLocalOrder({ db, order, openedByUserId });
    await acceptQrOrderIntoLocalOrder({ db: other.db, order, openedByUserId });
    // The expected three rows are soda, tacos and horchata. In the occupied cases this horchata
    // joins the line that was there before, and on the free table it is a new one.
    await addMenuItemToOrder(db, { ...HORCHATA, tableId: TABLE });
    await settle(till, other);
    for (const { db } of [till, other]) {
      expect(await rowsOf(db, "order_lines")).toHaveLength(3);
      expect(await loadOpenBillsOfTable(db, TABLE)).toMatchObject([{ orderId }]);
    }
  });

  it("is found on its bill when the reply to its acceptance was lost, and it is accepted again", async () => {
    const { server, db, orderAtTable } = await openRestaurant();
    installTestPage(db);
    const atTable = orderAtTable({ acceptanceMode: "manual_acceptance" });
    const online = placeDemoOnlineOrder(server);
    // These functions read `asListed`, which is declared below them. That works because they are
    // first called in the loop, after it has its value.
    const answers = [
      () => acceptQrOrder({ db, order: asListed[0], openedByUserId, onImported: () => {} }),
      () => acceptOnlineOrder(asListed[1]),
    ];
    const asListed = structuredClone([atTable, online] as const);
    for (const accept of answers) {
      // Here the server has processed the request and just its answer is missing, so the order is
      // no longer waiting there. The repeat must look up the bill instead of taking the order in
      // again or reporting it as already answered.
      server.faults.loseReply(/^POST .*\/(accept|resolve)$/);
      await expect(accept()).rejects.toThrow("Revisa la conexión a internet.");
      const [bill] = (await rowsOf(db, "orders")).slice(-1);
      expect(await expectNoChange(db, accept)).toMatchObject({ orderId: bill?.id });
    }
    expect([atTable.status, online.status]).toEqual(["accepted", "accepted"]);
  });

  it.each(["while it is accepted here", "before it is accepted here again"])(
    "leaves nothing to cook when a colleague rejects it %s",
    async (moment) => {
      const { server, db, orderAtTable } = await openRestaurant();
      installTestPage(db);
      // Puts another dish on the table's bill before the QR order joins it, so that removing the
      // guest's lines can be told apart from cancelling the whole bill.
      await addMenuItemToOrder(db, { ...HORCHATA, tableId: TABLE });
      const order = structuredClone(orderAtTable({ acceptanceMode: "manual_acceptance" }));
      const online = structuredClone(placeDemoOnlineOrder(server));
      const answers = [
        [() => acceptQrOrder({ db, order, openedByUserId, onImported: () => {} }), resolveQrOrder, order],
        [() => acceptOnlineOrder(online), rejectCustomerOrder, online],
      ] as const;
      for (const [accept, reject, { id }] of answers) {
        if (moment.startsWith("before")) {
          // The request does not reach the server, so the dishes stay here while the order still
          // waits there. The colleague's rejection then wins, and the next attempt takes the
          // dishes away again.
          server.faults.drop(/^POST .*\/(accept|resolve)$/, { times: 1 });
          await expect(accept()).rejects.toThrow("Revisa la conexión a internet.");
          await reject(id, "rejected");
          await expect(accept()).rejects.toThrow("ya fue resuelto.");
          continue;
        }
        // Holds back a list in which the order still waits until the colleague has rejected it.
        // Awaiting `reached` before the rejection is what makes the list outdated: the device goes
        // on to take the order in, and learns of the rejection only when it tells the server.
        const list = server.faults.holdReply(/^GET .*\/orders$/);
        // The expectation is attached before the wait, so the failure has a handler whenever it
        // comes.
        const answer = expect(accept()).rejects.toThrow("ya fue resuelto.");
        await list.reached;
        await reject(id, "rejected");
        list.release();
        await answer;
      }
      expect(await rowsOf(db, "order_lines")).toMatchObject([{ menu_item_id: HORCHATA.menuItemId }]);
      // The table's bill stays open for its horchata, whereas the online order, left without a
      // dish, is cancelled.
      expect(await rowsOf(db, "orders")).toMatchObject([{ status: "open" }, { status: "cancelled" }]);
    },
  );

  it.each(["open", "paid"])(
    "on a bill that is %s is rejected or added again on no device",
    async (status) => {
      const { server, till, db, orderAtTable } = await openRestaurant();
      const other = await pairDevice(server, "device_cocina");
      // "qr_1" is the beginning of "qr_12". The marker is compared together with the line break
      // after it, so a bill that notes "qr_12" is not mistaken for one that has "qr_1".
      const [first, second] = [orderAtTable({ id: "qr_12" }), orderAtTable()];
      const unwanted = orderAtTable({ id: "qr_1" });
      const bill = await acceptQrOrderIfPending({ db, order: first, openedByUserId });
      await acceptQrOrderIfPending({ db, order: second, openedByUserId });
      if (status === "paid") await updateById(db, "orders", bill.orderId, { status, closed_at: nowIso() });
      await settle(till, other);
      // As an edit made on an older copy of the bill leaves it.
      await updateById(db, "orders", bill.orderId, { note: null });

      // With its note gone, the till has to rely on the receipts that `rememberQrOrder` stored
      // there. The other device has no receipts and still finds the orders through the bill that
      // it was sent.
      for (const { db } of [till, other]) {
        for (const order of [first, second]) {
          await expectRefusal(db, () => rejectQrOrder(db, order), ALREADY_IMPORTED);
          const accept = () => acceptQrOrderIfPending({ db, order, openedByUserId });
          expect(await expectNoChange(db, accept)).toEqual(bill);
        }
      }
      await rejectQrOrder(other.db, unwanted);
      // The first order is on a bill and yet pending, because `acceptQrOrderIfPending` leaves it
      // to its caller to tell the server.
      expect([first.status, unwanted.status]).toEqual(["pending", "rejected"]);
    },
  );

  it.each([
    ["alone on its bill", []],
    ["beside others", [HORCHATA]],
  ])("%s, deleted before the server hears of it, is rejected or added again", async (_, others) => {
    const { server, till, db, orderAtTable, processQrOrders } = await openRestaurant();
    const other = await pairDevice(server, "device_cocina");
    installTestPage(db);
    for (const dish of others) await addMenuItemToOrder(db, { ...dish, tableId: TABLE });
    const [wanted, unwanted] = [orderAtTable(), orderAtTable({ lines: [TACOS] })];
    const accept = (order: QrOrder) => acceptQrOrder({ db, order, openedByUserId, onImported: () => {} });
    // These losses must be used up before the final rejection and acceptance, since both of those
    // have to reach the server.
    server.faults.drop(/\/resolve$/, { times: 3 });
    for (const order of [wanted, unwanted]) {
      await expect(accept(order)).rejects.toThrow("Revisa la conexión a internet.");
    }
    await settle(till, other);
    // Moves the clock on, so that the deletions are dated after the acceptances. Just `Date` is
    // replaced, which lets real timers go on running, and the clock is put back even if the test
    // fails.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 15_000 });
    onTestFinished(() => void vi.useRealTimers());
    // A quantity of 0 removes the line. The horchata is spared, so in the second case the bill
    // lives on without the guest's dishes.
    for (const { id, menu_item_id } of await rowsOf(other.db, "order_lines")) {
      if (menu_item_id !== HORCHATA.menuItemId) await updateOrderLineQuantity(other.db, String(id), 0);
    }
    await settle(till, other);

    // Nobody has asked for them anew.
    await expectNoChange(db, () => processQrOrders([wanted]));
    await rejectQrOrder(other.db, unwanted);
    // An automatic pass does not bring deleted dishes back, but a person who accepts the order
    // again does: its tacos and soda return as two lines beside the others, and both devices agree
    // on the bill.
    const { orderId } = await accept(wanted);
    await settle(till, other);
    expect([wanted.status, unwanted.status]).toEqual(["accepted", "rejected"]);
    for (const device of [till, other]) {
      expect(await rowsOf(device.db, "order_lines")).toHaveLength(others.length + 2);
      expect(await loadOpenBillsOfTable(device.db, TABLE)).toMatchObject([{ orderId }]);
    }
  });

  it("stays in view when it is manual or fails, and never holds up the others", async () => {
    const { db, orderAtTable, processQrOrders } = await openRestaurant();
    await updateById(db, "menu_items", SODA.menuItemId, { active: false });
    const [unsold, manual, empty, fine, cancelled] = [
      orderAtTable(),
      orderAtTable({ acceptanceMode: "manual_acceptance" }),
      orderAtTable({ lines: [] }),
      orderAtTable({ lines: [TACOS] }),
      orderAtTable({ status: "cancelled" }),
    ];

    // The cancelled order leaves the view without being a failure. Two orders fail, yet the
    // message is that of the first, the unsold soda. The good order after them is still accepted.
    expect(await processQrOrders([unsold, manual, empty, fine, cancelled])).toEqual({
      visibleOrders: [unsold, manual, empty],
      acceptedOrderIds: [fine.id],
      failedOrderIds: [unsold.id, empty.id],
      errorMessage: INACTIVE_PRODUCT,
    });
    // The only line is from the good order. The tacos of the unsold one were not kept, although
    // just its soda was refused.
    expect(await rowsOf(db, "order_lines")).toMatchObject([{ quantity: 2 }]);
  });
});

it.each(["pickup", "delivery", "table"])(
  "the note and choices of a %s order reach the kitchen, on another device too",
  async (kind) => {
    const { server, till, db, importOrder, orderAtTable } = await openRestaurant();
    const kitchen = await pairDevice(server, "device_cocina");
    const choice = (await loadProductProfile(db, GRINGA))?.modifierGroups[0]?.options[0];
    const gringa = { menuItemId: GRINGA, quantity: 2, notes: "sin piña", modifierIds: [choice?.id ?? ""] };
    // The outer spaces are cut off later, while the line break inside has to reach the kitchen as
    // written.
    const wishes = { lines: [gringa], customerNote: " ALERGIA a nuez\nGRAVE " };
    const online = placeDemoOnlineOrder(server, {
      ...wishes,
      deliveryAddress: kind === "delivery" ? "Mesones 21" : null,
    });
    // The demo's ordering page offers no choices.
    Object.assign(online.lines[0] ?? {}, gringa);

    const { orderId } = await (kind === "table"
      ? acceptQrOrderIntoLocalOrder({ db, order: orderAtTable(wishes), openedByUserId })
      : importOrder(online));
    // Gives the bar a ticket of its own, on a dish without notes, to show how far the customer's
    // note spreads.
    await addMenuItemToOrder(db, { ...HORCHATA, orderId });
    await sendOrderToKitchen(db, orderId);
    await settle(till, kitchen);

    const tickets = await loadKdsTickets(kitchen.db);
    const read = Object.fromEntries(
      tickets.map(({ station, customerNote, lines }) => [station, [customerNote, lines[0]?.notes]]),
    );
    expect(tickets[0]?.lines).toMatchObject([{ modifiers: [{ name: choice?.name }] }]);
    // A table's bill can hold dishes from several orders, so the customer's note is attached to
    // the lines of its own order and the bar's ticket stays without it. An online order has its
    // bill to itself, so there the note heads the tickets of both stations.
    expect(read).toEqual(
      kind === "table"
        ? { kitchen: ["", "sin piña - Cliente: ALERGIA a nuez\nGRAVE"], bar: ["", ""] }
        : { kitchen: ["ALERGIA a nuez\nGRAVE", "sin piña"], bar: ["ALERGIA a nuez\nGRAVE", ""] },
    );
  },
);
