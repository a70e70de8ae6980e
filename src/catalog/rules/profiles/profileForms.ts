// No screen leads here.

import { type FormValidation, formValidation, isBlank } from "#src/lib/formValidation.ts";
import { normalizeRestaurantUnit } from "#src/stock/rules/restaurantUnits.ts";
import {
  isKitchenCourse,
  type KitchenCourse,
  normalizeKitchenCourse,
} from "#src/store/rules/kitchenCourses.ts";
import { parseDecimalQuantity, parseInteger, parseMoneyAmount, parsePercent } from "./lenientParsers.ts";

export const UNKNOWN_UNIT_MESSAGE = "Selecciona una unidad valida.";
const NEGATIVE_COST_MESSAGE = "Captura un costo igual o mayor a cero.";

export interface ProductProfileForm {
  kitchenName: string;
  customerName: string;
  publicName: string;
  defaultCourse: string;
  prepTimeMinutes: string;
  description: string;
  internalNotes: string;
  barcode: string;
  estimatedCost: string;
  taxRate: string;
}

export interface IngredientForm {
  name: string;
  quantity: string;
  unit: string;
  unitCost: string;
  /** Names separated by commas. */
  allergens?: string;
}

export interface ModifierGroupForm {
  name: string;
  minSelected: string;
  maxSelected: string;
}

export interface ModifierOptionForm {
  name: string;
  priceDelta: string;
}

export function validateProductProfileForm(form: ProductProfileForm) {
  const taxRate = parsePercent(form.taxRate);
  return formValidation({
    defaultCourse: !isKitchenCourse(form.defaultCourse) && "Selecciona un curso valido.",
    prepTimeMinutes: parseInteger(form.prepTimeMinutes) <= 0 && "Captura un tiempo mayor a cero.",
    estimatedCost: parseMoneyAmount(form.estimatedCost) < 0 && NEGATIVE_COST_MESSAGE,
    taxRate: (taxRate < 0 || taxRate > 100) && "Captura un impuesto entre 0 y 100.",
  });
}

export function validateIngredientForm(form: IngredientForm) {
  return formValidation({
    name: isBlank(form.name) && "Captura el ingrediente.",
    quantity: parseDecimalQuantity(form.quantity) <= 0 && "Captura una cantidad mayor a cero.",
    unit: isBlank(form.unit)
      ? "Captura la unidad."
      : !normalizeRestaurantUnit(form.unit) && UNKNOWN_UNIT_MESSAGE,
    unitCost: parseMoneyAmount(form.unitCost) < 0 && NEGATIVE_COST_MESSAGE,
  });
}

export function validateModifierGroupForm(form: ModifierGroupForm) {
  const min = parseInteger(form.minSelected);
  return formValidation({
    name: isBlank(form.name) && "Captura el nombre del grupo.",
    minSelected: min < 0 && "El mínimo no puede ser negativo.",
    maxSelected: parseInteger(form.maxSelected) < min && "El máximo debe ser mayor o igual al mínimo.",
  });
}

export function validateModifierOptionForm(form: ModifierOptionForm) {
  return formValidation({
    name: isBlank(form.name) && "Captura la opción.",
    priceDelta: parseMoneyAmount(form.priceDelta) < 0 && "El precio extra no puede ser negativo.",
  });
}

/** Throws the first message of a form that is not valid. */
export function assertValid({ valid, errors }: FormValidation, fallback: string): void {
  if (!valid) throw new Error(Object.values(errors)[0] ?? fallback);
}

export function normalizeProductCourse(course: string): KitchenCourse {
  return normalizeKitchenCourse(course);
}
