import * as fc from "fast-check";
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { putPlatformOrder } from "#dev/demo/platformOrders.ts";
import { settleWhatIsListed } from "#dev/testing/closingUp.ts";
import { COUNTER_ACTIONS, GUEST_ACTIONS, ignoreRefusal, STAFF_ACTIONS } from "#dev/testing/randomService.ts";
import { pairDevice, settle, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { localDateKey } from "#src/lib/dates.ts";
import { closeCashDay } from "./cashDay.ts";
import { closeCashShift, openCashShift } from "./cashShifts.ts";

/** The seeds fix what the staff does, not the ids or the clock. Set CLOSING_SCENARIOS to try more of them. */
const SEEDS = Array.from({ length: Number(process.env.CLOSING_SCENARIOS ?? 6) }, (_, index) => index + 1);
const STEPS = 150;
const BY_MANAGER = { authorizedByUserId: DEMO_STAFF.manager.id };

/** Said here in other words than the day close's, or a bill that both it and the lists miss would pass. */
const UNPAID_BILLS = `orders WHERE source IS NULL AND status <> 'paid'
  AND id IN (SELECT order_id FROM order_lines WHERE status <> 'cancelled')`;
const UNCONFIRMED_CARDS = "payments WHERE status = 'pending_integrated'";

const randomStep = fc.noBias(
  fc.record({
    onFirstDevice: fc.boolean(),
    action: fc.constantFrom(...Object.values({ ...STAFF_ACTIONS, ...COUNTER_ACTIONS, ...GUEST_ACTIONS })),
    // Most steps are taken without knowing what the other device has done.
    contact: fc.option(fc.constantFrom("sync", "sync", "push", "pull"), { freq: 2 }),
    roll: fc.nat(10_000),
  }),
);

test.for(SEEDS)(
  "whatever two devices did, one of them can close the day from its lists (scenario %i)",
  async (seed) => {
    const server = await startDemoServer({ plain: seed % 4 < 2 });
    const [till, other] = [await pairDevice(server, "device_a"), await pairDevice(server, "device_b")];
    const shiftId = await openCashShift(till.db, {
      cashRegisterId: DEMO.cashRegisterId,
      openingAmount: "1000",
      ...BY_MANAGER,
    });
    const day = { branchId: DEMO.branchId, businessDate: localDateKey(new Date()), ...BY_MANAGER };
    await settle(till, other);

    const steps = await fc.sample(randomStep, { seed, numRuns: STEPS });
    for (const [index, { onFirstDevice, action, contact, roll }] of steps.entries()) {
      const device = onFirstDevice ? till : other;
      if (index % 40 === 0) putPlatformOrder(server, `order_rappi_${index}`);
      await action(device.db, roll).catch(ignoreRefusal);
      if (contact) await device[contact]();
    }
    if (seed % 2 === 0) {
      server.edit(DEMO.organizationId, (organization) => {
        organization.tables = organization.tables.filter(({ id }) => id !== demoId("table", "1"));
        for (const room of organization.rooms) room.active = false;
      });
      await till.signIn();
    }
    await settle(till, other);
    await expect(closeCashDay(till.db, day)).rejects.toThrow("de cobro");

    await settleWhatIsListed(till.db);
    await closeCashShift(till.db, { shiftId, countedCash: "1000", ...BY_MANAGER });
    await closeCashDay(till.db, day);

    // The server must not bring back, on either device, what was settled.
    await settle(till, other);
    for (const { db } of [till, other]) {
      await closeCashDay(db, day);
      for (const leftOver of [UNPAID_BILLS, UNCONFIRMED_CARDS])
        expect(await rowsOf(db, leftOver)).toEqual([]);
    }
  },
);
