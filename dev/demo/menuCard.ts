/*
 * Holds the demo restaurant's card as plain data, independent of branches and ids. Sections
 * contain dishes, and dishes may carry choices, combo parts or a size; choices used by several
 * dishes are shared constants. The seeding code walks the sections and dishes in the order written
 * here and derives ids from their names, so both the order and the spelling carry meaning.
 * Renaming a dish also means renaming it in the combo options and wherever else demo code looks it
 * up by name.
 */
import type { Product } from "../server/organization/organization.ts";

/** Prices are whole pesos here, as on the wall. */
export type Choice = {
  name: string;
  /**
   * With min 0 the choice may be skipped, as for "Extras"; with min and max both 1 exactly one
   * option has to be taken, as for "Carne".
   */
  min: number;
  max: number;
  options: [name: string, extraPesos?: number][];
};

export type Dish = {
  /**
   * Has to be unique on the card, because the item's id comes from it and the branch alone.
   */
  name: string;
  pesos: number;
  choices?: Choice[];
  /** Each choice of a combo names other dishes of the card. */
  combo?: Choice[];
  /** The sizes of one product are dishes of their own that share `of`. */
  size?: { of: string; label: string };
  /** Handed over as it is, with no ticket for the kitchen or the bar. */
  readyMade?: true;
};

export type CardSection = {
  name: string;
  /**
   * Must equal the name of a preparation area that the premises create in each branch, since the
   * product's area id is derived from this text.
   */
  area: "Cocina" | "Barra";
  course: Product["defaultCourse"];
  minutes: number;
  dishes: Dish[];
};

const MEAT: Choice = {
  name: "Carne",
  min: 1,
  max: 1,
  options: [["Pastor"], ["Suadero"], ["Bistec", 10], ["Arrachera", 25]],
};
/**
 * One object serves several dishes. The seeding reads it and writes separate group and modifier
 * rows for each product, so a change here reaches every dish that lists it.
 */
const EXTRAS: Choice = {
  name: "Extras",
  min: 0,
  max: 3,
  options: [["Con queso", 15], ["Aguacate", 18], ["Sin cebolla"], ["Sin cilantro"]],
};
const DONENESS: Choice = {
  name: "Término",
  min: 1,
  max: 1,
  options: [["Medio"], ["Tres cuartos"], ["Bien cocido"]],
};
const BEER: Choice = { name: "Cerveza", min: 1, max: 1, options: [["Clara"], ["Oscura"]] };

/**
 * Makes one dish for each label, in the order the labels are written, as long as they don't look
 * like whole numbers, which JavaScript would move to the front. Pozole with Chico at 95 gives the
 * dish "Pozole chico" at 95 pesos, with the label "Chico" kept in its size.
 */
function inSizes(of: string, pesosByLabel: Record<string, number>): Dish[] {
  return Object.entries(pesosByLabel).map(([label, pesos]) => ({
    name: `${of} ${label.toLowerCase()}`,
    pesos,
    size: { of, label },
  }));
}

/**
 * A section's index becomes its category's sort order, so moving a section here moves it on the
 * menu.
 */
export const MENU_CARD: CardSection[] = [
  {
    name: "Tacos",
    area: "Cocina",
    course: "main",
    minutes: 8,
    dishes: [
      { name: "Tacos al pastor", pesos: 85 },
      { name: "Tacos de suadero", pesos: 90 },
      { name: "Tacos de bistec", pesos: 95, choices: [EXTRAS] },
      { name: "Tacos de carnitas", pesos: 95 },
      { name: "Tacos de cochinita", pesos: 92 },
      { name: "Tacos campechanos", pesos: 98, choices: [EXTRAS] },
      { name: "Tacos de arrachera", pesos: 135, choices: [DONENESS, EXTRAS] },
      { name: "Tacos de nopal", pesos: 70 },
    ],
  },
  {
    name: "Especialidades",
    area: "Cocina",
    course: "main",
    minutes: 12,
    dishes: [
      { name: "Gringa", pesos: 78, choices: [MEAT, EXTRAS] },
      { name: "Volcán", pesos: 55, choices: [MEAT] },
      { name: "Alambre", pesos: 165, choices: [MEAT, EXTRAS] },
      { name: "Quesadilla", pesos: 45 },
      { name: "Torta cubana", pesos: 120 },
      ...inSizes("Pozole", { Chico: 95, Mediano: 120, Grande: 145 }),
    ],
  },
  {
    name: "Entradas",
    area: "Cocina",
    course: "appetizer",
    minutes: 6,
    dishes: [
      { name: "Guacamole", pesos: 95 },
      { name: "Queso fundido", pesos: 110 },
      { name: "Frijoles charros", pesos: 55 },
      { name: "Cebollitas asadas", pesos: 40 },
      { name: "Chicharrón de queso", pesos: 75 },
      { name: "Sopa de tortilla", pesos: 80 },
    ],
  },
  {
    name: "Paquetes",
    area: "Cocina",
    course: "main",
    minutes: 10,
    dishes: [
      {
        name: "Combo taquero",
        pesos: 115,
        combo: [
          {
            name: "Tacos",
            min: 1,
            max: 1,
            options: [["Tacos al pastor"], ["Tacos de suadero"], ["Tacos de carnitas", 10]],
          },
          {
            name: "Bebida",
            min: 1,
            max: 1,
            options: [["Agua de horchata"], ["Refresco"], ["Cerveza clara", 20]],
          },
        ],
      },
    ],
  },
  {
    name: "Bebidas",
    area: "Barra",
    course: "beverage",
    minutes: 3,
    dishes: [
      { name: "Agua de horchata", pesos: 40 },
      ...inSizes("Agua de jamaica", { Chica: 35, Grande: 55 }),
      { name: "Limonada", pesos: 42 },
      { name: "Café de olla", pesos: 38 },
      { name: "Refresco", pesos: 35, readyMade: true },
      { name: "Agua embotellada", pesos: 25, readyMade: true },
    ],
  },
  {
    name: "Cervezas y cocteles",
    area: "Barra",
    course: "beverage",
    minutes: 5,
    dishes: [
      { name: "Cerveza clara", pesos: 55 },
      { name: "Cerveza oscura", pesos: 58 },
      { name: "Michelada", pesos: 85, choices: [BEER] },
      { name: "Margarita", pesos: 120 },
      { name: "Mezcal de la casa", pesos: 110 },
    ],
  },
  {
    name: "Postres",
    area: "Cocina",
    course: "dessert",
    minutes: 4,
    dishes: [
      { name: "Flan napolitano", pesos: 60 },
      { name: "Churros con cajeta", pesos: 65 },
      { name: "Arroz con leche", pesos: 50 },
    ],
  },
];
