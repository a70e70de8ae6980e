// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { createOrderingRestaurant, takeOrder } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { moveOrderToTable } from "../../data/tables/moveOrder.ts";
import { useOrderLoad } from "./useOrderLoad.ts";

test("a bill that a colleague has moved is shown at its new table", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  signInAs("server");
  const { orderId } = await takeOrder(db, { tableId: "table_1" }, "item_water");
  const load = await renderHook(() => useOrderLoad({ orderId, tableId: "table_1" }));
  const shownTable = async () => {
    await act(async () => {});
    return load.current().table?.id;
  };
  await expect.poll(shownTable).toBe("table_1");
  await moveOrderToTable(db, { orderId, targetTableId: "table_2", authorizedByUserId: "user_admin" });

  await act(() => load.current().reloadOrder());

  await expect.poll(shownTable).toBe("table_2");
});
