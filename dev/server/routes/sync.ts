/*
 * Carries the sync traffic of an organization: devices push events, pull materialized records and
 * send table layouts, while status, conflicts and the workspace snapshot are read from its sync
 * state. Moving device data needs a device, the plain reads accept what requireCaller does, and
 * settling a conflict needs a manager role. Settled conflicts stay in the stored list and drop out
 * of the open ones by their status.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { RemoteSyncStatus } from "#src/sync/rules/wire.ts";
import { MANAGER_ROLES, requireCaller, requireDevice, requireRole } from "../access/callers.ts";
import { badRequest, requireById } from "../http/errors.ts";
import { number, objectList, oneOf, readBody, text } from "../http/input.ts";
import { createRoutes } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";
import { pullRecords } from "../sync/pull.ts";
import { pushEvents } from "../sync/push.ts";

export const syncRoutes = createRoutes();

syncRoutes.post("/v1/sync/events", async (c) => {
  const { organization, device } = requireDevice(c);
  const { events } = await readBody(c);
  // Only the list itself is checked here; its events go to pushEvents as they were sent.
  if (!Array.isArray(events)) throw badRequest("Falta la lista de eventos.");
  const { verbatimEcho, plain } = c.var.settings;
  return c.json(pushEvents({ organization, deviceId: device.id, verbatimEcho, plain }, events));
});

syncRoutes.get("/v1/sync/materialized-records", (c) => {
  const { organization } = requireDevice(c);
  const { since, after } = c.req.query();
  // The parameter may be repeated to ask for several types. When it is absent, queries gives
  // undefined, which becomes an empty list.
  const types = c.req.queries("aggregateType") ?? [];
  return c.json(pullRecords(organization, { types, since, after }, c.var.settings.pageSize));
});

syncRoutes.get("/v1/sync/status", (c) => {
  const { organization } = requireCaller(c);
  return c.json({
    organizationId: organization.id,
    openConflictCount: openConflicts(organization).length,
    lastEventReceivedAt: organization.sync.lastEventReceivedAt,
  } satisfies RemoteSyncStatus);
});

syncRoutes.get("/v1/sync/conflicts", (c) => c.json(openConflicts(requireCaller(c).organization)));

syncRoutes.post("/v1/sync/conflicts/:id/resolve", async (c) => {
  const { organization } = requireRole(c, MANAGER_ROLES);
  // The search covers settled conflicts as well as open ones, so settling one again overwrites its
  // status and time.
  const conflict = requireById(organization.sync.conflicts, c.req.param("id"), "El conflicto no existe.");
  conflict.status = oneOf(await readBody(c), "status", ["resolved", "ignored"]);
  conflict.resolvedAt = nowIso();
  return c.json(conflict);
});

syncRoutes.get("/v1/sync/workspace-snapshot", (c) =>
  c.json({ snapshot: requireCaller(c).organization.sync.snapshot }),
);

syncRoutes.put("/v1/sync/dining-tables/layout", async (c) => {
  const { organization } = requireDevice(c);
  // The whole batch is read before a table is changed, so a malformed update refuses the request
  // without leaving half a layout applied. A null shape is stored as "square", while "rect" and
  // "round" are kept as sent.
  const updates = objectList(await readBody(c), "updates").map((update) => ({
    tableId: text(update, "tableId"),
    layoutX: number(update, "layoutX"),
    layoutY: number(update, "layoutY"),
    shape: update.shape === null ? ("square" as const) : oneOf(update, "shape", ["rect", "round"]),
  }));
  // A table deleted meanwhile is passed over: a refusal would keep the whole batch waiting forever.
  for (const { tableId, ...layout } of updates) {
    const table = organization.tables.find(({ id }) => id === tableId);
    if (table) Object.assign(table, layout);
  }
  return c.json({ ok: true });
});

function openConflicts(organization: Organization) {
  return organization.sync.conflicts.filter(({ status }) => status === "open");
}
