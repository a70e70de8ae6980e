import { describe, expect, it } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { placeDemoOnlineOrder } from "#dev/demo/onlineOrdering.ts";
import { addQrOrder } from "#dev/server/ordering/tableRequests.ts";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { pairDevice, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { expectNoChange, expectRefusal, rowsOf, tableStatus } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { updateById } from "#src/store/database/sql.ts";
import { loadPendingQrOrders } from "../../api/qrOrdersClient.ts";
import type { PublicCustomerOrder } from "../../rules/publicOrders.ts";
import type { QrOrder } from "../../rules/tableRequests.ts";
import { acceptOnlineOrder } from "../../screens/onlineOrders/decideOnlineOrder.ts";
import { importPublicCustomerOrderIntoLocalOrder } from "./publicOrderImport.ts";
import { acceptQrOrderIntoLocalOrder, processQrOrdersForMode } from "./qrOrderAutoAccept.ts";

const TACOS = { menuItemId: demoId("item", "Tacos al pastor"), quantity: 2 };
const SODA = { menuItemId: demoId("item", "Refresco"), quantity: 1 };
const TABLE = demoId("table", "4");
const INACTIVE_PRODUCT = "El producto no existe o esta inactivo.";
const openedByUserId = DEMO_STAFF.cashier.id;

async function openRestaurant() {
  const server = await startDemoServer();
  const { db } = await pairDevice(server, "device_caja");
  return {
    server,
    db,
    importOrder: (order: PublicCustomerOrder) =>
      importPublicCustomerOrderIntoLocalOrder({ db, order, openedByUserId }),
    orderAtTable: (fields: Partial<Parameters<typeof addQrOrder>[1]> = {}) =>
      server.edit(DEMO.organizationId, (organization) =>
        addQrOrder(organization, {
          tableId: TABLE,
          lines: [TACOS, SODA],
          acceptanceMode: "auto_append",
          ...fields,
        }),
      ),
    processQrOrders: (orders: QrOrder[]) =>
      processQrOrdersForMode({ db, mode: "auto_append", orders, openedByUserId }),
  };
}

describe("an online order", () => {
  it("for pickup becomes one unsent takeout order, at the local prices", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const order = placeDemoOnlineOrder(server, {
      customerName: " Sofía   Luna ",
      lines: [TACOS, SODA, TACOS],
    });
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
    expect(await rowsOf(db, "order_lines")).toMatchObject([
      { quantity: 4, status: "draft" },
      { quantity: 1 },
    ]);
  });

  it("for delivery becomes a customer and a delivery whose fee is only a note", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const details = {
      deliveryAddress: "Mesones 21",
      deliveryReference: "Portón",
      customerNote: "Sin cebolla",
    };
    const order = placeDemoOnlineOrder(server, details);

    expect(await expectAllOrNothing(db, () => importOrder(order))).toMatchObject({ serviceType: "delivery" });
    const customer = (await rowsOf(db, "customers")).at(-1);
    expect(customer).toMatchObject({
      name: "Sofía Luna",
      address: "Mesones 21",
      notes: "Pedido publico - Sin cebolla",
    });
    expect(await rowsOf(db, "orders")).toMatchObject([{ customer_id: customer?.id, total: 17000 }]);
    expect(await rowsOf(db, "order_delivery_details")).toMatchObject([
      { notes: `Referencia: Portón - Pedido publico: ${order.id} - Sin cebolla - Cuota de entrega: $30.00` },
    ]);
  });

  it("that cannot be imported says why and leaves nothing behind", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const order = placeDemoOnlineOrder(server, { deliveryAddress: "Mesones 21", lines: [TACOS, SODA] });
    await updateById(db, "menu_items", SODA.menuItemId, { active: false });
    const refusals: Record<string, Partial<PublicCustomerOrder>> = {
      "El pedido publico ya fue resuelto.": { status: "accepted" },
      "El pedido publico no tiene productos.": { lines: [] },
      "El pedido publico no pertenece a este restaurante.": { organizationId: "org_other" },
      "La sucursal del pedido publico no esta disponible en este dispositivo.": {
        branchId: DEMO.secondBranchId,
      },
      "Captura el nombre del cliente.": { customerName: " " },
      "Captura la dirección de entrega.": { deliveryAddress: null },
      [INACTIVE_PRODUCT]: {},
    };
    for (const [message, flaw] of Object.entries(refusals)) {
      await expectRefusal(db, () => importOrder({ ...order, ...flaw }), message);
    }
  });

  it.each([null, "Mesones 21"])(
    "to %s is imported once when the server misses the accept",
    async (deliveryAddress) => {
      const { server, db } = await openRestaurant();
      installTestPage(db);
      const order = placeDemoOnlineOrder(server, { deliveryAddress });
      const asListed = structuredClone(order);
      server.faults.fail(`POST /v1/public-ordering/orders/${order.id}/accept`, {
        message: "Sin servicio.",
        times: 1,
      });

      await expect(acceptOnlineOrder(asListed)).rejects.toThrow("Sin servicio.");
      const imported = await expectNoChange(db, () => acceptOnlineOrder(asListed));
      expect(order.status).toBe("accepted");
      expect(await rowsOf(db, "orders")).toMatchObject([
        { id: imported.orderId, service_type: imported.serviceType },
      ]);
    },
  );

  it("is not taken for one whose id starts alike, nor for its own cancelled import", async () => {
    const { server, db, importOrder } = await openRestaurant();
    const order = placeDemoOnlineOrder(server);
    await importOrder({ ...order, id: "po_12" });
    const first = await importOrder({ ...order, id: "po_1" });
    await updateById(db, "orders", first.orderId, { status: "cancelled" });
    await importOrder({ ...order, id: "po_1" });
    expect(await rowsOf(db, "orders")).toHaveLength(3);
  });
});

describe("a QR order", () => {
  it("opens a free table's bill, all or nothing, and the next one joins it", async () => {
    const { db, orderAtTable } = await openRestaurant();
    const accept = (order: QrOrder) => acceptQrOrderIntoLocalOrder({ db, order, openedByUserId });
    const first = orderAtTable();

    const { orderId } = await expectAllOrNothing(db, () => accept(first));
    expect(await accept(orderAtTable({ lines: [{ ...TACOS, notes: " sin piña " }] }))).toEqual({ orderId });
    expect(await tableStatus(db, TABLE)).toBe("occupied");
    expect(await rowsOf(db, "order_lines")).toMatchObject([
      { quantity: 2 },
      { quantity: 1 },
      { notes: "sin piña" },
    ]);

    const noTable = "La mesa del pedido QR no esta disponible en este dispositivo.";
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

    expect(await Promise.all([processQrOrders(listed), processQrOrders(listed)])).toMatchObject([
      { visibleOrders: listed, failedOrderIds: [order.id], errorMessage: "Sin servicio." },
      { visibleOrders: [], acceptedOrderIds: [order.id], errorMessage: null },
    ]);
    expect(await rowsOf(db, "order_lines")).toMatchObject([{ quantity: 2 }, { quantity: 1 }]);
    expect(await loadPendingQrOrders()).toEqual([]);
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

    expect(await processQrOrders([unsold, manual, empty, fine, cancelled])).toEqual({
      visibleOrders: [unsold, manual, empty],
      acceptedOrderIds: [fine.id],
      failedOrderIds: [unsold.id, empty.id],
      errorMessage: INACTIVE_PRODUCT,
    });
    expect(await rowsOf(db, "order_lines")).toMatchObject([{ quantity: 2 }]);
  });
});
