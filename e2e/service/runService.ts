import { setTimeout as sleep } from "node:timers/promises";
import { expect, test } from "@playwright/test";
import { openShift } from "../drivers/cash.ts";
import { kitchenDisplay } from "../drivers/kitchen.ts";
import type { Restaurant } from "../support/restaurant.ts";
import {
  expectConfirmedDishes,
  expectConfirmedPayments,
  expectDishesPrintedOrListed,
  expectEveryBillPaidOnce,
  expectSoundDatabase,
} from "./audit.ts";
import { expectBooksToAgree } from "./books.ts";
import { chargeSomeTable, chargeTable, inFull } from "./cashier.ts";
import { advanceTicket } from "./cook.ts";
import { closeTheDay, OPENING_PESOS } from "./dayClose.ts";
import { Ledger } from "./ledger.ts";
import { type Beat, POSTS, type Post, writeScript } from "./script.ts";
import { Station, type Stations } from "./station.ts";
import { bringOn } from "./troubles.ts";
import { serveTable, takeRound } from "./waiter.ts";

/** Time for the sync runs that a beat ends with to get going, if the trouble lets them. */
const BETWEEN_BEATS_MS = 600;
const MOST_BILLS_OF_A_TABLE = 10;

const OPEN_TABLES = `
  SELECT DISTINCT number FROM orders JOIN dining_tables ON dining_tables.id = table_id
  WHERE orders.status NOT IN ('paid', 'cancelled') ORDER BY number`;

type Service = {
  restaurant: Restaurant;
  stations: Stations;
  ledger: Ledger;
  /** The power cuts still to come, with the writes that each waits for. */
  dueCuts: Map<Post, number>;
};

/**
 * One service on three devices, from opening the shift to closing the day, with an audit of what is left.
 * The seed fixes the orders, troubles and power cuts; how the devices race is up to the clock, so the
 * staff work from what their screens show and the audit from what those screens confirmed.
 */
export async function runService(restaurant: Restaurant, seed: number, length: number): Promise<void> {
  const service = await test.step("opening", () => openService(restaurant));
  for (const [index, beat] of writeScript(seed, length).entries()) {
    const cut = beat.powerCut ? `, power cut at the ${beat.powerCut.post}` : "";
    await test.step(`beat ${index + 1}: ${beat.trouble}${cut}`, () => play(service, beat));
  }
  await test.step("the troubles end", () => recover(service));
  await test.step("the last tables pay", () => clearTables(service));
  await test.step("the day closes", () => closeAndAudit(service));
}

async function openService(restaurant: Restaurant): Promise<Service> {
  const stations = {
    waiter: new Station(restaurant, "mesero", "server"),
    kitchen: new Station(restaurant, "cocina", "kitchen_manager"),
    till: new Station(restaurant, "caja", "cashier"),
  };
  await Promise.all(POSTS.map((post) => stations[post].switchOn()));
  await openShift(stations.till.page, String(OPENING_PESOS));
  return { restaurant, stations, ledger: new Ledger(), dueCuts: new Map() };
}

async function play({ restaurant, stations, ledger, dueCuts }: Service, beat: Beat): Promise<void> {
  const { waiter, kitchen, till } = stations;
  const { rolls, powerCut } = beat;
  const work: Record<Post, () => Promise<void>> = {
    async waiter() {
      const { device } = waiter;
      await takeRound(device, ledger, beat.round);
      const tables = await openTablesAt(waiter);
      const table = tables[rolls.waiter % tables.length];
      if (table) await serveTable(device, ledger, table);
    },
    async kitchen() {
      await kitchenDisplay(kitchen.page).refresh();
      for (let step = 0; step <= rolls.kitchen % 3; step++) {
        await advanceTicket(kitchen.page, ledger, rolls.kitchen);
      }
    },
    till: () => chargeSomeTable(till.device, ledger, rolls.till),
  };

  await bringOn(beat.trouble, restaurant, stations);
  if (powerCut) dueCuts.set(powerCut.post, powerCut.afterWrites);
  await Promise.all(
    POSTS.map(async (post) => {
      const afterWrites = dueCuts.get(post);
      if (!afterWrites) return work[post]();
      const paymentsBefore = ledger.payments.length;
      await stations[post].cutPowerDuring(work[post], afterWrites);
      // The till is often idle, so its power goes again each beat until it goes at a payment.
      if (post !== "till" || ledger.payments.length > paymentsBefore) dueCuts.delete(post);
    }),
  );
  for (const post of POSTS) {
    await stations[post].hurrySync();
    if (post === "waiter") await sleep(BETWEEN_BEATS_MS);
  }
  await sleep(BETWEEN_BEATS_MS);
}

async function recover(service: Service): Promise<void> {
  const { restaurant, stations, ledger } = service;
  await bringOn("none", restaurant, stations);
  await settle(service);
  await expectConfirmedDishes(stations.till.device, ledger);
}

/** A table may have several bills by now; it shows the next one when the newest is paid. */
async function clearTables(service: Service): Promise<void> {
  const { stations, ledger } = service;
  for (let pass = 0; pass < MOST_BILLS_OF_A_TABLE; pass++) {
    const tables = await openTablesAt(stations.till);
    if (tables.length === 0) return;
    for (const table of tables) await serveTable(stations.waiter.device, ledger, table);
    await settle(service);
    for (const table of tables) await chargeTable(stations.till.page, ledger, table, inFull(pass));
    await settle(service);
  }
  expect(await openTablesAt(stations.till), "tables that cannot be charged").toEqual([]);
}

async function closeAndAudit(service: Service): Promise<void> {
  const { restaurant, stations, ledger } = service;
  const { till, waiter } = stations;
  await closeTheDay(till.device);
  await settle(service);

  await expectConfirmedDishes(till.device, ledger);
  await expectConfirmedPayments(till.device, ledger);
  await expectEveryBillPaidOnce(till.device);
  for (const post of POSTS) await expectSoundDatabase(stations[post].device);
  await waiter.signIn("manager");
  await expectDishesPrintedOrListed(waiter.device, restaurant.printer);
  expect(ledger.payments.filter(({ isConfirmed }) => isConfirmed)).not.toEqual([]);
}

function settle({ restaurant, stations }: Service): Promise<void> {
  return expectBooksToAgree(restaurant.server, Object.values(stations));
}

async function openTablesAt({ device }: Station): Promise<string[]> {
  return (await device.sql<{ number: string }>(OPEN_TABLES)).map(({ number }) => number);
}
