/*
 * Puts a ticket setting into words for its caption. `fieldCaption` says whether the value is
 * inherited or the field's own, and in the second case also what would be inherited otherwise.
 * Both values go through `describeFieldValue`, which words them by the kind of field.
 */
import { isBlank } from "#src/lib/formValidation.ts";
import type { TicketFieldSpec } from "./ticketFields.ts";

const MAX_DESCRIPTION_LENGTH = 48;

export function describeFieldValue(field: TicketFieldSpec, value: unknown): string {
  // Unset values are handled before the kinds, so a missing boolean reads "Sin definir" and not
  // "No".
  if (value === undefined || value === null) {
    return field.key === "commercialName" ? "Nombre de la empresa" : "Sin definir";
  }
  // A value that isn't a list counts as an empty one, so the list kinds below answer "Ninguna"
  // instead of failing.
  const items = Array.isArray(value) ? value : [];
  switch (field.kind) {
    case "boolean":
      return value === true ? "Sí" : "No";
    case "choice":
      // A value that is no longer among the options is shown as it is.
      return field.options.find((option) => option.value === value)?.label ?? String(value);
    case "text":
      return value === "" ? "Vacío" : shorten(String(value));
    case "textList":
      // `every` also holds for an empty list, so no lines and only blank lines read alike.
      return items.every(isBlank) ? "Ninguna" : items.join(" / ");
    case "percentList":
      return items.length > 0 ? items.map((percent) => `${percent}%`).join(", ") : "Ninguna";
  }
}

export function fieldCaption(
  field: TicketFieldSpec,
  overridden: boolean,
  value: unknown,
  inherited: unknown,
): string {
  const inheritedText = describeFieldValue(field, inherited);
  if (!overridden) return `Hereda · ${inheritedText}`;
  return `Personalizado · ${describeFieldValue(field, value)} · Heredaría: ${inheritedText}`;
}

function shorten(text: string): string {
  return text.length > MAX_DESCRIPTION_LENGTH ? `${text.slice(0, MAX_DESCRIPTION_LENGTH - 1)}...` : text;
}
