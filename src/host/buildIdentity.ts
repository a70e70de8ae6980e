/*
 * Establishes which build is running from a JSON file in the pages folder, and prepares the
 * channel and computer name that pages are told. The text is read, parsed and checked field by
 * field; any failure on the way yields the QA identity instead of an error.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { DesktopAppInfo } from "#src/bridge/records.ts";

export interface BuildIdentity {
  channel: string;
  productName: string;
  appId: string;
}

export const PAGES_FOLDER = "app-dist";
export const IDENTITY_FILE = "tolmar-desktop.json";

export const PRODUCTION_IDENTITY: BuildIdentity = {
  channel: "prod",
  productName: "Tolmar",
  appId: "mx.tolmar.pos",
};

export const QA_IDENTITY: BuildIdentity = {
  channel: "qa",
  productName: "Tolmar QA",
  appId: `${PRODUCTION_IDENTITY.appId}.qa`,
};

/** A build that can't say who it is must never open the production data folder. */
const FALLBACK_META = QA_IDENTITY;

/**
 * Lower case only, so "Prod" is refused rather than taken for "prod".
 */
const CHANNEL = /^[a-z]{1,16}$/;
// The name becomes a folder: no separators, and no final dot, which Windows would drop.
const PRODUCT_NAME = /^[A-Za-z0-9][A-Za-z0-9 ._-]{0,63}(?<!\.)$/;
const APP_ID = /^[A-Za-z0-9][A-Za-z0-9.-]{0,127}$/;
const MAX_HOSTNAME_CHARS = 63;

export function readBuildMeta(pagesFolder: string): BuildIdentity {
  return parseBuildMeta(readIdentityText(pagesFolder));
}

/**
 * Kept apart from the parsing because the CORS shim reads `apiUrl` from the same text, a field
 * that `parseBuildMeta` drops.
 */
export function readIdentityText(pagesFolder: string): string | null {
  try {
    return readFileSync(join(pagesFolder, IDENTITY_FILE), "utf8");
  } catch {
    return null;
  }
}

export function parseBuildMeta(text: string | null): BuildIdentity {
  try {
    const { channel, productName, appId }: Record<string, unknown> = JSON.parse(text ?? "");
    // All or nothing: one bad field discards the other two, so identities are never mixed. A null
    // text, broken JSON and a JSON null end in the catch, with the same result.
    const valid = matches(channel, CHANNEL) && matches(productName, PRODUCT_NAME) && matches(appId, APP_ID);
    return valid ? { channel, productName, appId } : FALLBACK_META;
  } catch {
    return FALLBACK_META;
  }
}

function matches(value: unknown, pattern: RegExp): value is string {
  return typeof value === "string" && pattern.test(value);
}

export function resolveInfoChannel(
  { channel }: BuildIdentity,
  installed: boolean,
): DesktopAppInfo["channel"] {
  // An installed build with another valid channel, such as "beta", also reports "dev".
  return installed && (channel === "qa" || channel === "prod") ? channel : "dev";
}

export function sanitizeHostname(hostname: unknown): string {
  if (typeof hostname !== "string") return "";
  const printable = hostname.replace(/[\p{C}\p{Zl}\p{Zp}]/gu, "").trim();
  // Spreading splits by code point, so the cut can't halve an emoji. The second trim removes a
  // space that the cut left at the end.
  return [...printable].slice(0, MAX_HOSTNAME_CHARS).join("").trim();
}
