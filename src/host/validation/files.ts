/*
 * Turns untyped save and PDF requests into checked inputs, or throws an Error with a Spanish
 * message. A save request passes through a record check, then its name is cleaned, its MIME type
 * tested and its base64 decoded, in that order. The extension table decides both which suggested
 * names pass and which final paths may be written, so one edit changes both checks.
 */
import type { PdfPageSize } from "#src/bridge/records.ts";
import { hasControlCharacter, isFilledText, isTextOfLength, replaceControlCharacters } from "./text.ts";

const MIB = 1024 * 1024;
const MAX_SAVE_BYTES = 25 * MIB;
const MAX_HTML_BYTES = 5 * MIB;
const MAX_SUGGESTED_NAME_LENGTH = 1000;
const MAX_SAVE_NAME_LENGTH = 120;
const MAX_MIME_LENGTH = 100;
const WINDOWS_RESERVED = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])$/i;

/** The only extensions that may be saved, each with the label of its Save-as filter. */
export const SAVE_EXTENSIONS: ReadonlyMap<string, string> = new Map([
  [".pdf", "PDF"],
  [".csv", "CSV"],
  [".json", "JSON"],
  [".txt", "Texto"],
  [".png", "Imagen PNG"],
  [".zip", "ZIP"],
  [".html", "HTML"],
]);

const EXTENSION_LIST = [...SAVE_EXTENSIONS.keys()].join(" ");

export interface SaveFileInput {
  fileName: string;
  mimeType: string;
  bytes: Uint8Array;
}

export interface HtmlToPdfInput {
  html: string;
  pageSize: PdfPageSize;
}

export function parseSaveFileInput(request: unknown): SaveFileInput {
  const { suggestedName, mimeType, base64 } = assertRecord(request, "Parametros de guardado");
  return {
    fileName: sanitizeSaveFileName(suggestedName),
    mimeType: assertMimeType(mimeType),
    bytes: decodeBase64Payload(base64, MAX_SAVE_BYTES),
  };
}

export function parseHtmlToPdfInput(request: unknown): HtmlToPdfInput {
  // The default stands in for a missing pageSize; null is not replaced and fails the check below.
  const { html, pageSize = "Letter" } = assertRecord(request, "Parametros de PDF");
  if (!isFilledText(html)) throw new Error("Falta el HTML a convertir.");
  // Counts UTF-8 bytes, so accented text reaches the limit with fewer characters than plain ASCII.
  if (Buffer.byteLength(html) > MAX_HTML_BYTES) throw new Error("El HTML excede 5 MB.");
  if (pageSize !== "Letter" && pageSize !== "A4") throw new Error("Tamano de hoja invalido (Letter o A4).");
  return { html, pageSize };
}

/** The person may type any name in the dialog, so the chosen path is checked again. */
export function assertSavedPathAllowed(path: string): string {
  if (path === "" || hasControlCharacter(path)) throw new Error("Ruta de guardado invalida.");
  if (!SAVE_EXTENSIONS.has(extensionOf(path))) {
    throw new Error(`Solo se pueden guardar archivos ${EXTENSION_LIST}.`);
  }
  return path;
}

export function extensionOf(name: string): string {
  // A dot at index 0 does not count: ".pdf" has no extension, while "a.PDF" gives ".pdf".
  const dot = name.lastIndexOf(".");
  return dot > 0 ? name.slice(dot).toLowerCase() : "";
}

function assertRecord(value: unknown, label: string): Record<string, unknown> {
  if (typeof value !== "object" || value === null || Array.isArray(value)) {
    throw new Error(`${label} invalido.`);
  }
  return value as Record<string, unknown>;
}

function sanitizeSaveFileName(suggested: unknown): string {
  if (!isFilledText(suggested) || suggested.length > MAX_SUGGESTED_NAME_LENGTH) {
    throw new Error("Nombre de archivo invalido.");
  }
  const name = plainFileName(suggested);
  const extension = extensionOf(name);
  if (!SAVE_EXTENSIONS.has(extension)) {
    throw new Error(`Extension de archivo no permitida (solo ${EXTENSION_LIST}).`);
  }
  // The extension is known to be non-empty here; with an empty one, slice(0, -0) would drop the
  // whole name.
  const stem = withoutTrailingDots(name.slice(0, -extension.length).trim());
  if (stem === "") throw new Error("Nombre de archivo invalido.");
  // Windows reserves these device names even with an extension, so "con.pdf" becomes "_con.pdf".
  const safeStem = WINDOWS_RESERVED.test(stem) ? `_${stem}` : stem;
  // Cuts the stem, not the extension: with ".pdf" at most 116 characters of stem remain, 120 in
  // all.
  return safeStem.slice(0, MAX_SAVE_NAME_LENGTH - extension.length) + extension;
}

function plainFileName(suggested: string): string {
  // Both separators count on every platform, so "../x\informe.pdf" gives "informe.pdf".
  const lastSegment = suggested.split(/[/\\]/).at(-1) ?? "";
  const name = replaceControlCharacters(lastSegment, "_")
    .replace(/[<>:"|?*]/g, "_")
    .replace(/\.{2,}/g, ".")
    .trim()
    .replace(/^\.+/, "");
  // Trailing dots go before the extension is read, so "a.pdf." still counts as ".pdf".
  return withoutTrailingDots(name);
}

function withoutTrailingDots(name: string): string {
  return name.replace(/[. ]+$/, "");
}

function assertMimeType(mimeType: unknown): string {
  if (!isTextOfLength(mimeType, 1, MAX_MIME_LENGTH) || hasControlCharacter(mimeType)) {
    throw new Error("Tipo MIME invalido.");
  }
  return mimeType;
}

/** Strict base64, with the size tested before anything is decoded. */
function decodeBase64Payload(base64: unknown, maxBytes: number): Uint8Array {
  if (typeof base64 !== "string") throw new Error("Los datos deben venir en base64.");
  const tooLarge = `El archivo excede ${Math.round(maxBytes / MIB)} MB.`;
  // For 25 MiB the longest exact encoding has 34,952,536 characters; this lets 4 more through, and
  // the decoded size is tested again below.
  if (base64.length > 4 + 4 * Math.ceil(maxBytes / 3)) throw new Error(tooLarge);
  // Buffer.from skips characters it does not know instead of failing, so bad input must be caught
  // here.
  if (base64.length % 4 !== 0 || /[^A-Za-z0-9+/]/.test(base64.replace(/={1,2}$/, ""))) {
    throw new Error("Base64 invalido.");
  }
  const bytes = Buffer.from(base64, "base64");
  if (bytes.length === 0) throw new Error("No hay datos que guardar.");
  if (bytes.length > maxBytes) throw new Error(tooLarge);
  return bytes;
}
