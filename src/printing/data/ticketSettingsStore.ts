/*
 * Stores ticket setting overrides as one JSON document per scope and loads those that apply to a
 * ticket. The documents are returned side by side, not merged, so combining them is left to the
 * caller. They are sanitized on the way in and parsed again on the way out.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type {
  TicketSettingsOverrides,
  TicketSettingsScope,
  TicketSettingsSources,
} from "#src/store/rules/ticketSettings.ts";
import { parseTicketSettingsJson, sanitizeTicketSettings } from "../rules/ticketSettingsDocuments.ts";

const SOURCE_OF_SCOPE: Record<TicketSettingsScope, keyof TicketSettingsSources> = {
  organization: "organization",
  branch: "branch",
  preparation_area: "preparationArea",
};

export async function loadTicketSettingsSources(
  db: SqlHandle,
  ids: { organizationId: string; branchId: string; preparationAreaId?: string | null },
): Promise<TicketSettingsSources> {
  const rows = await db.getAllAsync<{ scope_type: TicketSettingsScope; settings_json: string }>(
    `SELECT scope_type, settings_json FROM ticket_settings
     WHERE (scope_type = 'organization' AND scope_id = ?)
        OR (scope_type = 'branch' AND scope_id = ?)
        OR (scope_type = 'preparation_area' AND scope_id = ?)`,
    [ids.organizationId, ids.branchId, ids.preparationAreaId ?? ""],
  );
  // A scope without a row gets no key at all.
  const sources: TicketSettingsSources = {};
  for (const row of rows) {
    sources[SOURCE_OF_SCOPE[row.scope_type]] = parseTicketSettingsJson(row.settings_json);
  }
  return sources;
}

/** A document that overrides nothing removes the scope's row, so that it inherits everything again. */
export async function upsertLocalTicketSettings(
  db: SqlHandle,
  scopeType: TicketSettingsScope,
  scopeId: string,
  document: TicketSettingsOverrides,
): Promise<void> {
  // Sanitizing comes before the emptiness check, so that a document such as { receipt: {} } also
  // counts as overriding nothing.
  const settings = sanitizeTicketSettings(document);
  if (Object.keys(settings).length === 0) {
    await db.runAsync("DELETE FROM ticket_settings WHERE scope_type = ? AND scope_id = ?", [
      scopeType,
      scopeId,
    ]);
    return;
  }
  // Replaces the earlier row of the same scope, so overrides missing from the new document are
  // gone, not kept.
  await db.runAsync(
    "INSERT OR REPLACE INTO ticket_settings (scope_type, scope_id, settings_json) VALUES (?, ?, ?)",
    [scopeType, scopeId, JSON.stringify(settings)],
  );
}
