// No screen leads here.

import { withoutAccents } from "#src/lib/text.ts";

export interface RestaurantUnitOption {
  /** The value stored in unit columns. */
  id: string;
  label: string;
  category: "count" | "weight" | "volume" | "recipe" | "packaging";
  aliases: readonly string[];
}

/** The units of the device's own ingredients and recipes. They are names only: nothing converts between them. */
export const RESTAURANT_UNIT_OPTIONS: readonly RestaurantUnitOption[] = [
  {
    id: "pz",
    label: "Pieza",
    category: "count",
    aliases: ["pieza", "pza", "unidad", "und", "each", "ea", "pc"],
  },
  { id: "porcion", label: "Porcion", category: "count", aliases: ["por", "portion", "racion"] },
  { id: "docena", label: "Docena", category: "count", aliases: ["doz", "dz", "dozen"] },
  { id: "kg", label: "Kilogramo", category: "weight", aliases: ["kilogramo", "kilo", "kgs", "kilogram"] },
  { id: "g", label: "Gramo", category: "weight", aliases: ["gr", "gramo", "gram", "grams"] },
  { id: "lb", label: "Libra", category: "weight", aliases: ["libra", "pound", "lbs"] },
  { id: "oz", label: "Onza", category: "weight", aliases: ["onza", "ounce", "ounces"] },
  { id: "lt", label: "Litro", category: "volume", aliases: ["l", "ltr", "litro", "liter", "litre"] },
  { id: "ml", label: "Mililitro", category: "volume", aliases: ["mililitro", "milliliter", "millilitre"] },
  { id: "gal", label: "Galon", category: "volume", aliases: ["galon", "gallon"] },
  { id: "qt", label: "Cuarto", category: "volume", aliases: ["quart", "cuarto"] },
  { id: "taza", label: "Taza", category: "recipe", aliases: ["cup"] },
  { id: "cda", label: "Cucharada", category: "recipe", aliases: ["tbsp", "cucharada"] },
  { id: "cdta", label: "Cucharadita", category: "recipe", aliases: ["tsp", "cucharadita"] },
  { id: "caja", label: "Caja", category: "packaging", aliases: ["case", "box"] },
  { id: "paquete", label: "Paquete", category: "packaging", aliases: ["pack", "paq"] },
  { id: "bolsa", label: "Bolsa", category: "packaging", aliases: ["bag"] },
  { id: "botella", label: "Botella", category: "packaging", aliases: ["bottle"] },
  { id: "lata", label: "Lata", category: "packaging", aliases: ["can"] },
  { id: "cubeta", label: "Cubeta", category: "packaging", aliases: ["bucket"] },
  { id: "barril", label: "Barril", category: "packaging", aliases: ["keg", "barrel"] },
];

const UNIT_BY_KEY = new Map(
  RESTAURANT_UNIT_OPTIONS.flatMap((unit) => [unit.id, ...unit.aliases].map((name) => [unitKey(name), unit])),
);

/** Case, accents and abbreviation points make no difference: " Ración " is "racion", "Kg." is "kg". */
function unitKey(text: string): string {
  return withoutAccents(text.trim().toLowerCase()).replaceAll(".", "");
}

/** The id of the unit that a typed or stored text names, or null. */
export function normalizeRestaurantUnit(text: string): string | null {
  return UNIT_BY_KEY.get(unitKey(text))?.id ?? null;
}

/** True only for a unit id exactly as it is stored. */
export function isRestaurantUnit(text: string): boolean {
  return normalizeRestaurantUnit(text) === text;
}

/** "kg - Kilogramo". A text that names no unit comes back unchanged. */
export function getRestaurantUnitLabel(text: string): string {
  const unit = UNIT_BY_KEY.get(unitKey(text));
  return unit ? `${unit.id} - ${unit.label}` : text;
}
