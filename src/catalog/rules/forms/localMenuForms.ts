// No screen leads here.

import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { isMenuItemPriceValid } from "../menuNumbers.ts";

/**
 * `price` stays the text as typed, so the form can hold a value that is not yet a number.
 */
interface MenuItemForm {
  name: string;
  categoryId: string;
  requiresPreparation: boolean;
  preparationAreaId: string;
  price: string;
}

/** Checks an item of the device's own menu, as opposed to a product of the server's catalog. */
export function validateMenuItemForm(form: MenuItemForm) {
  // Each entry is either a message or false, and false means the field passes. For the area,
  // `requiresPreparation` is tested first: when it is off, the chain stops at false and a blank
  // area is no error.
  return formValidation({
    name: isBlank(form.name) && "Captura el nombre del producto.",
    categoryId: isBlank(form.categoryId) && "Selecciona una categoría.",
    preparationAreaId:
      form.requiresPreparation && isBlank(form.preparationAreaId) && "Selecciona un area de preparación.",
    price: !isMenuItemPriceValid(form.price) && "Captura un precio igual o mayor a cero.",
  });
}

export function validateMenuCategoryForm(form: { name: string }) {
  return formValidation({ name: isBlank(form.name) && "Captura el nombre de la categoría." });
}

export function validatePreparationAreaForm(form: { name: string }) {
  return formValidation({ name: isBlank(form.name) && "Captura el nombre del area de preparación." });
}

export function getPreparationAreaDeleteBlockReason(area: {
  itemCount: number;
  printerCount: number;
}): string | null {
  // Products are checked before printers, so an area used by both reports only its products. Null
  // means that nothing blocks the deletion.
  if (area.itemCount > 0) return "No se puede eliminar un area usada por productos.";
  if (area.printerCount > 0) return "No se puede eliminar un area usada por impresoras.";
  return null;
}
