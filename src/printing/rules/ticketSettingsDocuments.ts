/*
 * Turns untrusted ticket settings into documents that hold just known fields with valid values,
 * and merges them into complete settings. Each group has a table with one sanitizer per field, and
 * `sanitizeGroup` runs the table over the input. The JSON, record and merge functions all go
 * through `sanitizeTicketSettings`, so they share the same rules. Bad input is dropped, not
 * reported, and a dropped field falls back to the next scope when settings are resolved.
 */
import { isRecord, parseJson } from "#src/lib/readers.ts";
import {
  DRAWER_PINS,
  TICKET_SETTINGS_LIMITS as LIMITS,
  TICKET_COPIES,
  TICKET_CUTS,
  TICKET_SETTINGS_DEFAULTS,
  TICKET_SETTINGS_SCOPES,
  TICKET_TEXT_SIZES,
  type TicketSettings,
  type TicketSettingsOverrides,
  type TicketSettingsRecord,
} from "#src/store/rules/ticketSettings.ts";

/** Gives the value fit to print, or undefined to drop it. */
type Sanitizer<Value> = (value: unknown) => Value | undefined;
type Sanitizers<Group> = { [Field in keyof Group]: Sanitizer<Group[Field]> };
/**
 * `Required` strips the optional marks, so the mapped type above demands a sanitizer for every
 * field. Without it, a forgotten field would compile and its value would be silently dropped.
 */
type FieldsOf<Group extends keyof TicketSettings> = Required<NonNullable<TicketSettingsOverrides[Group]>>;

/**
 * Must be replaced before the control characters are removed, since that range includes tabs and
 * line breaks: "Calle\r\nSur" would become "CalleSur" instead of "Calle Sur".
 */
const LINE_BREAKS = /[\t\n\r]+/g;

// biome-ignore lint/suspicious/noControlCharactersInRegex: a printer would obey them as commands
const CONTROL_CHARACTERS = /[\u0000-\u001f\u007f]/g;

/**
 * Matches with `===` and converts nothing, so "2" is not accepted for 2.
 */
function oneOf<Choice>(choices: readonly Choice[]): Sanitizer<Choice> {
  return (value) => choices.find((choice) => choice === value);
}

/**
 * Cuts last, so that removed characters do not use up the limit. Blanks at the ends stay; trimming
 * is left to the caller.
 */
function text(limit: number): Sanitizer<string> {
  return (value) =>
    typeof value === "string"
      ? value.replace(LINE_BREAKS, " ").replace(CONTROL_CHARACTERS, "").slice(0, limit)
      : undefined;
}

/**
 * An invalid item becomes an empty array, which `flatMap` flattens away, so the limit counts valid
 * items alone. Empty strings and duplicates are kept.
 */
function listOf<Item>(item: Sanitizer<Item>, limit: number): Sanitizer<Item[]> {
  return (value) =>
    Array.isArray(value) ? value.flatMap((each) => item(each) ?? []).slice(0, limit) : undefined;
}

/**
 * For false, `find` returns false itself, so callers must compare with undefined rather than test
 * for truth.
 */
const flag = oneOf([true, false]);

function tipPercent(value: unknown): number | undefined {
  if (typeof value !== "number" || !Number.isInteger(value)) return undefined;
  return value >= LIMITS.tipPercentMin && value <= LIMITS.tipPercentMax ? value : undefined;
}

/**
 * The order of these entries becomes the order of the fields in a clean document.
 * `ticketSettingsEqual` compares JSON text and relies on that.
 */
const COMANDA_FIELDS: Sanitizers<FieldsOf<"comanda">> = {
  productTextSize: oneOf(TICKET_TEXT_SIZES),
  showRestaurantName: flag,
  showBranchName: flag,
  showWaiter: flag,
  showGuestCount: flag,
  showOrderType: flag,
  highlightNotes: flag,
  copies: oneOf(TICKET_COPIES),
  onePerLine: flag,
  beep: flag,
  cut: oneOf(TICKET_CUTS),
  footerText: text(LIMITS.footerText),
  showLogo: flag,
};

