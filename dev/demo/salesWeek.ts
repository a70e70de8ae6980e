import { HOUR_MS, localDateKey, startOfLocalDay } from "#src/lib/dates.ts";
import { sumBy } from "#src/lib/numbers.ts";
import type { Json } from "../server/http/input.ts";
import type { Organization } from "../server/organization/organization.ts";
import type { StandInServer } from "../server/standInServer.ts";
import { listRecords, putRecord } from "../server/sync/records.ts";
import { DEMO, demoId } from "./demoRestaurant.ts";
import { createDice, type Dice } from "./dice.ts";
import { type SampleSale, sampleSale } from "./sampleSale.ts";

/** The bills paid in each hour of an ordinary day, from nine in the morning. */
const BILLS_BY_HOUR = [1, 1, 1, 1, 2, 4, 3, 1, 1, 1, 2, 3, 2, 1];
const FIRST_HOUR = 9;
const OPENING_HOUR = 8;
const BUSYNESS_FROM_SUNDAY = [1.15, 0.75, 0.8, 0.85, 0.95, 1.1, 1.25];
const BUSYNESS_BY_BRANCH = { [DEMO.branchId]: 1, [DEMO.secondBranchId]: 0.3 };
const LEAST_BILLS = 6;
const OPENING_FLOAT = 100_000;
const MISCOUNTS = [0, 0, 0, -500, 1000, -1500];

interface BranchDay {
  organization: Organization;
  branchId: string;
  midnight: Date;
  dice: Dice;
}

/**
 * Gives the demo its last days of sales, up to `now`, unless it has sold something already. They
 * reach a device through sync, which takes a moment, so a test asks for them only when it needs them.
 */
export function seedDemoSalesWeek(server: StandInServer, { now = new Date(), days = 7 } = {}): void {
  server.edit(DEMO.organizationId, (organization) => {
    if (listRecords(organization, "order").length > 0) return;
    const dice = createDice(20_240_915);
    for (let daysAgo = days - 1; daysAgo >= 0; daysAgo--) {
      for (const [branchId, busyness] of Object.entries(BUSYNESS_BY_BRANCH)) {
        const day = { organization, branchId, midnight: startOfLocalDay(now, -daysAgo), dice };
        const times = paymentTimes(day, busyness).filter((time) => time <= now.getTime());
        const looksEmpty = branchId === DEMO.branchId && times.length < LEAST_BILLS;
        recordDay(day, looksEmpty ? earlyPaymentTimes(day, now) : times);
      }
    }
  });
}

function paymentTimes({ midnight, dice }: BranchDay, branchBusyness: number): number[] {
  const busyness = branchBusyness * (BUSYNESS_FROM_SUNDAY[midnight.getDay()] ?? 1);
  const times = BILLS_BY_HOUR.flatMap((usual, index) => {
    const expected = usual * busyness;
    const length = Math.floor(expected) + Number(dice.chance(expected % 1));
    return Array.from({ length }, () => new Date(midnight).setHours(FIRST_HOUR + index, dice.between(0, 59)));
  });
  return times.toSorted((a, b) => a - b);
}

/** Whoever first starts the demo before lunch still finds sales on the dashboards: those of the last hours. */
function earlyPaymentTimes({ midnight }: BranchDay, now: Date): number[] {
  const start = Math.max(midnight.getTime(), now.getTime() - 3 * HOUR_MS);
  const step = Math.floor((now.getTime() - start) / LEAST_BILLS);
  return Array.from({ length: LEAST_BILLS }, (_, index) => start + (index + 1) * step);
}

/** Today's shift is closed too, which leaves the register for whoever tries the demo to open. */
function recordDay(day: BranchDay, times: number[]): void {
  if (times.length === 0) return;
  const { organization, branchId } = day;
  const prefix = demoId("sale", localDateKey(day.midnight), branchId);
  const sales = times.map((paidAtMs, index) => sampleSale({ ...day, id: `${prefix}_${index}`, paidAtMs }));
  const shift = closedShift(day, `${prefix}_shift`, sales);
  const put = (type: string, payload: Json & { id: string }) =>
    putRecord(organization, { type, id: payload.id, branchId, payload });

  put("cash_shift", shift);
  for (const { order, payment } of sales) {
    put("order", order);
    put("payment", payment);
    put("cash_movement", {
      id: `${order.id}_movement`,
      cashRegisterId: shift.cashRegisterId,
      cashShiftId: shift.id,
      orderId: order.id,
      type: "sale",
      method: payment.method,
      amount: payment.amount,
      createdAt: payment.createdAt,
    });
  }
}

function closedShift({ branchId, midnight, dice }: BranchDay, id: string, sales: SampleSale[]) {
  const cashTaken = sumBy(sales, ({ payment }) => (payment.method === "cash" ? payment.amount : 0));
  const expectedCash = OPENING_FLOAT + cashTaken;
  const difference = dice.pick(MISCOUNTS);
  const paidTimes = sales.map(({ payment }) => Date.parse(payment.createdAt));
  return {
    id,
    cashRegisterId: demoId("register", "Caja", branchId),
    status: "closed",
    openingAmount: OPENING_FLOAT,
    expectedCash,
    countedCash: expectedCash + difference,
    difference,
    openedAt: new Date(Math.min(new Date(midnight).setHours(OPENING_HOUR), ...paidTimes)).toISOString(),
    closedAt: sales.at(-1)?.payment.createdAt,
  };
}
