/*
 * Tests the administration of printers and the sample tickets that staff print to try them, on a
 * seeded restaurant database. The first group follows a printer from creation to deletion through
 * the stored settings, the routing of jobs and the audit trail, then covers the job list and the
 * refusals. The second queues samples, runs the print agent over them and reads what a test
 * printer received, and checks the errors raised when something they need is absent.
 */
import { describe, expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { auditTrail, expectRefusal } from "#dev/testing/testOrders.ts";
import { connectTestPrinter } from "#dev/testing/testPrinting.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { DAY_MS, HOUR_MS } from "#src/lib/dates.ts";
import {
  createPrinter,
  deletePrinter,
  loadBranchBluetoothPrinters,
  loadPrinterAdminState,
  updatePrinter,
} from "./printerAdmin.ts";
import { resolvePrinterForQueuedJob } from "./printerRouting.ts";
import { processPendingPrintJobs } from "./printJobAgent.ts";
import { loadLocalPrintLogo, saveLocalPrintLogo } from "./printLogoStore.ts";
import { queueKitchenSampleTicket, queuePrinterTestPage, queueReceiptSampleTicket } from "./testPrints.ts";
import { upsertLocalTicketSettings } from "./ticketSettingsStore.ts";

const BY_MANAGER = { authorizedByUserId: "user_manager" };
/**
 * Most values here are meant to be corrected on saving: the padded name and address, the missing
 * port, a paper width of 0, a line of 200 characters, and a preparation area that a cashier's
 * printer does not keep.
 */
const NEW_PRINTER = {
  id: "printer_new",
  branchId: "branch_centro",
  name: " Alta ",
  station: "cashier",
  preparationAreaId: "area_bar",
  connection: "lan",
  address: " 192.168.1.40 ",
  paperWidthMm: 0,
  charsPerLine: 200,
  ...BY_MANAGER,
} as const;

describe("printer administration", () => {
  it("creates, changes and deletes a printer, each time on the record", async () => {
    const db = await createTestRestaurant();
    await expectAllOrNothing(db, () => createPrinter(db, NEW_PRINTER));
    expect((await loadPrinterAdminState(db))?.printers[0]).toMatchObject({
      name: "Alta",
      branchName: "Centro",
      preparationAreaId: null,
      address: "192.168.1.40:9100",
      paperWidthMm: 80,
      charsPerLine: 96,
    });
    // Saving the printer is enough for a queued account ticket of its branch to be routed to it.
    expect(await resolvePrinterForQueuedJob(db, { branchId: "branch_centro", type: "account_ticket" })).toBe(
      "printer_new",
    );

    const address = "AA:BB:CC:DD:EE:FF";
    // The same preparation area is sent again, but at the bar station it is kept, as the metadata
    // of the deletion shows further down.
    await updatePrinter(db, "printer_new", {
      ...NEW_PRINTER,
      station: "bar",
      connection: "bluetooth",
      address,
    });
    expect(await loadBranchBluetoothPrinters(db, "branch_centro")).toEqual([
      { id: "printer_new", name: "Alta", station: "bar", address },
    ]);

    // Queued before the deletion, so that a job exists which points to the printer about to go.
    await queuePrinterTestPage(db, "printer_new");
    await deletePrinter(db, "printer_new", BY_MANAGER);
    // The job outlives its printer: the link and the name become null, while the payload still
    // holds the old id.
    expect((await loadPrinterAdminState(db))?.jobs).toMatchObject([
      { printerId: null, printerName: null, payload: { printerId: "printer_new" } },
    ]);
    // The trail records the 200 characters that were asked for, not the 96 that were stored. The
    // arrays must match in length, so the test page adds no entry of its own.
    expect(await auditTrail(db)).toMatchObject([
      { action: "print.printer.configured", reason: "Alta de impresora", metadata: { charsPerLine: 200 } },
      { action: "print.printer.configured", reason: "Cambio de configuración de impresora" },
      {
        action: "print.printer.deleted",
        reason: "Eliminacion de impresora",
        metadata: { preparationAreaId: "area_bar", address },
      },
    ]);
  });

  it("lists the 80 newest jobs, and a day's unprinted ones however many were printed since", async () => {
    const db = await createTestRestaurant();
    const job = (id: string, status: string, ageMs: number) =>
      seedRows(db, "print_jobs", {
        id,
        status,
        type: "kitchen_ticket",
        payload: "{}",
        created_at: new Date(Date.now() - ageMs).toISOString(),
      });
    // Unprinted, but older than a day, so it must not be listed.
    await job("failed_last_week", "error", 7 * DAY_MS);
    await job("failed_today", "error", 3 * HOUR_MS);
    // Within the day, but printed and older than 80 others, so it must drop out as well.
    await job("printed_today", "printed", 2 * HOUR_MS);
    // Ages are in milliseconds and count down, so each job is newer than the one before it however
    // slowly the loop runs.
    for (let age = 80; age > 0; age -= 1) await job(`printed_${age}`, "printed", age);

    const listed = (await loadPrinterAdminState(db))?.jobs.map(({ id }) => id) ?? [];
    // The 80 newest fill places 0 to 79, and the failed job of three hours ago follows as the
    // 81st. The other two of the 83 jobs are absent.
    expect([listed.length, listed[0], listed[79], listed[80]]).toEqual([
      81,
      "printed_1",
      "printed_80",
      "failed_today",
    ]);
  });

  it("refuses a cashier, an unknown branch and an unknown printer", async () => {
    const db = await createTestRestaurant();
    const byCashier = { authorizedByUserId: "user_cashier" };
    const notAllowed = "Esta acción requiere autorización de Propietario, Administrador o Gerente.";
    await expectRefusal(db, () => createPrinter(db, { ...NEW_PRINTER, ...byCashier }), notAllowed);
    await expectRefusal(db, () => deletePrinter(db, "printer_cashier", byCashier), notAllowed);
    // The manager's authorization is valid from here on, so these refusals come from the unknown
    // ids alone.
    await expectRefusal(
      db,
      () => createPrinter(db, { ...NEW_PRINTER, branchId: "x" }),
      "La sucursal no existe.",
    );
    await expectRefusal(db, () => updatePrinter(db, "x", NEW_PRINTER), "La impresora no existe.");
    await expectRefusal(db, () => deletePrinter(db, "x", BY_MANAGER), "La impresora no existe.");
  });
});

describe("test prints", () => {
  it("come out under the settings and logo of their own area or branch", async () => {
    const db = await createTestRestaurant();
    const printer = await connectTestPrinter(db);
    await saveLocalPrintLogo(db, "org_test", {
      version: "1",
      rasters: { 576: { width: 8, height: 1, data: "/w==" } },
    });
    // The footer is set on the area and the logo on the branch, so each sample shows whose
    // settings it was printed under.
    await upsertLocalTicketSettings(db, "preparation_area", "area_kitchen", {
      comanda: { footerText: "Del area" },
    });
    await upsertLocalTicketSettings(db, "branch", "branch_centro", { receipt: { showLogo: true } });
    await queuePrinterTestPage(db, "printer_kitchen");
    await queueKitchenSampleTicket(db, "area_kitchen");
    await queueReceiptSampleTicket(db, "branch_centro");

    // One run prints all three samples, being fewer than its default limit of 10.
    await processPendingPrintJobs(db);
    // The texts are expected in the order of queueing. The s flag lets the dots of the last two
    // patterns cross line breaks, whereas the first spells out each one.
    expect(await printer.texts()).toEqual([
      expect.stringMatching(/^PRUEBA DE IMPRESION\nLa Prueba\nCentro\nCocina\n/),
      expect.stringMatching(/^COCINA.*PRUEBA - Mesa 12.*\+ Salsa roja.*Orden PRUEBA\nDel area/s),
      expect.stringMatching(/^\[image 8x1\].*TOTAL: +\$175\.00.*PAGO: EFECTIVO/s),
    ]);
    await saveLocalPrintLogo(db, "org_test", null);
    expect(await loadLocalPrintLogo(db, "org_test")).toBeNull();
  });

  it("follow a printer that was registered again at its new address, as real tickets do", async () => {
    const db = await createTestRestaurant();
    await createPrinter(db, { ...NEW_PRINTER, name: "caja" });
    await queueReceiptSampleTicket(db, "branch_centro");
    // Nothing is printed here: the printer is already chosen when the sample is queued.
    expect(await db.getAllAsync("SELECT printer_id FROM print_jobs")).toEqual([
      { printer_id: NEW_PRINTER.id },
    ]);
  });

  it("say what this device lacks", async () => {
    // A database without a restaurant is reported first, although the printer does not exist there
    // either.
    await expect(queuePrinterTestPage(await createTestDatabase(), "x")).rejects.toThrow(
      "No hay restaurante local",
    );
    const db = await createTestRestaurant({ printers: [] });
    await expect(queuePrinterTestPage(db, "x")).rejects.toThrow("La impresora no existe.");
    // An unknown area and a known one without a printer fail with different messages, and the
    // second names the area. The branch checks below make the same distinction.
    await expect(queueKitchenSampleTicket(db, "x")).rejects.toThrow("Esta estación todavía no está");
    await expect(queueKitchenSampleTicket(db, "area_bar")).rejects.toThrow(
      "Barra no tiene una impresora configurada",
    );
    await expect(queueReceiptSampleTicket(db, "x")).rejects.toThrow("Esta sucursal todavía no está");
    await expect(queueReceiptSampleTicket(db, "branch_centro")).rejects.toThrow(
      "Centro no tiene una impresora de caja",
    );
  });
});
