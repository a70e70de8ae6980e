/*
 * Runs the print queue end to end: orders are sent, edited or cancelled in a test database, the
 * agent processes the jobs they leave, and the tests compare the paper with the job rows. The
 * cases cover what a kitchen ticket says, how concurrent runs share jobs and printers, how jobs
 * expire, fail and are requeued, and what one chosen job reports. Results are often compared by
 * position, so the order in which a test creates its jobs matters.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { seedRows } from "#dev/testing/seedRows.ts";
import { INJECTED_FAILURE } from "#dev/testing/testDatabase.ts";
import {
  auditTrail,
  COMBO_WITH_BEER,
  expectRefusal,
  rowsOf,
  sendOrder,
  TACOS_WITH_CHEESE,
  takeOrder,
} from "#dev/testing/testOrders.ts";
import { createPrintingRestaurant } from "#dev/testing/testPrinting.ts";
import { buildPublicOrderNote } from "#src/customers/rules/publicOrderNote.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { cancelOrderLineWithReason } from "#src/orders/data/lines/lineCancellation.ts";
import { correctOrderLine } from "#src/orders/data/lines/lineCorrection.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import type { PrintJobRow } from "../rules/jobs/printJobs.ts";
import { processNextPrintJob, processPendingPrintJobs, processPrintJob } from "./printJobAgent.ts";
import { requeuePrintJob } from "./printQueue.ts";
import { queuePrinterTestPage } from "./testPrints.ts";

const BY_MANAGER = { authorizedByUserId: "user_manager", reason: "Lo pidió el cliente" };
const TABLE = { tableId: "table_1" };

const jobsOf = (db: SqlHandle) => rowsOf<PrintJobRow>(db, "print_jobs");
const statusesOf = async (db: SqlHandle) => (await jobsOf(db)).map(({ status }) => status);
/**
 * Keeps the dish lines, such as "2 x Tacos", and their indented "+" extras. Notes, headers and
 * rules are left out, and a ticket without dishes gives an empty list.
 */
const dishesOn = (ticket: string) => ticket.match(/^(\d+ x | {2}\+ ).*/gm) ?? [];

/**
 * Fakes Date alone, so real timers and input or output go on working. Time stands still until the
 * returned function moves it by some minutes.
 */
function freezeClock() {
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  return (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE_MS);
}