const RECEIPT_FIELDS: Sanitizers<FieldsOf<"receipt">> = {
  commercialName: text(LIMITS.commercialName),
  legalName: text(LIMITS.legalName),
  taxId: text(LIMITS.taxId),
  address: text(LIMITS.address),
  phone: text(LIMITS.phone),
  extraLines: listOf(text(LIMITS.extraLineLength), LIMITS.extraLines),
  showBranchName: flag,
  showWaiter: flag,
  showGuestCount: flag,
  footerMessage: text(LIMITS.footerMessage),
  showFiscalDisclaimer: flag,
  showTaxBreakdown: flag,
  showItemNotes: flag,
  suggestedTipPercents: listOf(tipPercent, LIMITS.suggestedTipPercents),
  showSelfInvoiceQr: flag,
  selfInvoiceText: text(LIMITS.selfInvoiceText),
  copies: oneOf(TICKET_COPIES),
  showTolmarFooter: flag,
  showLogo: flag,
  openDrawerOnCash: flag,
  drawerPin: oneOf(DRAWER_PINS),
};

function sanitizeGroup<Group>(value: unknown, sanitizers: Sanitizers<Group>): Partial<Group> | undefined {
  if (!isRecord(value)) return undefined;
  const group: Partial<Group> = {};
  // Walks the table and not the input, so an unknown field is never copied.
  for (const field in sanitizers) {
    const kept = sanitizers[field](value[field]);
    if (kept !== undefined) group[field] = kept;
  }
  // An empty group is reported as undefined so that the document omits it.
  return Object.keys(group).length > 0 ? group : undefined;
}

/** Keeps the known fields that hold valid values. Every document passes here before it is stored or printed. */
export function sanitizeTicketSettings(value: unknown): TicketSettingsOverrides {
  if (!isRecord(value)) return {};
  const comanda = sanitizeGroup(value.comanda, COMANDA_FIELDS);
  const receipt = sanitizeGroup(value.receipt, RECEIPT_FIELDS);
  // Spreading undefined adds nothing, so an absent group leaves no key behind.
  return { ...(comanda && { comanda }), ...(receipt && { receipt }) };
}

/** A damaged document inherits everything rather than keep a ticket from printing. */
export function parseTicketSettingsJson(json?: string | null): TicketSettingsOverrides {
  return sanitizeTicketSettings(parseJson(json));
}

export function parseTicketSettingsRecords(value: unknown): TicketSettingsRecord[] {
  if (!Array.isArray(value)) return [];
  return value.filter(isRecord).flatMap((record) => {
    const scopeType = oneOf(TICKET_SETTINGS_SCOPES)(record.scopeType);
    const scopeId = typeof record.scopeId === "string" ? record.scopeId.trim() : "";
    // A record without a known scope or id is skipped, but one with damaged settings stays with an
    // empty document.
    return scopeType && scopeId
      ? { scopeType, scopeId, settings: sanitizeTicketSettings(record.settings) }
      : [];
  });
}

/** Field by field: the specific document's value, else the general one's, else the default. */
export function resolveTicketSettings(general?: unknown, specific?: unknown): TicketSettings {
  // The spreads below copy arrays by reference, so without this clone a caller that edits a list
  // would change the shared defaults.
  const defaults = structuredClone(TICKET_SETTINGS_DEFAULTS);
  const inherited = sanitizeTicketSettings(general);
  // Cleaning comes before merging: an invalid value left in place would hide a valid inherited
  // one.
  const own = sanitizeTicketSettings(specific);
  return {
    comanda: { ...defaults.comanda, ...inherited.comanda, ...own.comanda },
    receipt: { ...defaults.receipt, ...inherited.receipt, ...own.receipt },
  };
}
