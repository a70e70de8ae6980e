const ABBREVIATIONS = ["kg", "g", "lb", "oz", "L", "ml", "gal", "cup", "tbsp", "tsp", "pcs"];

/** A unit code as Spanish text, in the plural unless the quantity is one. Abbreviations never change. */
function unitLabel(unitCode: string, quantity = 1): string {
  const code = unitCode.trim();
  if (code === "" || ABBREVIATIONS.includes(code)) return code;
  const singular = code.replaceAll("_", " ");
  if (Math.abs(quantity) === 1) return singular;
  if (singular === "media docena") return "medias docenas";
  return /[aeiou]$/i.test(singular) ? `${singular}s` : `${singular}es`;
}

/** "3 cajas" */
export function formatUnitQuantity(quantity: number, unitCode: string): string {
  return `${quantity} ${unitLabel(unitCode, quantity)}`.trimEnd();
}

/** "2 kg disponibles" */
export function formatStockAvailability(quantity: number, unitCode: string): string {
  return `${formatUnitQuantity(quantity, unitCode)} ${Math.abs(quantity) === 1 ? "disponible" : "disponibles"}`;
}
