/*
 * Exercises the in-process server through its controls and over HTTP, then compares what it
 * stored, published or answered. Tests that need data begin with `startDemo`, which seeds the demo
 * restaurant and issues a bearer token; the origin test starts a bare server. Edits go through
 * `server.edit`, whose effect is read back as sequenced records. No server is shared between
 * tests, so changes and injected faults do not leak from one to the next.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "../demo/demoRestaurant.ts";
import { seedDemoRestaurant } from "../demo/seedDemo.ts";
import type { Json } from "./http/input.ts";
import { setPin } from "./organization/employees.ts";
import { call, startTestServer } from "./testClient.ts";

const { organizationId } = DEMO;
/**
 * The same string names the endpoint to `call` and to the fault switches, so both must use this
 * constant.
 */
const REPORT = "POST /v1/support/error-reports";

/**
 * The seed also runs over a state loaded from `stateFile`. The restart test therefore also shows
 * that seeding again does not undo a moved table.
 */
async function startDemo(stateFile?: string) {
  const server = await startTestServer({ stateFile });
  seedDemoRestaurant(server);
  return { server, token: server.issueSession({ organizationId }).accessToken };
}

it("publishes exactly the rows that an edit changed, and retracts removed ones", async () => {
  const { server } = await startDemo();
  // Seeding has already published records, so only those with a higher sequence come from the edit
  // below.
  const before = server.organization(organizationId).sync.sequence;
  server.edit(organizationId, (organization) => {
    const [tacos] = organization.menuItems;
    if (tacos) tacos.price = 9900;
    organization.menuItems = organization.menuItems.filter(({ id }) => id !== demoId("item", "Limonada"));
    organization.tables = organization.tables.filter(({ id }) => id !== demoId("table", "4"));
  });
  const records = server.records(organizationId);
  // `toMatchObject` ignores extra fields within a payload but not extra array elements, so a third
  // published row would fail here.
  expect(records.filter(({ sequence }) => sequence > before).map(({ payload }) => payload)).toMatchObject([
    { id: "item_tacos_al_pastor", price: 9900 },
    { id: "item_limonada", deleted: true },
  ]);
  // The removed table leaves no record at all, while the removed dish stays as a record marked
  // deleted.
  expect(records.map(({ aggregateId }) => aggregateId)).not.toContain("table_4");
});

it("keeps one credential record per employee through a revocation and a new PIN", async () => {
  const { server } = await startDemo();
  const organization = server.organization(organizationId);
  const cashier = organization.users.find(({ id }) => id === DEMO_STAFF.cashier.id) ?? expect.unreachable();
  // A function, so that the records are read afresh after each edit.
  const credentials = () =>
    server.records(organizationId, "user_credential").filter(({ payload }) => payload.userId === cashier.id);

  // `cashier` is the employee object inside the organization, so changing it in place is enough
  // and the callback needs no argument.
  server.edit(organizationId, () => Object.assign(cashier, { credential: null }));
  expect(credentials()).toMatchObject([{ payload: { revoked: true } }]);
  server.edit(organizationId, () => setPin(organization, cashier, "121212", { mustChange: true }));
  // The outer array has one entry, so the new PIN must replace the revoked record rather than add
  // a second.
  expect(credentials().map(({ payload }) => [payload.revoked, payload.mustChange])).toEqual([
    [undefined, true],
  ]);
});

it("carries tokens and a moved table across a restart, alike in workspace and records", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tolmar-server-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const stateFile = join(folder, "server.json");
  const { server, token } = await startDemo(stateFile);
  // The second id names no table in the form of `table_7`, and must not stop the first from
  // moving. The null shape is expected to leave the table square.
  const updates = ["table_7", "deleted"].map((tableId) => ({ tableId, layoutX: 1, layoutY: 2, shape: null }));
  await call(server, "PUT /v1/sync/dining-tables/layout", { token, body: { updates } });

  const restarted = (await startDemo(stateFile)).server;
  // Uses the token issued before the restart, which works only if sessions were saved too.
  const workspace = await call<{ tables: Json[] }>(restarted, "GET /v1/device/workspace", { token });
  const moved = workspace.body.tables.filter(({ id }) => id === "table_7");
  expect(moved).toMatchObject([{ layoutX: 1, layoutY: 2, shape: "square" }]);
  expect(restarted.records(organizationId, "dining_table").at(-1)?.payload).toEqual(moved[0]);
  expect(JSON.stringify(workspace.body)).not.toContain("pinHash");
});

it("fails, drops, loses and holds calls on demand, doing the work only where it says so", async () => {
  const { server, token } = await startDemo();
  const report = (name: string) => call(server, REPORT, { token, body: { name } });
  const received = () => server.organization(organizationId).sections.errorReports;

  server.faults.fail(REPORT, { status: 503, code: "BUSY" });
  // The three faults differ in what the client sees and in whether the report is stored: `fail`
  // answers 503, while `drop` and `loseReply` both look like a broken connection, yet only the
  // lost one was stored.
  expect(await report("failed")).toMatchObject({ status: 503, body: { code: "BUSY" } });
  server.faults.drop(REPORT);
  await expect(report("dropped")).rejects.toThrow("fetch failed");
  server.faults.loseReply(REPORT);
  await expect(report("lost")).rejects.toThrow("fetch failed");

  const hold = server.faults.hang(REPORT);
  const held = report("held");
  // Without this wait the next check could run before the call had arrived, and would prove
  // nothing about holding it.
  await hold.reached;
  expect(received()).toEqual([{ name: "lost" }]);
  hold.release();
  await held;

  await server.stop();
  await expect(report("offline")).rejects.toThrow("fetch failed");
  // The port stays the same, so the address that `call` uses is still good, and the reports in
  // memory are kept.
  await server.start();
  await report("back");
  expect(received()).toEqual([{ name: "lost" }, { name: "held" }, { name: "back" }]);
});

it.each([
  ["http://127.0.0.1:5173", "http://127.0.0.1:5173"],
  ["app://pos", "app://pos"],
  ["https://elsewhere.example", null],
])("answers the probe from %s with the allowed origin %s", async (origin, allowed) => {
  const server = await startTestServer();
  const response = await fetch(server.url, { method: "HEAD", headers: { origin } });
  // `headers.get` gives null for an absent header, which is what an origin that is not allowed
  // must get.
  expect(response.headers.get("access-control-allow-origin")).toBe(allowed);
});
