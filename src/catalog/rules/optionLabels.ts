/*
 * Writes the one-line labels of modifiers and combo options from amounts in cents.
 */
import type { AdminCatalogComboOption, AdminCatalogModifier } from "./catalogRecords.ts";
import { centsToMenuPriceInput, centsToModifierDeltaInput } from "./menuNumbers.ts";

/** "Queso +12.00", "Sin carne -5.00". */
export function modifierLabel({ name, priceDeltaCents }: AdminCatalogModifier): string {
  // Only the plus sign is added here, as a negative amount brings its own minus; a delta of zero
  // is also written with a plus.
  return `${name} ${priceDeltaCents >= 0 ? "+" : ""}${centsToModifierDeltaInput(priceDeltaCents)}`;
}

/** "Refresco x1", "Cerveza x2 +20.00". */
export function comboOptionLabel({
  menuItemName,
  includedQuantity,
  extraPriceCents,
}: AdminCatalogComboOption): string {
  const surcharge = extraPriceCents === 0 ? "" : ` +${centsToMenuPriceInput(extraPriceCents)}`;
  return `${menuItemName} x${includedQuantity}${surcharge}`;
}
