import { onTestFinished } from "vitest";
import { startVirtualPrinter, type VirtualPrinter } from "../printer/virtualPrinter.ts";
import type { TestDatabase } from "./testDatabase.ts";
import { createOrderingRestaurant } from "./testOrders.ts";
import { installTestPage } from "./testPage.ts";

/** Makes the database's host the page's, and points all its printers at one that lasts for this test. */
export async function connectTestPrinter(db: TestDatabase): Promise<VirtualPrinter> {
  const printer = await startVirtualPrinter();
  onTestFinished(printer.stop);
  installTestPage(db);
  await db.runAsync("UPDATE printers SET address = ?", printer.address);
  return printer;
}

/** The ordering restaurant, with a printer that answers. */
export async function createPrintingRestaurant() {
  const db = await createOrderingRestaurant();
  return { db, printer: await connectTestPrinter(db) };
}
