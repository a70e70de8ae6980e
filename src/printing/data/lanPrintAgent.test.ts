/*
 * Drives the print agent's tick against a demo server and a test printer, then its timer against a
 * poll that the test controls. Where a job is needed it is queued on the server, and the tick's
 * result is compared with the job record and the paper. The sessions are shared module state, so
 * setUp signs in a cashier first; without one a tick only skips.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import type { Json } from "#dev/server/http/input.ts";
import { queueAgentJob } from "#dev/server/routes/printAgent.ts";
import { startDemoServer } from "#dev/testing/syncedDevices.ts";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { connectTestPrinter } from "#dev/testing/testPrinting.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { DEFAULT_AGENT_DEPS, runAgentTick, startLanPrintAgent, stopLanPrintAgent } from "./lanPrintAgent.ts";

const POLL = "POST /v1/print/agent/poll";
const ACK = "POST /v1/print/agent/ack";
const PAYLOAD = { lines: [{ name: "Tacos", quantity: 2 }] };

const tick = () => runAgentTick(DEFAULT_AGENT_DEPS);

async function setUp() {
  const server = await startDemoServer();
  const printer = await connectTestPrinter(await createTestDatabase());
  signInAs("cashier");
  setCurrentBackendSession(
    server.issueSession({ organizationId: DEMO.organizationId, userId: DEMO_STAFF.cashier.id }),
  );
  // Returns the server's own record of the job, so a test sees its status change and can edit its
  // lease. Content is spread last: an explicit undefined replaces the default payload.
  const queue = (content?: Json) =>
    queueAgentJob(server.organization(DEMO.organizationId), DEMO.branchId, {
      printerAddress: printer.address,
      payload: PAYLOAD,
      ...content,
    });
  return { server, printer, queue };
}

function fakeTimers(...toFake: ("setTimeout" | "clearTimeout" | "setInterval" | "clearInterval")[]) {
  vi.useFakeTimers({ toFake });
  onTestFinished(() => void vi.useRealTimers());
}

describe("a tick", () => {
  it("prints the server's job, making the best of whatever it holds", async () => {
    const { printer, queue } = await setUp();
    // Quantity 2.7 is cut to 2 and the string "3" counts as 1. Names are trimmed; the blank name,
    // the null line and the modifier named 5 are dropped.
    const lines = [
      { name: " Tacos ", quantity: 2.7, modifiers: [{ name: " Queso " }, { name: 5 }] },
      { name: " " },
      null,
      { name: "Agua", quantity: "3", notes: "Sin hielo" },
    ];
    const job = queue({
      charsPerLine: 24,
      restaurantName: "El Trompo",
      branchName: "Centro",
      logo: { width: 8, height: 9, data: "/w==" },
      ticketSettings: { showRestaurantName: true, cut: "partial", copies: 99 },
      payload: { title: "Barra fría", customerName: "Ana", placedAtIso: "ayer", note: "Tocar", lines },
    });

    expect([await tick(), await tick()]).toEqual(["printed", "empty"]);
    expect(job.status).toBe("printed");
    expect((await printer.texts()).map((text) => text.replace(/-{24}/g, "-").replaceAll("\n", "|"))).toEqual([
      "BARRA FRIA|El Trompo|PEDIDO EN LINEA||Cliente: Ana|ayer|-|2 x Tacos|  + Queso|1 x Agua|  Nota: Sin hielo|-|Nota del pedido: Tocar|-|Orden ONLINE|||||[partial cut]",
    ]);
  });

  // The empty address is refused before printing. The other two fail inside printOnce's try, which
  // gives both the same code.
  it.each([
    [{ printerAddress: "" }, "NO_PRINTER"],
    [{ printerAddress: "Caja USB" }, "EX_BADPORT"],
    [{ payload: undefined }, "EX_BADPORT"],
  ])("acknowledges a job with %j as %s", async (content, code) => {
    const job = (await setUp()).queue(content);
    expect(await tick()).toBe("error");
    expect(job).toMatchObject({ status: "failed", code });
  });

  it("polls only for an active cashier with a server session", async () => {
    const { server } = await setUp();
    expect(await runAgentTick({ ...DEFAULT_AGENT_DEPS, isActive: () => false })).toBe("skipped");
    signInAs("manager");
    expect(await tick()).toBe("skipped");
    // Signed in as cashier again, so that the missing server session is the one reason left to
    // skip.
    signInAs("cashier");
    clearCurrentBackendSession();
    expect(await tick()).toBe("skipped");
    expect(server.requests).toEqual([]);
  });

  it("does not print again a job whose acknowledgement was lost or refused", async () => {
    const { server, printer, queue } = await setUp();
    const job = queue();
    server.faults.drop(ACK);
    // The ticket is already on paper when the acknowledgement is lost, so the agent remembers the
    // job's id although the tick rejects.
    await expect(tick()).rejects.toThrow();
    expect(await tick(), "while the lease lasts").toBe("empty");

    // An expired lease makes the server hand the job out again, and the remembered id skips the
    // printing. The 503 counts as not accepted, so the id stays remembered for the next round.
    job.lease = { expiresAt: new Date(0).toISOString() };
    server.faults.fail(ACK, { status: 503 });
    expect([await tick(), job.status]).toEqual(["printed", "queued"]);

    job.lease = null;
    expect([await tick(), job.status]).toEqual(["printed", "printed"]);
    expect(await printer.tickets()).toHaveLength(1);
  });

  it.each([POLL, ACK])("gives up on a hung %s", async (call) => {
    const { server, queue } = await setUp();
    queue();
    const { reached } = server.faults.hang(call);
    fakeTimers("setTimeout", "clearTimeout");
    // Attached before the clock moves, so that the rejection already has a handler when it comes.
    const failure = expect(tick()).rejects.toThrow("tardó demasiado");
    await reached;
    await vi.advanceTimersByTimeAsync(10_000);
    await failure;
  });
});

it("ticks every four seconds and never twice at once, even across a restart", async () => {
  await setUp();
  fakeTimers("setInterval", "clearInterval");
  onTestFinished(stopLanPrintAgent);
  const slowPoll = Promise.withResolvers<null>();
  const poll = vi.fn(async () => null).mockReturnValueOnce(slowPoll.promise);
  const start = () => startLanPrintAgent({ ...DEFAULT_AGENT_DEPS, poll });
  const pollsAfter = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return poll.mock.calls.length;
  };

  start();
  expect([await pollsAfter(3999), await pollsAfter(1)]).toEqual([0, 1]);
  stopLanPrintAgent();
  start();
  start();
  // The busy flag outlives the stop: both intervals that fall in these 8000 ms skip while the
  // first poll hangs.
  expect(await pollsAfter(8000)).toBe(1);
  slowPoll.reject(new Error("offline"));
  expect(await pollsAfter(4000)).toBe(2);
  stopLanPrintAgent();
  // Had the second start made a timer of its own, stop could not have cleared both, and the count
  // would rise.
  expect(await pollsAfter(8000)).toBe(2);
});
