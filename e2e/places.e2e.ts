/*
 * Checks that no button turns up where another one was a moment before, so that a quick second tap
 * can't hit the wrong one. expectPlacesKept takes the places before a change and looks at the same
 * points after it. inTheFirstMoment goes around it where things do move, and holds the page's
 * settling timers until the check is done. The tests take these two through a table's bill, the
 * takeout list, the kitchen display and the floor, several of them at more than one window size.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { addQrOrder, addWaiterCall } from "#dev/server/ordering/tableRequests.ts";
import { SETTLING_MS } from "#src/ui/layout/Settling.tsx";
import { press } from "./drivers/backoffice.ts";
import { openShift } from "./drivers/cash.ts";
import { countGuests, floorOf } from "./drivers/floor.ts";
import { button } from "./drivers/frame.ts";
import { signInAs } from "./drivers/identity.ts";
import { kitchenDisplay } from "./drivers/kitchen.ts";
import { orderScreen } from "./drivers/order.ts";
import { pedidosOf } from "./drivers/pedidos.ts";
import { test } from "./support/test.ts";

const TACOS = "Tacos al pastor";

const WIDE = { width: 1366, height: 860 };
const MIDDLE = { width: 1024, height: 700 };
const SMALLEST = { width: 884, height: 541 };

/**
 * Staff press by place, not by reading. Remembers where the controls of an area are, lets `change` happen, and expects
 * to find at each of these places the same control or none. Only the figure in its name may differ ("Cobrar · $85").
 */
async function expectPlacesKept(area: Locator, change: () => Promise<unknown>): Promise<void> {
  // Lists the controls a finger could hit now, each with its centre: a box at x 100 with a width
  // of 80 gives 140. It runs inside the page, so it can use only what is passed in or found there.
  const findWithinReach = () =>
    area.evaluate((element) => {
      // The area may be a single button, and querySelectorAll would look only at what is inside
      // it.
      const controls = element.matches("button")
        ? [element]
        : [...element.querySelectorAll("button:enabled")];
      return controls.flatMap((control) => {
        const box = control.getBoundingClientRect();
        const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
        // elementFromPoint gives the topmost element, or null outside the window, and
        // contains(null) is false. So controls that are covered or scrolled out of sight drop out,
        // as nobody can press them.
        const isWithinReach = control.contains(document.elementFromPoint(x, y));
        return isWithinReach ? [{ x, y, name: control.ariaLabel ?? control.textContent }] : [];
      });
    });
  // With no controls found, the comparison below would pass without having checked anything.
  await expect.poll(findWithinReach).not.toEqual([]);
  await untilNothingSlides(area.page());
  // Read again after the animations, since the centres seen while polling may belong to a control
  // that was still sliding.
  const places = await findWithinReach();
  await change();
  // Runs on the page and not on the area, which the change may have removed. It looks just once,
  // so `change` itself has to wait until its effect is on the screen.
  const moved = await area.page().evaluate((remembered) => {
    // Cuts the name at the first " · ": "Cobrar · $85" and "Cobrar · $170" are both "Cobrar", and
    // so the same control.
    const kind = (name: string) => name.split(" · ")[0];
    return remembered.flatMap(({ x, y, name }) => {
      // A disabled button counts as none, because a tap on it does nothing.
      const control = document.elementFromPoint(x, y)?.closest("button:enabled");
      const found = control && (control.ariaLabel ?? control.textContent);
      return found && kind(found) !== kind(name) ? [`${name} -> ${found}`] : [];
    });
  }, places);
  expect(moved).toEqual([]);
}

async function untilNothingSlides(page: Page): Promise<void> {
  await page.evaluate(async () => {
    // The others follow a scroll bar, or never end.
    const isPassing = ({ timeline, effect }: Animation) =>
      timeline === document.timeline && effect?.getComputedTiming().iterations !== Infinity;
    // allSettled, because the `finished` promise of an animation rejects when the animation is
    // cancelled, which is as good an end as any here.
    await Promise.allSettled(
      document
        .getAnimations()
        .filter(isPassing)
        .map((motion) => motion.finished),
    );
  });
}

/** What has just moved takes no tap for a moment, which lasts as long as `task`: its timers wait meanwhile. */
async function inTheFirstMoment(page: Page, task: () => Promise<unknown>): Promise<void> {
  // Swaps the page's setTimeout for one that holds back the timers with a settling delay. The swap
  // lives in the window, so `task` mustn't reload the page.
  await page.evaluate((settlingMs) => {
    const schedule = window.setTimeout;
    const settled: (() => void)[] = [];
    // Timers are told apart by their delay alone, so any other one with the same number of
    // milliseconds is held too. push returns the new length, at least 1, so a held timer gets 0 as
    // its id, and clearTimeout can't take it back.
    const hold = (run: () => void, ms?: number) =>
      settlingMs.includes(ms ?? 0) ? settled.push(run) && 0 : schedule(run, ms);
    // The real setTimeout returns first, so that timers started by the held callbacks run
    // normally.
    const endMoment = () => {
      window.setTimeout = schedule;
      for (const run of settled) run();
    };
    // endMoment goes on the window because the later evaluate call is a separate one and can reach
    // it only by name.
    Object.assign(window, { setTimeout: hold, endMoment });
  }, Object.values(SETTLING_MS));
  await task();
  await page.evaluate("endMoment()");
}

