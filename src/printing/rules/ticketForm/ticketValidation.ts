/*
 * Checks a ticket settings document before it is saved and returns one Spanish message per wrong
 * field. `validateTicketSettings` visits the fields that the scope can edit, reads each override
 * and passes it to `fieldError`, which picks the check by the field's kind. An empty result means
 * that nothing was found wrong.
 */
import { isBlank, isLongerThan } from "#src/lib/formValidation.ts";
import type { TicketSettingsOverrides, TicketSettingsScope } from "#src/store/rules/ticketSettings.ts";
import {
  fieldsForGroup,
  groupsForScope,
  type TicketFieldKey,
  type TicketFieldOfKind,
  type TicketFieldSpec,
  type TicketGroup,
} from "./ticketFields.ts";
import { getOverride } from "./ticketSettingsForm.ts";

/** One message for each wrong field, under its `errorKey`. */
export type TicketSettingsErrors = Record<string, string>;

const INVALID_VALUE = "Valor inválido.";

/**
 * The group is part of the key because both groups have fields such as `copies`: "comanda.copies"
 * and "receipt.copies" must not overwrite each other.
 */
export function errorKey(group: TicketGroup, key: TicketFieldKey): string {
  return `${group}.${key}`;
}

/** Judges the document as it was typed: a text over its limit is reported, never cut. */
export function validateTicketSettings(
  document: TicketSettingsOverrides,
  scope: TicketSettingsScope,
): TicketSettingsErrors {
  const errors: TicketSettingsErrors = {};
  for (const field of groupsForScope(scope).flatMap(fieldsForGroup)) {
    const value = getOverride(document, field.group, field.key);
    // Just undefined means "inherits" and skips the check; false, "" and an empty list are
    // overrides and are judged.
    const error = value !== undefined && fieldError(field, value);
    if (error) errors[errorKey(field.group, field.key)] = error;
  }
  return errors;
}

/**
 * Takes `unknown` because a document may hold a value of the wrong type whatever its declared type
 * says, so each kind checks the type before the limits.
 */
function fieldError(field: TicketFieldSpec, value: unknown): string | null {
  switch (field.kind) {
    case "boolean":
      return typeof value === "boolean" ? null : INVALID_VALUE;
    case "choice":
      return field.options.some((option) => option.value === value) ? null : "Opción inválida.";
    case "text":
      if (typeof value !== "string") return INVALID_VALUE;
      return isLongerThan(value, field.maxLength) ? `Máximo ${field.maxLength} caracteres.` : null;
    case "textList":
      return linesError(field, value);
    case "percentList":
      return percentsError(field, value);
  }
}

function linesError({ maxItems, maxLength }: TicketFieldOfKind<"textList">, lines: unknown): string | null {
  if (!Array.isArray(lines) || !lines.every((line) => typeof line === "string")) return INVALID_VALUE;
  // Blank lines are not counted because `toSettingsPayload` drops them: with a maximum of 3, " ",
  // "a", "b", "c" passes.
  if (lines.filter((line) => !isBlank(line)).length > maxItems) return `Máximo ${maxItems} líneas.`;
  const hasLongLine = lines.some((line) => isLongerThan(line, maxLength));
  return hasLongLine ? `Cada línea admite hasta ${maxLength} caracteres.` : null;
}

function percentsError(
  { maxItems, min, max }: TicketFieldOfKind<"percentList">,
  percents: unknown,
): string | null {
  if (!Array.isArray(percents)) return INVALID_VALUE;
  if (percents.length > maxItems) return `Máximo ${maxItems} porcentajes.`;
  // `Number.isInteger` is false for strings and for 15.5, so the range is compared for whole
  // numbers alone.
  const allFit = percents.every((percent) => Number.isInteger(percent) && percent >= min && percent <= max);
  return allFit ? null : `Usa enteros del ${min} al ${max}.`;
}
