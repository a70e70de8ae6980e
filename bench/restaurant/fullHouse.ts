/*
 * Fills the demo organization on the server with products, tables, staff, customers and open
 * orders until it reaches the sizes below. Each step counts what is already there and adds only
 * what is missing, changing the organization in place. `putOrderInKitchen` also serves on its own,
 * to play another device that sends an order during a measurement.
 */
import { DEMO, demoId, demoRow } from "#dev/demo/demoRestaurant.ts";
import { createDice } from "#dev/demo/dice.ts";
import { sampleSale } from "#dev/demo/sampleSale.ts";
import { addEmployee, setPin } from "#dev/server/organization/employees.ts";
import type { Organization } from "#dev/server/organization/organization.ts";
import { listRecords, putRecord } from "#dev/server/sync/records.ts";
import { nowIso } from "#src/lib/dates.ts";

/**
 * Totals to reach, not amounts to add. Products and tables are counted in the first branch,
 * employees and customers in the whole organization.
 */
export const FULL_HOUSE = { products: 400, tables: 60, employees: 30, customers: 5000, openOrders: 40 };

/** Of a manager hired last: a PIN is tried against every employee in turn, so his takes longest. */
export const LAST_PIN = employeePin(FULL_HOUSE.employees);

const { branchId } = DEMO;

/** Grows the demo's first branch to the size of a large restaurant in the middle of a service. */
export function seedFullHouse(organization: Organization): void {
  addProducts(organization);
  addTables(organization);
  addEmployees(organization);
  addCustomers(organization);
  // Last, because it seats parties at the tables added above.
  seatParties(organization);
}

/** The numbers that are missing for `present` things to become `wanted`. */
function numbersAfter(present: number, wanted: number): number[] {
  // With 12 present and 15 wanted this gives 13, 14 and 15; with enough present already it gives
  // none.
  return Array.from({ length: wanted - present }, (_, index) => present + index + 1);
}

function inBranch<Row extends { branchId: string }>(rows: Row[]): Row[] {
  return rows.filter((row) => row.branchId === branchId);
}

function addProducts({ menuItems }: Organization): void {
  // A separate list, so the copies pushed below are never themselves picked as a model.
  const card = inBranch(menuItems);
  const dice = createDice(1);
  for (const number of numbersAfter(card.length, FULL_HOUSE.products)) {
    const name = `Platillo ${number}`;
    const own = { ...demoRow("item", name, branchId), name, sortOrder: number };
    // `own` comes after the picked product to replace its identity, and the variant fields are
    // cleared so that the copy does not join the variant group of its model.
    menuItems.push({ ...dice.pick(card), ...own, variantGroupId: null, variantLabel: "" });
  }
}

function addTables({ tables }: Organization): void {
  for (const number of numbersAfter(inBranch(tables).length, FULL_HOUSE.tables).map(String)) {
    tables.push({
      ...demoRow("table", number, branchId),
      roomId: demoId("room", "Salón"),
      number,
      seats: 4,
      status: "free",
      layoutX: null,
      layoutY: null,
      shape: "square",
    });
  }
}

/**
 * Employee 30 gets 900030: six digits, and different for each number. It has to stay a function
 * declaration, since `LAST_PIN` calls it further up.
 */
function employeePin(number: number): string {
  return String(900_000 + number);
}

function addEmployees(organization: Organization): void {
  for (const number of numbersAfter(organization.users.length, FULL_HOUSE.employees)) {
    // The highest number gets the manager's role, and with it `LAST_PIN`. That PIN belongs to
    // someone only if the demo starts with fewer employees than wanted.
    const role = number === FULL_HOUSE.employees ? "manager" : "server";
    const employee = addEmployee(organization, {
      displayName: `Empleado ${number}`,
      role,
      branchIds: [branchId],
    });
    setPin(organization, employee, employeePin(number));
  }
}

function addCustomers(organization: Organization): void {
  const now = nowIso();
  for (const number of numbersAfter(listRecords(organization, "customer").length, FULL_HOUSE.customers)) {
    const name = `Cliente ${number}`;
    const id = demoId("customer", name);
    const details = { phone: String(5_550_200_000 + number), active: true, createdAt: now, updatedAt: now };
    putRecord(organization, { type: "customer", id, payload: { id, branchId, name, ...details } });
  }
}

function seatParties(organization: Organization): void {
  // Takes the end of the list: of 60 tables the first 20 are left alone, for the measurements that
  // need a free one. The rows are the organization's own, so setting the status changes it there.
  for (const table of inBranch(organization.tables).slice(-FULL_HOUSE.openOrders)) {
    table.status = "occupied";
    putOrderInKitchen(organization, table.number);
  }
}

/** An order that another device has just sent to the kitchen. Gives its id. */
export function putOrderInKitchen(organization: Organization, tableNumber: string): string {
  // Derived from the table's number, so a second order for the same table would be stored under
  // the same id.
  const id = demoId("order", tableNumber);
  // Each table has its own seed, 47,514 for table 6, so the number must be numeric.
  const dice = createDice(Number(tableNumber) * 7919);
  const { order } = sampleSale({ organization, branchId, dice, id, paidAtMs: Date.now() });
  const now = nowIso();
  // Turns a finished sale back into an open one: the fields after `...order` override its closing
  // time, tip and total, and each line is sent but not yet served.
  const payload = {
    ...order,
    status: "sent",
    serviceType: "table",
    tableId: demoId("table", tableNumber),
    openedAt: now,
    sentAt: now,
    closedAt: null,
    tip: 0,
    total: order.subtotal,
    lines: order.lines.map((line) => ({ ...line, status: "sent", sentAt: now, servedAt: null })),
  };
  putRecord(organization, { type: "order", id, branchId, payload });
  return id;
}