test("from a table's first dish to its payment, no button takes another one's place", async ({
  device,
  server,
}) => {
  const { page } = device;
  const floor = floorOf(page);
  const order = orderScreen(page);
  // The left edge of the last button with this name, or undefined if there is none. Equal values
  // mean that two buttons stand in the same column.
  const column = async (name: string) =>
    (await order.account.getByRole("button", { name }).last().boundingBox())?.x;
  await signInAs(device, server, "manager");
  await openShift(page, "1000");

  for (const viewport of [WIDE, MIDDLE, SMALLEST]) {
    await page.setViewportSize(viewport);
    await floor.open();
    // In the smallest window a tap on the table leads to the count of guests and on to the order
    // screen. The wider ones have the floor's panel, where a first round is added, sent and served
    // before the full account opens.
    if (viewport === SMALLEST) {
      await floor.table("4").click();
      await countGuests(page);
    } else {
      await floor.openTable("4");
      await expectPlacesKept(floor.panel, () => floor.add(TACOS));
      await expectPlacesKept(floor.panel, floor.send);
      await expectPlacesKept(floor.panel, floor.serveAll);
      await floor.openFullAccount();
    }

    await expectPlacesKept(page.getByRole("region", { name: "Productos" }), async () => {
      await order.add(TACOS);
      // A trial click waits until the button could be pressed but doesn't press it. The sending
      // itself is checked on its own in the next step.
      await order.bar.getByRole("button", { name: "Enviar a cocina" }).click({ trial: true });
    });
    await expectPlacesKept(order.bar, order.send);
    await order.add("Refresco");
    await order.openAccount();
    // Removing an unsent line and cancelling a sent one share a column, while adding one more must
    // not stand where a sent line has its correction.
    expect(await column("Eliminar Refresco")).toBe(await column(`Cancelar ${TACOS}`));
    expect(await column("Agregar uno")).not.toBe(await column(`Corregir ${TACOS}`));
    await expectPlacesKept(order.account, async () => {
      await press(order.account, "Imprimir cuenta");
      await expect(order.account.getByText("Cuenta impresa en caja.")).toBeVisible();
    });
    // The lines below a removed one do move up, so here it's the settling moment that has to keep
    // their buttons from the finger.
    await inTheFirstMoment(page, () =>
      expectPlacesKept(order.account, async () => {
        await press(order.account, "Eliminar Refresco");
        await expect(order.line("Refresco")).toBeHidden();
      }),
    );
    await order.closeAccount();
    await expectPlacesKept(order.bar, async () => {
      await press(order.bar, "Servir todo");
      await expect(button(page, "Cobrar")).toBeEnabled();
    });

    // The button itself is the area from here on: what appears under the finger that has just
    // pressed it must be the same button or none.
    await expectPlacesKept(order.bar.getByRole("button", { name: "Cobrar" }), async () => {
      await order.charge();
      await expect(button(page, "Cobrar saldo")).toBeEnabled();
    });
    await expectPlacesKept(button(page, "Cobrar saldo"), async () => {
      await press(page, "Cobrar saldo");
      await expect(button(page, "Confirmar pago")).toBeEnabled();
    });
    const banknotes = page.getByRole("region", { name: "Efectivo recibido" }).getByRole("button");
    await expect(banknotes.first()).toBeInViewport();
    // The whole page is watched, because the change to hand back appears in the middle of it and
    // could push the other banknotes or the confirmation aside.
    await expectPlacesKept(page.locator("body"), async () => {
      await banknotes.last().click();
      await expect(page.getByRole("group", { name: "Cambio a entregar" })).toBeInViewport();
    });
    await expectPlacesKept(button(page, "Confirmar pago"), async () => {
      await press(page, "Confirmar pago");
      await expect(button(page, "Listo")).toBeVisible();
    });
    // Closes the paid bill, so that the next window size can begin at the same table again.
    await press(page, "Listo");
  }
});