describe("kitchen tickets", () => {
  it("carry the lines of their own send, area and course, in the kitchen's names, and no draft", async () => {
    const wait = freezeClock();
    const { db, printer } = await createPrintingRestaurant();
    await updateById(db, "menu_items", "item_beer", { kitchen_name: "CHELA" });
    // One send makes three jobs: tacos and combo together, the flan in a job of its own, and the
    // beer for the bar.
    await sendOrder(db, TABLE, TACOS_WITH_CHEESE, COMBO_WITH_BEER, "item_flan", "item_beer");
    // Gives the second send a later created_at than the first.
    wait(1);
    await sendOrder(db, TABLE, "item_soup_small");
    // Taken but not sent: this is the draft that must not show up on paper.
    await takeOrder(db, TABLE, "item_soup_large");

    expect(await processPendingPrintJobs(db)).toEqual({
      status: "completed",
      processed: 3,
      printed: 3,
      errors: [],
    });
    // The combo's drink prints under the beer's kitchen name, and the large soup is missing
    // because it was never sent.
    expect((await printer.texts()).map(dishesOn)).toEqual([
      ["1 x Tacos", "  + Queso", "1 x Combo", "  + Bebida: CHELA"],
      ["1 x Flan"],
      ["1 x Sopa chica"],
    ]);
    // The bar has no printer: its job waits until it expires.
    expect(await statusesOf(db)).toEqual(["printed", "printed", "pending", "printed"]);
  });

  it("say what an online customer wrote for every dish", async () => {
    const { db, printer } = await createPrintingRestaurant();
    await sendOrder(db, TABLE, "item_tacos", "item_soup_small");
    // Written after the send, yet expected on paper: the ticket takes its notes from the order at
    // print time, not from the queued job.
    await db.runAsync("UPDATE order_lines SET notes = 'Sin sal' WHERE name = 'Tacos'");
    // The built note also holds an id and the customer's name; the ticket is expected to show just
    // "Alergia".
    await db.runAsync("UPDATE orders SET note = ?", buildPublicOrderNote("po_1", "Ana", "Alergia"));
    await processPendingPrintJobs(db);
    expect(await printer.texts()).toEqual([
      expect.stringMatching(/1 x Tacos\n {2}Nota: Sin sal\n1 x Sopa chica\n-+\nNota del pedido: Alergia\n/),
    ]);
  });

  it("announce corrections and cancellations, and fail once nothing is left to cook", async () => {
    const { db, printer } = await createPrintingRestaurant();
    const { lineId } = await sendOrder(db, TABLE, TACOS_WITH_CHEESE, "item_soup_small");
    await processPendingPrintJobs(db);
    await correctOrderLine(db, { lineId, quantity: 3, ...BY_MANAGER });
    // Printing between the two corrections lets the first notice go out while the dish is still
    // active, with quantity 3.
    await processPendingPrintJobs(db);
    await correctOrderLine(db, { lineId, quantity: 2, ...BY_MANAGER });
    // No run happens between this and the correction to 2. When that correction's turn comes its
    // line is already cancelled, so it fails, while the cancellation prints with the last
    // quantity, 2.
    await cancelOrderLineWithReason(db, { lineId, wasPrepared: false, ...BY_MANAGER });

    const { errors } = await processPendingPrintJobs(db);
    expect(errors).toMatchObject([{ error: "No hay productos activos para imprimir la comanda." }]);
    // Skips the original ticket. The s flag lets the dots run across line breaks, and the dash
    // closing each pattern proves that no other dish follows.
    expect((await printer.texts()).slice(1)).toEqual([
      expect.stringMatching(
        /^\*\*\* CAMBIO.*NO PREPARES UNO NUEVO\..*Motivo: Lo pidio el cliente.*QUEDA ASI:\n3 x Tacos\n {2}\+ Queso\n-/s,
      ),
      expect.stringMatching(/^\*\*\* CANCELADO.*SE CANCELA:\n2 x Tacos\n {2}\+ Queso\n-/s),
    ]);
  });

  it("word a notice so that the cook knows the dish, alone", async () => {
    const { db, printer } = await createPrintingRestaurant();
    // Sets the first combo apart from the second by its drink, so a notice about the wrong line
    // would say beer instead of water.
    const comboSelections = [{ groupId: "combo_drink", optionId: "option_water" }];
    const { lineIds } = await sendOrder(
      db,
      TABLE,
      TACOS_WITH_CHEESE,
      { ...COMBO_WITH_BEER, comboSelections },
      TACOS_WITH_CHEESE,
      COMBO_WITH_BEER,
    );
    // The first two ids follow the order of the items sent: the first tacos and the combo with
    // water.
    const [tacos = "", combo = ""] = lineIds;
    await correctOrderLine(db, { lineId: tacos, quantity: 2, ...BY_MANAGER });
    await cancelOrderLineWithReason(db, { lineId: combo, wasPrepared: false, ...BY_MANAGER });
    await processPendingPrintJobs(db);
    // The run prints the ordinary ticket as well. Notices are told apart by their leading
    // asterisks.
    expect((await printer.texts()).filter((text) => text.startsWith("***"))).toEqual([
      expect.stringMatching(/QUEDA ASI:\n2 x Tacos\n {2}\+ Queso\n-/),
      expect.stringMatching(/SE CANCELA:\n1 x Combo\n {2}\+ Bebida: Agua\n-/),
    ]);
  });

  it("reach the printer exactly once under concurrent runs, requeues and a printer that comes and goes", async () => {
    const wait = freezeClock();
    const { db, printer } = await createPrintingRestaurant();
    const failedJobs = async () => (await jobsOf(db)).filter(({ status }) => status === "error");
    // Three overlapping runs, with and without a type filter. Each round starts them twice, once
    // beside the requeues and once after the send, to make them compete for the same jobs.
    const runFromEverywhere = () =>
      Promise.all([
        processPendingPrintJobs(db),
        processPendingPrintJobs(db, { types: ["kitchen_ticket"] }),
        processNextPrintJob(db),
      ]);
    const printedDishes = async () => (await printer.texts()).flatMap(dishesOn).sort();
    const dishes = (...quantities: number[]) => quantities.map((quantity) => `${quantity} x Tacos`);

    // The quantity identifies the round on paper. The printer is on in odd rounds and off in even
    // ones: round 2 fails, round 3 requeues it and prints 2 and 3, and so on, until round 6 fails
    // with no round after it.
    for (let quantity = 1; quantity <= 6; quantity++) {
      wait(1);
      await (quantity % 2 === 0 ? printer.stop() : printer.start());
      // Started here without waiting, so the requeues race with the runs below.
      const requeues = (await failedJobs()).map(({ id }) => requeuePrintJob(db, id, BY_MANAGER));
      const send = sendOrder(db, TABLE, { menuItemId: "item_tacos", quantity });
      await Promise.all([...requeues, runFromEverywhere(), send.then(runFromEverywhere)]);
    }
    expect(await printedDishes()).toEqual(dishes(1, 2, 3, 4, 5));
    // One attempt, although six runs were started while the printer was off: a refused job is not
    // taken again by itself.
    expect(await failedJobs()).toMatchObject([
      { attempts: 1, last_error: expect.stringContaining("ECONNREFUSED") },
    ]);
  });
});

