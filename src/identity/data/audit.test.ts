/*
 * Checks the audit trail from insertion through loading, filtering and CSV export against a test
 * restaurant's database. Each test builds its own database, so no events carry over. Most start
 * from one shared draft and override just the fields that matter to them.
 */
import { expect, test } from "vitest";
import { createTestRestaurant, TEST_SCOPE, testUser } from "#dev/testing/testRestaurant.ts";
import { buildAuditCsv } from "../rules/audit/auditCsv.ts";
import type { AuditEventDraft } from "../rules/audit/auditEvent.ts";
import { type AuditFilters, filterAuditEvents } from "../rules/audit/auditFilter.ts";
import { insertAuditEvent, loadAuditActor, requireAuditActor } from "./audit.ts";
import { loadAuditEvents, recordAuditExport } from "./auditLog.ts";

/**
 * The padded name and reason show the trimming, and the comma forces CSV quoting. The time is half
 * a second before midnight on 10 March in a UTC-6 zone, which the date filters depend on.
 */
const draft: AuditEventDraft = {
  ...TEST_SCOPE,
  actorUserId: "user_manager",
  actorDisplayName: " Marisol ",
  actorRole: "manager",
  action: "order.discount.applied",
  entityType: "order",
  entityId: "order_1",
  reason: " Descuento, cumpleaños ",
  metadata: { amount: 500 },
  createdAt: "2026-03-11T05:59:59.500Z",
};

test("an event is stored tidy and pending, and exported as it was stored", async () => {
  const db = await createTestRestaurant();
  await insertAuditEvent(db, draft);
  const events = await loadAuditEvents(db);

  expect(events).toMatchObject([{ syncStatus: "pending", metadata: { amount: 500 } }]);
  expect(buildAuditCsv(events).split("\n")).toEqual([
    "fecha,sucursal,actor,rol,acción,entidad,motivo,metadata",
    '2026-03-11T05:59:59.500Z,Centro,Marisol,manager,order.discount.applied,order:order_1,"Descuento, cumpleaños","{""amount"":500}"',
  ]);

  // Valid JSON that is not a record: loading must answer an empty record instead of passing the
  // array on or throwing.
  await db.runAsync("UPDATE audit_events SET metadata_json = '[1]'");
  expect((await loadAuditEvents(db))[0]?.metadata).toEqual({});
});

test.each([
  [{ actorDisplayName: " " }, "La auditoria requiere un usuario autorizador."],
  [{ branchId: "" }, "La auditoria requiere organizacion y sucursal."],
  [{ entityId: " " }, "La auditoria requiere una entidad afectada."],
])("an incomplete draft is refused: %o", async (gap, message) => {
  await expect(insertAuditEvent(await createTestRestaurant(), { ...draft, ...gap })).rejects.toThrow(message);
});

// The disabled manager is refused while the admin without a PIN is accepted. A blank id fails in
// both functions but with different messages: one looks it up and finds nobody, the other stops
// before the query.
test("an actor must be active, with or without a PIN", async () => {
  const users = [testUser("manager", { status: "disabled" }), testUser("admin", { pinEnabled: false })];
  const db = await createTestRestaurant({ users });

  expect(await requireAuditActor(db, "user_admin")).toEqual({
    userId: "user_admin",
    displayName: "admin",
    role: "admin",
  });
  await expect(requireAuditActor(db, "user_manager")).rejects.toThrow("no existe o esta bloqueado");
  await expect(loadAuditActor(db, " ")).rejects.toThrow("no existe o esta bloqueado");
  await expect(requireAuditActor(db, " ")).rejects.toThrow("La acción requiere usuario autorizador.");
});

// Both ids appear newest first. An unreadable date such as "ayer" narrows nothing, and "ord"
// matches nothing because a group must be named in full. The expected days hold only where local
// time is UTC-6.
test.each<[AuditFilters, string[]]>([
  [{ actionGroup: "all", actorRole: "all", fromDate: "ayer" }, ["shift_1", "order_1"]],
  [{ toDate: "2026-03-10" }, ["order_1"]],
  [{ fromDate: "2026-03-11" }, ["shift_1"]],
  [{ actionGroup: "cash" }, ["shift_1"]],
  [{ actionGroup: "ord" }, []],
  [{ actorRole: "cashier" }, ["shift_1"]],
  [{ branchId: "branch_roma" }, []],
  [{ query: " CUMPLEAÑOS " }, ["order_1"]],
])("filters keep the right events, with dates as local days: %o", async (filters, entityIds) => {
  const db = await createTestRestaurant();
  await insertAuditEvent(db, draft);
  // Only half a second after the draft, yet on the next local day: 06:00 UTC is midnight at UTC-6.
  // In UTC both events would fall on 11 March.
  const atMidnight = {
    createdAt: "2026-03-11T06:00:00.000Z",
    action: "cash.shift.opened",
    entityId: "shift_1",
  };
  await insertAuditEvent(db, { ...draft, ...atMidnight, actorRole: "cashier", reason: " " });

  expect(filterAuditEvents(await loadAuditEvents(db), filters).map((event) => event.entityId)).toEqual(
    entityIds,
  );
});

// The final match also fixes the length of the list, so it proves that the cashier's refused
// attempt left no event behind.
test("only a manager exports the trail, and that is recorded too", async () => {
  const db = await createTestRestaurant();
  const exported = { filters: { query: "caja" }, exportedCount: 3 };

  await expect(recordAuditExport(db, { ...exported, authorizedByUserId: "user_cashier" })).rejects.toThrow(
    "Gerente",
  );
  await recordAuditExport(db, { ...exported, authorizedByUserId: "user_manager" });
  expect(await loadAuditEvents(db)).toMatchObject([
    { action: "audit.exported", ...TEST_SCOPE, metadata: { query: "caja", exportedCount: 3 } },
  ]);
});
