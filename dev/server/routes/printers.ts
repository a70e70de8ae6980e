/*
 * Registers a printer for a branch, tied to one of that branch's preparation areas unless it
 * serves the cashier.
 */
import { createLocalId } from "#src/lib/ids.ts";
import { MANAGER_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { requireById } from "../http/errors.ts";
import { integer, oneOf, readBody, text } from "../http/input.ts";
import { createRoutes } from "../http/routes.ts";
import type { Row } from "../organization/organization.ts";

export const printerRoutes = createRoutes();

printerRoutes.post("/v1/admin/hardware/printers", async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const { organization } = caller;
  const body = await readBody(c);
  const branch = requireBranch(caller, text(body, "branchId"));
  // Narrowing the areas first makes an area of another branch count as nonexistent.
  const areas = organization.preparationAreas.filter(({ branchId }) => branchId === branch.id);
  // The requested station only decides whether an area is needed. Otherwise the stored station is
  // the area's own: "bar" sent with a kitchen area is saved as "kitchen". For a cashier,
  // `preparationAreaId` isn't read.
  const isCashier = oneOf(body, "station", ["kitchen", "bar", "cashier"]) === "cashier";
  const area = isCashier
    ? null
    : requireById(areas, text(body, "preparationAreaId"), "La estación no existe.");

  const printer: Row<"printers"> = {
    id: createLocalId("printer"),
    organizationId: organization.id,
    branchId: branch.id,
    name: text(body, "name"),
    station: area?.station ?? "cashier",
    preparationAreaId: area?.id ?? null,
    connection: oneOf(body, "connection", ["lan", "bluetooth", "windows"]),
    address: text(body, "address"),
    paperWidthMm: integer(body, "paperWidthMm"),
    charsPerLine: integer(body, "charsPerLine"),
  };
  organization.printers.push(printer);
  return c.json(printer, 201);
});
