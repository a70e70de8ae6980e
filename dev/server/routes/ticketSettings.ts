/*
 * Keeps ticket settings for an organization, its branches and its preparation areas, together with
 * the logo for printed tickets. A scope has at most one record, holding just what was set there.
 * The read route returns the scopes side by side with the defaults and leaves combining them to
 * its reader. Each route requires an administrator role.
 */
import { createLocalId } from "#src/lib/ids.ts";
import { MAX_LOGO_BYTES } from "#src/printing/rules/ticketLogoRules.ts";
import {
  TICKET_SETTINGS_DEFAULTS,
  TICKET_SETTINGS_SCOPES,
  type TicketSettingsScope,
} from "#src/store/rules/ticketSettings.ts";
import { ADMIN_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { requireById } from "../http/errors.ts";
import { object, oneOf, readBody } from "../http/input.ts";
import { createRoutes } from "../http/routes.ts";
import { EMBLEM_PREVIEW, EMBLEM_RASTERS } from "../organization/logoEmblem.ts";
import type { Organization } from "../organization/organization.ts";
import { readUploadedImage } from "./media.ts";

const PATH = "/v1/admin/configuracion/tickets";

export const ticketSettingsRoutes = createRoutes();

ticketSettingsRoutes.get(PATH, (c) => {
  const caller = requireRole(c, ADMIN_ROLES);
  const { organization } = caller;
  const branchId = c.req.query("branchId");
  // Without a branchId the branch is null and the station list empty, because the areas' own
  // branchId never equals undefined.
  const branch = branchId ? requireBranch(caller, branchId) : null;
  const settingsOf = (scope: TicketSettingsScope, id: string) =>
    findRecord(organization, scope, id)?.settings ?? {};

  return c.json({
    organization: { settings: settingsOf("organization", organization.id) },
    branch: branch && { id: branch.id, settings: settingsOf("branch", branch.id) },
    stations: organization.preparationAreas
      .filter((area) => area.active && area.branchId === branchId)
      .map(({ id, name, station }) => ({ id, name, station, settings: settingsOf("preparation_area", id) })),
    defaults: TICKET_SETTINGS_DEFAULTS,
    logo: presentLogo(organization),
  });
});

ticketSettingsRoutes.put(`${PATH}/:scopeType/:scopeId`, async (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  const scopeType = oneOf(c.req.param(), "scopeType", TICKET_SETTINGS_SCOPES);
  const scope = requireById(
    scopesOf(organization, scopeType),
    c.req.param("scopeId"),
    "El ámbito no existe.",
  );
  // Scope and body are both checked before the old record is removed, so a refused request leaves
  // the earlier settings in place.
  const settings = object(await readBody(c), "settings");

  // The new settings replace the old record whole: a key missing from the body is gone afterwards.
  // With no earlier record, replaced is undefined and the filter keeps everything.
  const replaced = findRecord(organization, scopeType, scope.id);
  organization.ticketSettings = organization.ticketSettings.filter((record) => record !== replaced);
  // Sending an empty object clears the scope. No record is stored, and later reads give {} for it.
  if (Object.keys(settings).length > 0)
    organization.ticketSettings.push({ scopeType, scopeId: scope.id, settings });
  return c.json({ settings });
});

ticketSettingsRoutes.post(`${PATH}/logo`, async (c) => {
  const { organization } = requireRole(c, ADMIN_ROLES);
  // The upload is awaited for its checks alone and its result isn't kept. Whatever image was sent,
  // the fixed emblem is stored, under a new version id each time.
  await readUploadedImage(c, "file", MAX_LOGO_BYTES);
  organization.printLogo = { version: createLocalId("logo"), rasters: EMBLEM_RASTERS };
  return c.json(presentLogo(organization), 201);
});

ticketSettingsRoutes.delete(`${PATH}/logo`, (c) => {
  requireRole(c, ADMIN_ROLES).organization.printLogo = null;
  return c.body(null, 204);
});

function scopesOf(organization: Organization, scopeType: TicketSettingsScope): { id: string }[] {
  if (scopeType === "organization") return [organization];
  return scopeType === "branch" ? organization.branches : organization.preparationAreas;
}

function findRecord({ ticketSettings }: Organization, scopeType: TicketSettingsScope, scopeId: string) {
  return ticketSettings.find((record) => record.scopeType === scopeType && record.scopeId === scopeId);
}

/**
 * Gives null when no logo is set. Otherwise the answer carries the version and the preview fields
 * in place of the stored rasters.
 */
function presentLogo({ printLogo }: Organization) {
  return printLogo && { version: printLogo.version, ...EMBLEM_PREVIEW };
}
