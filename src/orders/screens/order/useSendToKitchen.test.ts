// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { createOrderingRestaurant, takeOrder } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { dialogQueue } from "#src/ui/overlays/dialogs.ts";
import { updateOrderLineQuantity } from "../../data/orderEdits.ts";
import { useBusyKeys } from "./useBusyKeys.ts";
import { useOrderLoad } from "./useOrderLoad.ts";
import { useSendToKitchen } from "./useSendToKitchen.ts";

test("a dish that the waiter has just taken off is not missing from what he sends", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  signInAs("server");
  const { orderId, lineId } = await takeOrder(db, { tableId: "table_1" }, "item_tacos", "item_beer");
  const screen = await renderHook(() => {
    const load = useOrderLoad({ orderId });
    const busy = useBusyKeys();
    return { order: load.order, busy, ...useSendToKitchen(load, busy) };
  });
  // Lets the work started by the first render settle inside `act` before the polling begins.
  await act(async () => {});
  await expect.poll(() => screen.current().order).not.toBeNull();

  // Keeps the `line` key busy until the test resolves it. The quantity is already 0 in the
  // database by then, so the removal is stored while the work under that key is still open.
  const drawn = Promise.withResolvers<void>();
  await act(async () => {
    void screen.current().busy.during("line", () => drawn.promise);
    await updateOrderLineQuantity(db, lineId, 0);
  });
  // Runs while `line` is still busy, because `drawn` is resolved only in the step after it.
  await act(() => screen.current().send());
  await act(async () => drawn.resolve());

  // `toMatchObject` compares the length of arrays too, so a second dialog in the queue, such as a
  // warning, would fail the test.
  await expect.poll(() => dialogQueue.get()).toMatchObject([{ title: "Comanda enviada" }]);
});
