/*
 * Reads and writes the ticket settings and the ticket logo through the admin API. Replies pass
 * through readers that fill in or leave out unusable parts, so callers get a complete structure
 * even from a partial reply. Two things are refused outright: a settings reply that is no object,
 * and an upload that is not answered with a usable logo.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, requestAdminApi } from "#src/store/api/adminApi.ts";
import { ADMIN_REPLY_MESSAGES } from "#src/store/api/adminReplies.ts";
import { withQuery } from "#src/store/api/http.ts";
import type { TicketSettingsOverrides, TicketSettingsScope } from "#src/store/rules/ticketSettings.ts";
import type { TicketLogo, TicketLogoFile } from "../rules/ticketLogoRules.ts";
import { resolveTicketSettings, sanitizeTicketSettings } from "../rules/ticketSettingsDocuments.ts";

const SETTINGS_PATH = "/v1/admin/configuracion/tickets";
const LOGO_PATH = `${SETTINGS_PATH}/logo`;

/**
 * Without a version or a preview there is no logo at all. A size that is missing or no number only
 * becomes 0.
 */
const ticketLogo = read.record({
  version: read.nonEmptyText,
  previewPng: read.nonEmptyText,
  width: read.numberOr<number>(0),
  height: read.numberOr<number>(0),
});

/**
 * A station other than "bar" counts as "kitchen", even an unknown one. Without an id the whole
 * station is refused.
 */
const ticketStation = read.record({
  id: read.nonEmptyText,
  name: read.text,
  station: read.oneOfOr(["bar"], "kitchen"),
  settings: sanitizeTicketSettings,
});

/**
 * A faulty branch becomes null, and a faulty station is taken out of the list without costing the
 * others.
 */
const ticketSettings = read.record({
  organization: read.lenientRecord({ settings: sanitizeTicketSettings }),
  branch: read.or(read.record({ id: read.nonEmptyText, settings: sanitizeTicketSettings }), null),
  stations: read.map(read.list(read.or(ticketStation, null)), (all) => all.filter((one) => one !== null)),
  // Unlike the overrides above, the defaults come out complete: `{ comanda: { copies: 2 } }` gives
  // the built-in defaults with only that number changed.
  defaults: (defaults: unknown) => resolveTicketSettings(defaults),
  logo: parseTicketLogo,
});

export type AdminTicketStation = read.Result<typeof ticketStation>;
export type AdminTicketSettings = read.Result<typeof ticketSettings>;

export async function getAdminTicketSettings({
  branchId,
  ...options
}: AdminApiOptions & { branchId?: string } = {}): Promise<AdminTicketSettings> {
  const path = withQuery(SETTINGS_PATH, { branchId: branchId?.trim() });
  return parseTicketSettings(await requestAdminApi({ ...options, path }));
}

/** Replaces the scope's whole document, and answers it as the server stored it. */
export async function putAdminTicketSettings(
  scopeType: TicketSettingsScope,
  scopeId: string,
  settings: TicketSettingsOverrides,
  options?: AdminApiOptions,
): Promise<TicketSettingsOverrides> {
  // Escaped so that an id with a slash stays one segment: "a/b c" becomes "a%2Fb%20c".
  const path = `${SETTINGS_PATH}/${scopeType}/${encodeURIComponent(scopeId)}`;
  const reply = await requestAdminApi({ ...options, path, method: "PUT", body: { settings } });
  // Tests for the key, not for its value: `{ settings: null }` is the server's answer and gives an
  // empty document, while a reply without the key falls back to what was sent. Both are sanitized.
  return sanitizeTicketSettings(read.isRecord(reply) && "settings" in reply ? reply.settings : settings);
}

export async function uploadAdminTicketLogo(
  file: TicketLogoFile,
  options?: AdminApiOptions,
): Promise<TicketLogo> {
  const body = new FormData();
  // The content is wrapped again so that the uploaded part carries the file's type; the name goes
  // along as the third argument.
  body.append("file", new Blob([file.content], { type: file.type }), file.name);
  const logo = parseTicketLogo(await requestAdminApi({ ...options, path: LOGO_PATH, method: "POST", body }));
  // Null is a valid "no logo" within the settings, but here it means that the upload failed.
  if (!logo) throw new Error(ADMIN_REPLY_MESSAGES.invalid);
  return logo;
}

export async function deleteAdminTicketLogo(options?: AdminApiOptions): Promise<void> {
  await requestAdminApi({ ...options, path: LOGO_PATH, method: "DELETE" });
}

/** Whatever an object lacks or gives wrongly is inherited, or left out. */
export function parseTicketSettings(reply: unknown): AdminTicketSettings {
  if (!read.isRecord(reply)) throw new Error(ADMIN_REPLY_MESSAGES.invalid);
  return ticketSettings(reply);
}

/**
 * Turns a reading failure into null, so a faulty logo does not cost the rest of the settings.
 */
function parseTicketLogo(value: unknown): TicketLogo | null {
  return read.attempt(ticketLogo, value);
}