describe("a printer that does not answer", () => {
  /** Each has an address of its own, and the kitchen's keeps its tickets until it is told how they fare. */
  async function withSilentKitchen() {
    const { db } = await createPrintingRestaurant();
    await seedRows(db, "printers", { id: "printer_bar", station: "bar", preparation_area_id: "area_bar" });
    for (const [index, id] of ["printer_kitchen", "printer_cashier", "printer_bar"].entries()) {
      await updateById(db, "printers", id, { connection: "lan", address: `10.0.0.${index}` });
    }
    const answer = Promise.withResolvers<void>();
    // Tickets for the kitchen's address hang until the test settles the answer. The other
    // addresses succeed at once.
    const printTcp = vi.spyOn(db.host.bridge.printers, "printTcp").mockImplementation(async (host) => {
      if (host === "10.0.0.0") await answer.promise;
    });
    return { db, answer, printTcp };
  }

  it("is tried once, holds nobody else up, and fails all that waits for it", async () => {
    const { db, answer, printTcp } = await withSilentKitchen();
    await sendOrder(db, TABLE, "item_tacos", "item_beer", "item_flan");
    // Not awaited: this run stays stuck on the kitchen's first ticket while the second order, the
    // second run and the test page go ahead.
    const firstRun = processPendingPrintJobs(db);
    await sendOrder(db, { tableId: "table_2" }, "item_tacos", "item_beer");
    const secondRun = processPendingPrintJobs(db);
    const receipt = await queuePrinterTestPage(db, "printer_cashier");

    expect(await processPrintJob(db, receipt)).toMatchObject({ status: "printed" });
    // Grouped as first order, second order, test page. Both bar tickets and the page are out, and
    // the kitchen has one job in hand and two waiting. Polling is needed because the runs are
    // still working in the background.
    await expect
      .poll(() => statusesOf(db))
      .toEqual([...["retrying", "printed", "pending"], ...["pending", "printed"], "printed"]);
    answer.reject(new Error("Apagada"));
    // The run that held the kitchen printer reports its three failures, including the ticket sent
    // after it began. The second run reports none, so no failure is counted twice.
    expect((await Promise.all([firstRun, secondRun])).map(({ errors }) => errors)).toMatchObject([
      Array(3).fill({ error: "Apagada" }),
      [],
    ]);
    const failed = { status: "error", last_error: "Apagada" };
    // Only the first kitchen job was really tried. The two behind it fail with zero attempts,
    // which spares a wait for each at a dead printer.
    expect(await jobsOf(db)).toMatchObject([
      { ...failed, attempts: 1 },
      { status: "printed" },
      { ...failed, attempts: 0 },
      { ...failed, attempts: 0 },
      { status: "printed" },
      { status: "printed" },
    ]);

    // What was said in person must not be cooked again from paper.
    printTcp.mockResolvedValue();
    // The printer answers again, but failed jobs stay failed until someone requeues them.
    expect(await processPendingPrintJobs(db)).toMatchObject({ status: "idle" });
  });
});

