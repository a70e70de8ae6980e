// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { createOrderingRestaurant, rowsOf, takeOrder } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { updateById } from "#src/store/database/sql.ts";
import { dialogQueue } from "#src/ui/overlays/dialogs.ts";
import { updateOrderLineQuantity } from "../../../data/orderEdits.ts";
import { moveOrderToTable } from "../../../data/tables/moveOrder.ts";
import { loadPosTableOverview } from "../../../data/tables/tableOverview.ts";
import { useQuickAccount } from "./useQuickAccount.ts";

// Covers both ways the catalogue changes under an open menu: a full read when the menu comes back
// into view, and a mark on the withdrawn item after a refusal.
test("an open quick menu catches up on coming back to the floor, and keeps the place of a refused product", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  const table = (await loadPosTableOverview(db))?.tables[0];
  const input = { table, canEnter: true, showNotice: vi.fn(), onChanged: vi.fn() };
  const account = await renderHook(() => useQuickAccount(input));
  // The empty `act` lets pending state updates land before the catalogue is read, so that polling
  // sees the latest render.
  const water = async () => {
    await act(async () => {});
    return account.current().catalog?.items.find(({ id }) => id === "item_water");
  };
  await act(async () => account.current().openMenu());
  await expect.poll(water).toBeDefined();

  // Losing and regaining focus is what triggers the new read: the price is changed in between, and
  // nothing else would tell the hook about it.
  await account.redraw(false);
  await updateById(db, "menu_items", "item_water", { price: 4321 });
  await account.redraw(true);
  await expect.poll(water).toMatchObject({ price: 4321 });

  // The refused tap leads to `markWithdrawn`, which sets `active` to false but leaves the item in
  // the list. Only the next return to the floor replaces the list, and then the water is gone.
  await updateById(db, "menu_items", "item_water", { active: 0 });
  await act(() => account.current().addItem("item_water"));
  await expect.poll(water).toMatchObject({ active: false });
  await account.redraw(false);
  await account.redraw(true);
  await expect.poll(water).toBeUndefined();
});

// The same tap is reported differently depending on the status of the table in `input`: at once
// while it isn't occupied, later once it is and the menu covers it.
test("the floor hears at once of the product that seats a table, and of the later ones when the menu closes", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  const firstTable = async () => (await loadPosTableOverview(db))?.tables[0];
  const input = { table: await firstTable(), canEnter: true, showNotice: vi.fn(), onChanged: vi.fn() };
  const account = await renderHook(() => useQuickAccount(input));
  // The hook reports a product after an animation frame and a timeout. Waiting for the same pair,
  // queued after the hook's own, ensures that the report has been made before the calls are
  // counted.
  async function tapWater(): Promise<void> {
    await act(() => account.current().addItem("item_water"));
    await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
  }
  await act(async () => account.current().openMenu());
  await tapWater();
  expect(input.onChanged).toHaveBeenCalledTimes(1);

  // The hook takes the occupied status from its input, not from the bill, so the table has to be
  // read again and redrawn before the second tap.
  input.table = await firstTable();
  await account.redraw();
  await tapWater();
  expect(account.current().cartUnits).toBe(2);
  // Still 1 after the second water: the report is held back while the menu is open, and closing it
  // releases that one report, making 2.
  expect(input.onChanged).toHaveBeenCalledTimes(1);
  await act(async () => account.current().closeMenu());
  expect(input.onChanged).toHaveBeenCalledTimes(2);
});

// The panel compares what it last showed with what the database holds when sending.
test("a waiter hears of a dish that left the bill unseen before he sent it", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  const table = (await loadPosTableOverview(db))?.tables[0];
  const input = { table, canEnter: true, showNotice: vi.fn(), onChanged: vi.fn() };
  const account = await renderHook(() => useQuickAccount(input));
  // Three taps make one line of 3. The stored quantity is then lowered to 1 without a reload, so
  // the panel still shows 3 and the warning must name the missing 2.
  for (let tap = 0; tap < 3; tap++) await act(() => account.current().addItem("item_water"));
  const [line = expect.unreachable()] = account.current().activeLines;
  await updateOrderLineQuantity(db, line.id, 1);

  await act(async () => account.current().send());
  await expect
    .poll(() => dialogQueue.get())
    .toMatchObject([
      { title: "Comanda incompleta", message: expect.stringContaining(`No se envió: 2 ${line.name}.`) },
    ]);
});

