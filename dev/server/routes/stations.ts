/*
 * Lists, creates, edits and deletes the preparation stations of an organization. Products and
 * printers point to a station by preparationAreaId and also carry copies of its kind, so an edit
 * writes those copies again, and a station in use can be neither switched off nor deleted. The
 * list, create and edit answers include usage counts that are worked out on the spot and not
 * stored.
 */
import { createLocalId } from "#src/lib/ids.ts";
import { canReachBranch, MANAGER_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { conflict, requireById } from "../http/errors.ts";
import { flag, oneOf, readBody, text } from "../http/input.ts";
import { matchesFilter } from "../http/lists.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Organization, Row } from "../organization/organization.ts";

type Station = Row<"preparationAreas">;

const KINDS = ["kitchen", "bar"] as const;

export const stationRoutes = createRoutes();

stationRoutes.get("/v1/admin/estaciones", (c) => {
  const { organization, user } = requireRole(c, MANAGER_ROLES);
  // Stations in branches the caller can't reach are dropped silently, not refused. Inactive ones
  // appear only when includeInactive is exactly "true".
  const items = organization.preparationAreas
    .filter(({ branchId }) => canReachBranch(user, branchId) && matchesFilter(c, "branchId", branchId))
    .filter(({ active }) => active || c.req.query("includeInactive") === "true")
    .map((station) => present(organization, station));
  return c.json({ items });
});

stationRoutes.post("/v1/admin/estaciones", async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const { organization } = caller;
  const body = await readBody(c);
  // The new station sorts after the existing ones of the whole organization, not just of its
  // branch: sort orders 1, 2 and 5 give 6. The leading 0 in Math.max makes the first station 1,
  // where an empty list alone would give -Infinity.
  const station: Station = {
    id: createLocalId("area"),
    organizationId: organization.id,
    branchId: requireBranch(caller, text(body, "branchId")).id,
    name: text(body, "name"),
    station: oneOf(body, "station", KINDS),
    sortOrder: Math.max(0, ...organization.preparationAreas.map(({ sortOrder }) => sortOrder)) + 1,
    active: true,
  };
  organization.preparationAreas.push(station);
  return c.json(present(organization, station), 201);
});

stationRoutes.patch("/v1/admin/estaciones/:id", async (c) => {
  const { organization, station } = requireStation(c);
  const body = await readBody(c);
  const changes = {
    name: text(body, "name", station.name),
    station: oneOf(body, "station", KINDS, station.station),
    active: flag(body, "active", station.active),
  };
  // Runs before the assignment, so a refused switch-off leaves the station untouched. Only the
  // step from active to inactive is guarded; a station in use can still be renamed or change kind.
  if (station.active && !changes.active) requireUnused(organization, station);
  Object.assign(station, changes);

  // Products hold the station's kind and name, printers its kind. Without these loops they would
  // keep the old values after an edit.
  const { products, printers } = assignedTo(organization, station);
  for (const product of products) {
    Object.assign(product, { station: station.station, preparationAreaName: station.name });
  }
  for (const printer of printers) printer.station = station.station;
  return c.json(present(organization, station));
});

stationRoutes.delete("/v1/admin/estaciones/:id", (c) => {
  const { organization, station } = requireStation(c);
  requireUnused(organization, station);
  organization.preparationAreas = organization.preparationAreas.filter((other) => other !== station);
  // Users refer to stations by id too, but that doesn't block the deletion as products and
  // printers do. The id is taken out of their lists so that none is left pointing at nothing.
  for (const user of organization.users) {
    user.preparationAreaIds = user.preparationAreaIds.filter((id) => id !== station.id);
  }
  return c.json({ ok: true });
});

/**
 * The role is checked first and the branch last, because the branch is known only once the station
 * has been found.
 */
function requireStation(c: RouteContext) {
  const caller = requireRole(c, MANAGER_ROLES);
  const { organization } = caller;
  const station = requireById(
    organization.preparationAreas,
    c.req.param("id") ?? "",
    "La estación no existe.",
  );
  requireBranch(caller, station.branchId);
  return { organization, station };
}

function assignedTo({ menuItems, printers }: Organization, { id }: Station) {
  return {
    products: menuItems.filter(({ preparationAreaId }) => preparationAreaId === id),
    printers: printers.filter(({ preparationAreaId }) => preparationAreaId === id),
  };
}

function requireUnused(organization: Organization, station: Station): void {
  const { products, printers } = assignedTo(organization, station);
  if (products.length + printers.length > 0) {
    throw conflict("La estación tiene productos o impresoras asignados. Muévelos primero.");
  }
}

/**
 * Spreads into a new object, so the usage counts never land on the stored station.
 */
function present(organization: Organization, station: Station) {
  const { products, printers } = assignedTo(organization, station);
  return { ...station, usage: { menuItemCount: products.length, printerCount: printers.length } };
}