describe("the queue", () => {
  it("honours type and limit, and takes again a job that a reload interrupted", async () => {
    const { db } = await createPrintingRestaurant();
    await sendOrder(db, TABLE, "item_tacos");
    for (let count = 0; count < 3; count++) await queuePrinterTestPage(db, "printer_cashier");
    // The state a reload leaves behind: jobs taken once and never finished.
    await db.runAsync("UPDATE print_jobs SET status = 'retrying', attempts = 1");

    expect(await processPendingPrintJobs(db, { limit: 0 })).toMatchObject({ status: "idle" });
    // The limit is cut to 2, so the third test page stays as it was, and the type filter leaves
    // the kitchen ticket alone. Each page printed here counts a second attempt.
    await processPendingPrintJobs(db, { types: ["test_page"], limit: 2.7 });
    expect((await jobsOf(db)).map(({ status, attempts }) => `${status} ${attempts}`)).toEqual([
      "retrying 1",
      "printed 2",
      "printed 2",
      "retrying 1",
    ]);
  });

  it("expires old jobs of every type, counting a requeued one's age from its requeue", async () => {
    const wait = freezeClock();
    const { db, printer } = await createPrintingRestaurant();
    await sendOrder(db, TABLE, "item_tacos", "item_flan");
    const [tacosJob = "", flanJob = ""] = (await jobsOf(db)).map(({ id }) => id);
    wait(31);
    // The filter names a type that has no jobs here, and both kitchen tickets expire all the same:
    // expiry ignores the filter.
    await processPendingPrintJobs(db, { types: ["test_page"] });
    expect(await jobsOf(db)).toMatchObject(
      Array(2).fill({ status: "expired", last_error: "Expirado: trabajo rezagado" }),
    );

    // The flan is requeued at minute 31 and the tacos at minute 33. At minute 62 they have waited
    // 31 and 29 minutes, so the flan expires and the tacos print.
    await requeuePrintJob(db, flanJob, BY_MANAGER);
    wait(2);
    await requeuePrintJob(db, tacosJob, BY_MANAGER);
    wait(29);
    await processPendingPrintJobs(db);
    expect(await statusesOf(db)).toEqual(["printed", "expired"]);
    expect((await printer.texts()).map(dishesOn)).toEqual([["1 x Tacos"]]);
  });

  it("is requeued only by a manager, on the record", async () => {
    const { db } = await createPrintingRestaurant();
    const jobId = await queuePrinterTestPage(db, "printer_cashier");
    // Prints the page first, so what follows requeues a job that had already succeeded.
    await processNextPrintJob(db);
    await expectRefusal(
      db,
      () => requeuePrintJob(db, "gone", BY_MANAGER),
      "El trabajo de impresión no existe.",
    );
    await expectRefusal(
      db,
      () => requeuePrintJob(db, jobId, { authorizedByUserId: "user_cashier" }),
      "Esta acción requiere autorización de Propietario, Administrador o Gerente.",
    );

    // A blank reason is accepted and recorded as the default text. The attempt count survives the
    // requeue.
    await requeuePrintJob(db, jobId, { ...BY_MANAGER, reason: " " });
    expect(await jobsOf(db)).toMatchObject([{ status: "pending", attempts: 1 }]);
    expect(await auditTrail(db)).toEqual([
      {
        action: "print.job.requeued",
        actor: "user_manager",
        reason: "Reintento de impresión",
        metadata: { orderId: null, type: "test_page", previousStatus: "printed", attempts: 1 },
      },
    ]);
  });

  it("retries an order's ticket at a printer that was registered again, and leaves a test page with its own", async () => {
    const { db } = await createPrintingRestaurant();
    await sendOrder(db, TABLE, "item_tacos");
    await queuePrinterTestPage(db, "printer_kitchen");
    const kitchen = { station: "kitchen", preparation_area_id: "area_kitchen", connection: "lan" };
    // Serves the same station and area as the existing kitchen printer, under another id and
    // address.
    await seedRows(db, "printers", {
      ...kitchen,
      id: "printer_new",
      name: "cocina",
      address: "10.0.0.9:9100",
    });

    for (const { id } of await jobsOf(db)) await requeuePrintJob(db, id, BY_MANAGER);
    // The order's ticket moves to the new printer, while the test page stays, since it is about
    // one particular device.
    expect((await jobsOf(db)).map((job) => job.printer_id)).toEqual(["printer_new", "printer_kitchen"]);
  });

  it("is never stopped by a damaged payload, settings document or logo", async () => {
    const { db, printer } = await createPrintingRestaurant();
    const { orderId } = await sendOrder(db, TABLE, "item_tacos");
    await seedRows(db, "ticket_settings", {
      scope_type: "organization",
      scope_id: "org_test",
      settings_json: "{broken",
    });
    // Reading the logo now throws, and the ticket must go out without it.
    await db.execAsync("DROP TABLE print_logo");
    const job = {
      printer_id: "printer_kitchen",
      order_id: orderId,
      type: "kitchen_ticket",
      status: "pending",
      created_at: new Date().toISOString(),
    };
    // The rows share one created_at, so they are taken in insertion order, which is the order of
    // the errors below.
    await seedRows(
      db,
      "print_jobs",
      { ...job, id: "a", payload: "{broken" },
      {
        ...job,
        id: "b",
        payload: '{"station":"bar","cancellation":{"orderLineId":"x","name":"Flan","quantity":0}}',
      },
      { ...job, id: "c", type: "account_ticket", order_id: null },
      { ...job, id: "d", type: "cash_cut" },
      { ...job, id: "e", type: "test_page", payload: "[1]" },
    );

    // Six jobs: the real ticket and five damaged ones. The real ticket prints, and so does "e",
    // whose array payload does no harm to a test page. Each failure is recorded and the run moves
    // on.
    expect(await processPendingPrintJobs(db)).toEqual({
      status: "partial_error",
      processed: 6,
      printed: 2,
      errors: [
        { jobId: "a", error: "No hay area de preparacion para imprimir la comanda." },
        { jobId: "b", error: "No hay productos activos para imprimir la comanda." },
        { jobId: "c", error: "No hay datos de orden para imprimir el ticket." },
        { jobId: "d", error: "Tipo de impresion no soportado." },
      ],
    });
    expect(await printer.tickets()).toHaveLength(2);
  });

  it("passes on a database failure while taking a job, and records one while marking it", async () => {
    const { db } = await createPrintingRestaurant();
    const jobId = await queuePrinterTestPage(db, "printer_cashier");
    // Fails the statement that takes the job. Nothing has been taken yet, so the error goes to the
    // caller.
    db.failStatement(/attempts \+ 1/);
    await expect(processNextPrintJob(db)).rejects.toThrow(INJECTED_FAILURE);
    // Fails the statement that marks the result. By then the job is taken, so the error is stored
    // on it and returned instead of thrown.
    db.failStatement(/SET status = \?/);
    expect(await processNextPrintJob(db)).toMatchObject({ status: "error", jobId, error: INJECTED_FAILURE });
    expect(await statusesOf(db)).toEqual(["error"]);
  });

  it("finds its work without reading the restaurant's history", async () => {
    const { db } = await createPrintingRestaurant();
    await sendOrder(db, TABLE, TACOS_WITH_CHEESE);
    // Empties the record in place, so that only the statements of the run below are examined.
    db.statements.length = 0;
    await processPendingPrintJobs(db, { types: ["kitchen_ticket"] });

    // Walks a copy, because the EXPLAIN queries run on the same db whose statements are being
    // recorded.
    for (const sql of [...db.statements]) {
      // One null for each placeholder, as the plan is wanted and not the rows.
      const params = Array.from(sql.matchAll(/\?/g), () => null);
      const plan = await db.getAllAsync<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, params);
      // AUTOMATIC marks an index that SQLite builds for a single query, which means reading the
      // whole table just as a scan does.
      const scans = plan.map(({ detail }) => detail).filter((step) => /^SCAN|AUTOMATIC/.test(step));
      expect(
        scans.filter((step) => !/json_each|idx_print_jobs_waiting/.test(step)),
        sql,
      ).toEqual([]);
    }
  });
});

describe("printing one given job", () => {
  it("passes over older jobs, another printer's test page included", async () => {
    const { db, printer } = await createPrintingRestaurant();
    await queuePrinterTestPage(db, "printer_kitchen");
    const jobId = await queuePrinterTestPage(db, "printer_cashier");

    expect(await processPrintJob(db, jobId)).toEqual({ status: "printed", jobId });
    // The older page stays pending: asking for one job does not print the rest of the queue.
    expect(await statusesOf(db)).toEqual(["pending", "printed"]);
    expect(await printer.texts()).toHaveLength(1);
  });

  it.each(["printed", "error"])("reports %s when another run took it first", async (status) => {
    const { db, printer } = await createPrintingRestaurant();
    if (status === "error") await printer.stop();
    const jobId = await queuePrinterTestPage(db, "printer_cashier");

    // Both calls want the same job and the first one takes it. The second must report that outcome
    // instead of printing again or finding nothing.
    const [first, own] = await Promise.all([processNextPrintJob(db), processPrintJob(db, jobId)]);
    expect(first.status).toBe(status);
    expect(first).toMatchObject(own);
    // A single attempt shows that the two calls shared one print.
    expect(await jobsOf(db)).toMatchObject([{ attempts: 1 }]);
  });
});