// Checks the two moments at which a move is noticed: before a product is written, and after a
// send.
test("a bill that a colleague has moved takes its menu along, so that no dish goes to the table's next party", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  const table = (await loadPosTableOverview(db))?.tables[0] ?? expect.unreachable();
  const input = { table, canEnter: true, showNotice: vi.fn(), onChanged: vi.fn() };
  const account = await renderHook(() => useQuickAccount(input));
  const addWater = () => act(() => account.current().addItem("item_water"));
  // `orderId` is declared further down, which works because `move` is first called after that
  // declaration has run.
  const move = (targetTableId: string) =>
    moveOrderToTable(db, { orderId, targetTableId, authorizedByUserId: "user_admin" });
  await addWater();
  const orderId = account.current().order?.order.id ?? expect.unreachable();
  await act(async () => account.current().openMenu());
  await move("table_2");
  // The first water has already reported a change and may have queued dialogs; both are cleared so
  // that the checks below see only the refused tap.
  input.onChanged.mockClear();
  dialogQueue.set([]);

  // The move is found inside the write, which then throws: the menu closes, the notice appears,
  // the floor is told, and the reload finds no bill at this table.
  await addWater();

  const told = { title: "Cuenta en otra mesa", message: "La cuenta ya está en la Mesa 2." };
  expect(dialogQueue.get()).toMatchObject([told]);
  expect(input.showNotice).toHaveBeenLastCalledWith(
    expect.objectContaining({ text: "El producto no se agregó." }),
  );
  expect(input.onChanged).toHaveBeenCalled();
  expect(account.current()).toMatchObject({ order: null, menuOpen: false });
  // One order means that the refused water did not open a second one at the table left behind.
  expect(await rowsOf(db, "orders")).toHaveLength(1);

  // The bill returns and is reloaded, so the panel shows it again, then moves away once more
  // unseen. `send` looks for a move only after its own write, hence the polling.
  await move(table.id);
  await act(() => account.current().reload());
  await move("table_2");
  dialogQueue.set([]);
  await act(async () => account.current().send());
  await expect.poll(() => dialogQueue.get()).toContainEqual(expect.objectContaining(told));
});

// `table` is read before anyone sits down and never refreshed, so each result below has to come
// from the bill that the hook loads itself.
test("the panel goes by the table's bill, not by a floor that was drawn before a colleague's change", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  const table = (await loadPosTableOverview(db))?.tables[0] ?? expect.unreachable();
  const seat = () => takeOrder(db, { tableId: table.id }, "item_beer");
  const { orderId } = await seat();
  const input = { table, canEnter: true, showNotice: vi.fn(), onChanged: vi.fn() };
  const account = await renderHook(() => useQuickAccount(input));
  // Collects the three values that must agree: no seating prompt may stay open over a bill that
  // has been found.
  const shown = async () => {
    await act(async () => {});
    const { order, loading, guestPromptOpen } = account.current();
    return { orderId: order?.order.id, loading, guestPromptOpen };
  };
  await expect.poll(shown).toEqual({ orderId, loading: false, guestPromptOpen: false });

  // With the bill paid, the reload finds none, so the seating prompt that `visitAgain` asks for
  // stays open.
  await updateById(db, "orders", orderId, { status: "paid" });
  await act(() => account.current().visitAgain());
  expect(await shown()).toMatchObject({ orderId: undefined, guestPromptOpen: true });

  // Dismissing the prompt doesn't settle the count: without a party, opening the menu asks again.
  await act(async () => account.current().closeGuestPrompt());
  await act(async () => account.current().openMenu());
  expect(await shown()).toMatchObject({ guestPromptOpen: true });

  // Here the reload finds the new bill, and the seating prompt is dropped although `visitAgain`
  // requested it.
  const next = await seat();
  await act(() => account.current().visitAgain());
  expect(await shown()).toMatchObject({ orderId: next.orderId, guestPromptOpen: false });

  // A new bill is opened while the panel still believes the table is free. Confirming 3 guests
  // then reloads instead of writing a count, and the colleague's bill appears.
  await updateById(db, "orders", next.orderId, { status: "paid" });
  await act(() => account.current().visitAgain());
  const last = await seat();
  await act(async () => account.current().confirmGuests(3));
  await expect.poll(shown).toMatchObject({ orderId: last.orderId, guestPromptOpen: false });
});

// Two open orders on one table: the one already shown wins while it is open, and the other is
// listed under `otherBills`.
test("the panel goes on with its bill after a colleague has seated the same table, until that bill is closed", async () => {
  const db = await createOrderingRestaurant();
  installTestPage(db);
  const drawn = async () => (await loadPosTableOverview(db))?.tables[0] ?? expect.unreachable();
  const input = { table: await drawn(), canEnter: true, showNotice: vi.fn(), onChanged: vi.fn() };
  const account = await renderHook(() => useQuickAccount(input));
  const addWater = () => act(() => account.current().addItem("item_water"));
  await addWater();
  const own = account.current().order?.order.id ?? expect.unreachable();
  // The order is opened at another table and its row then pointed at this one, which leaves both
  // bills open here side by side.
  const { orderId: colleagues } = await takeOrder(db, { tableId: "table_2" }, "item_beer");
  await updateById(db, "orders", colleagues, { table_id: input.table.id });

  // The second water must join the panel's own bill: `cartUnits` is 2 for the two waters, and the
  // colleague's beer isn't counted.
  await addWater();
  input.table = await drawn();
  await account.redraw();
  expect(account.current()).toMatchObject({
    order: { order: { id: own } },
    cartUnits: 2,
    otherBills: [{ orderId: colleagues }],
  });

  // Once its own bill is paid, the panel falls back to the colleague's, whose single beer gives 1.
  await updateById(db, "orders", own, { status: "paid" });
  await act(() => account.current().reload());
  expect(account.current()).toMatchObject({ order: { order: { id: colleagues } }, cartUnits: 1 });
});
