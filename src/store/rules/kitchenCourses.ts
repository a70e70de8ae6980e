/*
 * Fixes the set of kitchen courses; the type and guard derive from one list, and the labels must
 * cover it to compile.
 */
import { isOneOf } from "#src/lib/isOneOf.ts";

const KITCHEN_COURSES = ["beverage", "appetizer", "main", "dessert", "other"] as const;

export type KitchenCourse = (typeof KITCHEN_COURSES)[number];

/** @public */
export const KITCHEN_COURSE_LABELS: Readonly<Record<KitchenCourse, string>> = {
  beverage: "Bebidas",
  appetizer: "Entradas",
  main: "Fuertes",
  dessert: "Postres",
  other: "Otros",
};

export const isKitchenCourse = isOneOf(KITCHEN_COURSES);

/**
 * Anything the guard rejects, such as null, becomes "main" instead of failing.
 */
export function normalizeKitchenCourse(value: unknown): KitchenCourse {
  return isKitchenCourse(value) ? value : "main";
}
