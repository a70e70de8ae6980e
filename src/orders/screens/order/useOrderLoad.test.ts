// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { createOrderingRestaurant, takeOrder } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { updateById } from "#src/store/database/sql.ts";
import { moveOrderToTable } from "../../data/tables/moveOrder.ts";
import { useOrderLoad } from "./useOrderLoad.ts";

// The screen is opened with the old table's id, so it has to follow the order's stored table and
// not its own address.
test("a bill that a colleague has moved is shown at its new table", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  signInAs("server");
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_water");
  const load = await renderHook(() => useOrderLoad({ orderId, tableId: "table_1" }));
  // The empty `act` lets finished loads reach the rendered state before it is read.
  const shownTable = async () => {
    await act(async () => {});
    return load.current().table?.id;
  };
  await expect.poll(shownTable).toBe("table_1");
  await moveOrderToTable(db, { orderId, targetTableId: "table_2", authorizedByUserId: "user_admin" });

  // This light reload notices that the order's table differs from the one shown, and falls back to
  // a full load.
  await act(() => load.current().reloadOrder());

  await expect.poll(shownTable).toBe("table_2");
});

// The hook gets no order id, as on a new takeout, so only what it remembers itself can keep the
// paid order on the screen.
test("a takeout that a colleague has charged stays on its screen, and takes in no other customer's dishes", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  signInAs("server");
  const load = await renderHook(() => useOrderLoad({}));
  await load.current().current.add(db, { menuItemId: "item_water", serviceType: "takeout" });
  const orderId = load.current().current.id() ?? "";
  // Adding a dish doesn't change the screen's state, so a load has to bring the order in first.
  await act(() => load.current().loadAll());
  await updateById(db, "orders", orderId, { status: "paid" });

  // Repeated because an order could survive one refresh and be lost in the next.
  for (let refresh = 1; refresh <= 3; refresh += 1) {
    await act(() => load.current().reloadOrder());
    expect(load.current().order?.order).toMatchObject({ id: orderId, status: "paid" });
  }
});
