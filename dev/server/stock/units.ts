/*
 * Holds a flat table of measuring units and converts quantities between them. Units with the same
 * base code form a family, and a unit's factor says how many base units it makes. A conversion
 * looks up both codes in the table and then goes through their base; an unknown code or a change
 * of family ends in a bad request.
 */
import type { AdminInventoryUnit } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { badRequest } from "../http/errors.ts";

function measured(
  dimension: string,
  baseCode: string,
  units: [code: string, label: string, factor: number][],
) {
  return units.map(([code, label, factorToBase]) => ({ code, label, dimension, factorToBase, baseCode }));
}

/** A pack holds no fixed amount, so it converts to nothing but itself. */
function packs(labels: Record<string, string>) {
  return Object.entries(labels).flatMap(([code, label]) => measured("count_pack", code, [[code, label, 1]]));
}

export const UNITS: AdminInventoryUnit[] = [
  ...measured("mass", "g", [
    ["kg", "Kilogramo", 1000],
    ["g", "Gramo", 1],
    ["lb", "Libra", 453.592],
    ["oz", "Onza", 28.3495],
  ]),
  ...measured("volume", "ml", [
    ["L", "Litro", 1000],
    ["ml", "Mililitro", 1],
    ["gal", "Galón", 3785.41],
    ["cup", "Taza", 240],
    ["tbsp", "Cucharada", 15],
    ["tsp", "Cucharadita", 5],
  ]),
  ...measured("count_atomic", "pcs", [
    ["pcs", "Pieza", 1],
    ["media_docena", "Media docena", 6],
    ["docena", "Docena", 12],
  ]),
  ...packs({
    caja: "Caja",
    bolsa: "Bolsa",
    costal: "Costal",
    botella: "Botella",
    lata: "Lata",
    manojo: "Manojo",
    paquete: "Paquete",
    orden: "Orden",
  }),
];

export function requireUnit(code: string): AdminInventoryUnit {
  const unit = UNITS.find((candidate) => candidate.code === code);
  if (!unit) throw badRequest(`La unidad ${code} no existe.`);
  return unit;
}

export function convertQuantity(quantity: number, fromCode: string, toCode: string): number {
  const [from, to] = [requireUnit(fromCode), requireUnit(toCode)];
  // The base decides, not the dimension: caja and bolsa share count_pack but have different bases,
  // so neither converts to the other.
  if (from.baseCode !== to.baseCode) throw badRequest(`No se puede convertir ${fromCode} a ${toCode}.`);
  // 2 kg to lb is 2 * 1000 / 453.592, about 4.409; nothing is rounded here.
  return (quantity * from.factorToBase) / to.factorToBase;
}
