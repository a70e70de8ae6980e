/*
 * Converts option groups, modifiers and combo options between stored numbers and the text that a
 * form edits. A record becomes a form, the validator judges the text, and only then is the form
 * turned into input. That order matters for limits and quantities, because their conversion does
 * no checking of its own.
 */
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import {
  centsToModifierDeltaInput,
  isMenuItemPriceValid,
  isModifierDeltaValid,
  menuPriceToCents,
  modifierDeltaToCents,
  parseWholeNumber,
} from "../menuNumbers.ts";

const INVALID_EXTRA_PRICE_MESSAGE = "Captura un precio adicional valido.";

/** The form of a modifier group and of a combo group. */
export interface OptionGroupForm {
  name: string;
  minSelected: string;
  maxSelected: string;
}

export interface OptionGroupInput {
  name: string;
  minSelected: number;
  maxSelected: number;
}

/**
 * A new modifier group starts as optional, with 0 to 1 choices, while a new combo group asks for
 * exactly one.
 */
export const NEW_MODIFIER_GROUP_FORM: OptionGroupForm = { name: "", minSelected: "0", maxSelected: "1" };
export const NEW_COMBO_GROUP_FORM: OptionGroupForm = { name: "", minSelected: "1", maxSelected: "1" };

export function optionGroupToForm(group: OptionGroupInput): OptionGroupForm {
  return { name: group.name, minSelected: String(group.minSelected), maxSelected: String(group.maxSelected) };
}

export function validateAdminCatalogModifierGroupForm(form: OptionGroupForm) {
  // Null stands for text that is not a whole number as the parser wants it, such as "" or "01".
  const min = parseWholeNumber(form.minSelected);
  const max = parseWholeNumber(form.maxSelected);
  // An unreadable minimum counts as 0 when the maximum is compared, so the mistake is reported
  // once, on its own field. With "2" and "1" both are readable, 1 < 2 holds, and the maximum gets
  // the message.
  return formValidation({
    name: isBlank(form.name) && "Captura el nombre del grupo.",
    minSelected: min === null && "Captura un mínimo valido.",
    maxSelected:
      max === null
        ? "Captura un máximo valido."
        : max < (min ?? 0) && "El máximo debe ser igual o mayor al mínimo.",
  });
}

export function optionGroupFormToInput(form: OptionGroupForm): OptionGroupInput {
  // Needs a validated form: `Number("")` is 0, so a blank limit would silently become zero, and
  // other unreadable text would become NaN.
  return {
    name: form.name.trim(),
    minSelected: Number(form.minSelected),
    maxSelected: Number(form.maxSelected),
  };
}

export interface ModifierForm {
  name: string;
  priceDelta: string;
}

export interface ModifierInput {
  name: string;
  priceDeltaCents: number;
}

export const NEW_MODIFIER_FORM: ModifierForm = { name: "", priceDelta: "0" };

export function modifierToForm(modifier: ModifierInput): ModifierForm {
  return { name: modifier.name, priceDelta: centsToModifierDeltaInput(modifier.priceDeltaCents) };
}

export function validateAdminCatalogModifierForm(form: ModifierForm) {
  // The delta has its own check because it may be negative, unlike the extra price of a combo
  // option.
  return formValidation({
    name: isBlank(form.name) && "Captura el nombre de la opción.",
    priceDelta: !isModifierDeltaValid(form.priceDelta) && INVALID_EXTRA_PRICE_MESSAGE,
  });
}

export function modifierFormToInput(form: ModifierForm): ModifierInput {
  return { name: form.name.trim(), priceDeltaCents: modifierDeltaToCents(form.priceDelta) };
}

export interface ComboOptionForm {
  menuItemId: string;
  includedQuantity: string;
  extraPrice: string;
}

export const NEW_COMBO_OPTION_FORM: ComboOptionForm = {
  menuItemId: "",
  includedQuantity: "1",
  extraPrice: "0",
};

export function validateAdminCatalogComboOptionForm(form: ComboOptionForm) {
  // Unreadable text falls back to 0, so the single test for 0 below refuses both it and a typed
  // zero.
  const quantity = parseWholeNumber(form.includedQuantity) ?? 0;
  return formValidation({
    menuItemId: isBlank(form.menuItemId) && "Selecciona un producto.",
    includedQuantity: quantity === 0 && "Captura una cantidad valida.",
    extraPrice: !isMenuItemPriceValid(form.extraPrice) && INVALID_EXTRA_PRICE_MESSAGE,
  });
}

export function comboOptionFormToInput(form: ComboOptionForm) {
  // The quantity goes through plain `Number`, so it relies on the validator having run first.
  return {
    menuItemId: form.menuItemId.trim(),
    includedQuantity: Number(form.includedQuantity),
    extraPriceCents: menuPriceToCents(form.extraPrice),
  };
}
