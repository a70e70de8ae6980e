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

export function isKitchenCourse(value: unknown): value is KitchenCourse {
  return KITCHEN_COURSES.some((course) => course === value);
}

export function normalizeKitchenCourse(value: unknown): KitchenCourse {
  return isKitchenCourse(value) ? value : "main";
}