test("an order that comes in with another one's next step brings no button under the finger", async ({
  device,
  server,
}) => {
  const { page } = device;
  const pedidos = pedidosOf(page);
  const order = orderScreen(page);
  // Writes to the device's database behind the page's back, the way a change from elsewhere would
  // get there.
  const setStatus = (folio: number, status: string) =>
    device.sql("UPDATE orders SET status = ? WHERE folio = ?", status, folio);
  await signInAs(device, server, "cashier");
  await openShift(page, "1000");
  // What the server knows of these orders would come back with a pull, over the states set here.
  server.faults.fail("POST /v1/sync/events", { times: Infinity });
  for (const _ of "1234") {
    await pedidos.startTakeout();
    await order.add("Guacamole");
    await order.send();
    await order.leave();
  }
  await setStatus(3, "cancelled");
  await setStatus(4, "cancelled");
  // The page has to take in the two cancelled orders first: their rows must be gone before they
  // can come back during the check.
  await pedidos.refresh();
  await expect(pedidos.row("#003")).toBeHidden();

  // What another device has done arrives without a word.
  await setStatus(3, "sent");
  await setStatus(4, "sent");
  await setStatus(2, "paid");
  // Serving #001 makes the page read its orders again, so three changes land together: its own
  // step, #003 and #004 coming in and #002 going out.
  await inTheFirstMoment(page, () =>
    expectPlacesKept(page.locator("main"), async () => {
      await pedidos.step("#001", "Servir");
      await expect(pedidos.row("#003")).toBeVisible();
      await expect(pedidos.row("#002")).toBeHidden();
    }),
  );
});

test("a dish that leaves the kitchen display brings no other one under the finger", async ({
  device,
  server,
}) => {
  const { page } = device;
  const kitchen = kitchenDisplay(page);
  // Found by the suadero and not by the pastor, which is served first and would take the locator's
  // match with it.
  const tacos = kitchen.ticket("Mesa 4", "Tacos de suadero");
  await signInAs(device, server, "manager");
  await floorOf(page).sendFirstRound("4", TACOS, "Tacos de suadero", "Limonada", "Flan napolitano");
  await page.getByRole("navigation").getByRole("tab", { name: "Cocina" }).click();
  // What a colleague begins or finishes changes the buttons of the same ticket here.
  for (const [status, step] of [
    ["in_preparation", "Marcar todo listo"],
    ["ready", "Marcar servido"],
  ] as const) {
    await inTheFirstMoment(page, () =>
      expectPlacesKept(tacos, async () => {
        // The pattern covers both taco lines and leaves the limonada and the flan as they are, so
        // the other tickets keep their buttons.
        await device.sql("UPDATE order_lines SET status = ? WHERE name LIKE 'Tacos%' RETURNING id", status);
        await kitchen.refresh();
        await expect(tacos.getByRole("button", { name: step })).toBeVisible();
      }),
    );
  }

  await inTheFirstMoment(page, async () => {
    await expectPlacesKept(tacos, async () => {
      await press(tacos, `Marcar ${TACOS} como servido`);
      await expect(tacos).not.toContainText(TACOS);
    });
    // The ticket beside it hasn't moved.
    await press(kitchen.ticket("Mesa 4", "Limonada"), "Empezar");
  });
  await inTheFirstMoment(page, () =>
    expectPlacesKept(kitchen.ticket("Mesa 4", "Limonada"), async () => {
      await press(tacos, "Marcar servido");
      await expect(tacos).toBeHidden();
    }),
  );

  await kitchen.filterBy("Recall");
  await inTheFirstMoment(page, () =>
    expectPlacesKept(tacos, async () => {
      await press(tacos, "Regresar a listo");
      await expect(tacos).toContainText("Listos todos");
    }),
  );
});

for (const viewport of [MIDDLE, SMALLEST]) {
  test(`a guest's call, his order and a notice move no table, at ${viewport.width} px`, async ({
    device,
    server,
  }) => {
    const { page } = device;
    const floor = floorOf(page);
    const calls = page.getByRole("region", { name: "Llamadas de mesa" });
    // Calls and order are on the server before the sign-in, and their answers are held back below,
    // so the test decides when they arrive.
    server.edit(DEMO.organizationId, (organization) => {
      for (const table of ["2", "7"]) addWaiterCall(organization, { tableId: demoId("table", table) });
      const lines = [{ menuItemId: demoId("item", TACOS), quantity: 2 }];
      addQrOrder(organization, { tableId: demoId("table", "3"), lines });
    });
    const arrivals = ["waiter-calls", "orders"].map((list) =>
      server.faults.holdReply(`GET /v1/public-menu/${list}`),
    );
    await page.setViewportSize(viewport);
    await signInAs(device, server, "server");
    await expect(floor.table("7")).toBeVisible();

    // A small window has the strip over some tables, and only its first moment keeps their taps from it.
    await inTheFirstMoment(page, () =>
      expectPlacesKept(page.locator("body"), async () => {
        // Both answers are let go inside the change: the places were read without the strips, and
        // are compared with them.
        for (const { release } of arrivals) release();
        await expect(calls).toBeVisible();
        await expect(page.getByRole("region", { name: "Pedidos QR" })).toBeVisible();
      }),
    );

    await expect(floor.table("1")).toBeInViewport({ ratio: 1 });
    // The pointer rests on the button before the places are read, so whatever the hover changes is
    // already part of them.
    await calls.getByRole("button", { name: "Tomar" }).first().hover();
    await expectPlacesKept(page.locator("body"), async () => {
      await calls.getByRole("button", { name: "Tomar" }).first().click();
      await expect(calls).toContainText("Tomada por ti");
      await expect(page.getByText("Llamada de mesero tomada.")).toBeVisible();
    });
  });
}
