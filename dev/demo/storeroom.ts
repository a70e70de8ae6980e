/*
 * Fills an organization's stock from two tables: articles with their opening quantities by branch,
 * and recipes that stand between those articles and the dishes. Articles go in first, because a
 * recipe line copies the id and unit of an article looked up by name. Each recipe is then tied to
 * its dishes, and last of all a waste movement takes some tortillas out. Call it once per
 * organization, since rows are pushed without looking for earlier ones.
 */
import type { Organization } from "../server/organization/organization.ts";
import { addStock } from "../server/stock/movements.ts";
import { newRecord, requireArticle, stock } from "../server/stock/stockState.ts";
import { DEMO, demoId, demoRow } from "./demoRestaurant.ts";

/**
 * The price in pesos is for one of the given unit and may have a fraction, such as 19.5 for a
 * botella of beer.
 */
type DemoArticle = [name: string, unit: string, pesos: number, quantity: number, minimum: number];

/** What was on the shelves before the purchases of the last days. */
const ARTICLES: Record<string, DemoArticle[]> = {
  [DEMO.branchId]: [
    ["Aguacate", "kg", 78, 2.5, 6],
    ["Arroz", "kg", 29, 14, 5],
    ["Bistec de res", "kg", 198, 4, 8],
    ["Carne al pastor", "kg", 132, 9, 15],
    ["Cebolla blanca", "kg", 24, 6, 8],
    ["Cerveza clara", "botella", 19.5, 48, 48],
    ["Chile serrano", "kg", 46, 3, 1],
    ["Cilantro", "manojo", 12, 0, 10],
    ["Jitomate", "kg", 28, 5, 6],
    ["Leche entera", "L", 27, 18, 6],
    ["Limón", "kg", 34, 11, 5],
    ["Queso Oaxaca", "kg", 148, 7.5, 4],
    ["Refresco", "botella", 14, 40, 48],
    ["Tomate verde", "kg", 26, 9, 4],
    ["Tortilla de maíz", "kg", 22, 30, 20],
  ],
  [DEMO.secondBranchId]: [
    ["Carne al pastor", "kg", 132, 18, 10],
    ["Tortilla de maíz", "kg", 23, 24, 15],
  ],
};

/**
 * The articles make one whole batch, the size of which is in yields, while a dish takes a share of
 * it. Guacamole yields 4 orden from 1 kg of Aguacate, so a dish that takes 1 orden stands for 0.25
 * kg.
 */
type DemoRecipe = {
  name: string;
  yields: [quantity: number, unit: string];
  /** Only for what is made ahead. */
  kept?: { stockQuantity: number; minStockQuantity: number };
  /** In each article's own unit. */
  articles: Record<string, number>;
  /** In the recipe's unit. */
  dishes: Record<string, number>;
};

const RECIPES: DemoRecipe[] = [
  {
    name: "Salsa verde",
    yields: [4, "L"],
    kept: { stockQuantity: 5.5, minStockQuantity: 2 },
    articles: { "Tomate verde": 3, "Chile serrano": 0.3, "Cebolla blanca": 0.5, Cilantro: 2 },
    dishes: { "Tacos al pastor": 0.04, "Tacos de bistec": 0.04 },
  },
  {
    name: "Base de horchata",
    yields: [10, "L"],
    kept: { stockQuantity: 3, minStockQuantity: 4 },
    articles: { Arroz: 1, "Leche entera": 3 },
    dishes: { "Agua de horchata": 0.5 },
  },
  {
    name: "Orden de pastor",
    yields: [1, "orden"],
    articles: { "Carne al pastor": 0.15, "Tortilla de maíz": 0.12, "Cebolla blanca": 0.03 },
    dishes: { "Tacos al pastor": 1 },
  },
  {
    name: "Orden de bistec",
    yields: [1, "orden"],
    articles: { "Bistec de res": 0.15, "Tortilla de maíz": 0.12 },
    dishes: { "Tacos de bistec": 1 },
  },
  {
    name: "Guacamole de la casa",
    yields: [4, "orden"],
    articles: { Aguacate: 1, Jitomate: 0.2, "Cebolla blanca": 0.1, Limón: 0.08 },
    dishes: { Guacamole: 1 },
  },
  {
    name: "Pico de gallo",
    yields: [2, "kg"],
    articles: { Jitomate: 1.4, "Cebolla blanca": 0.5, "Chile serrano": 0.1 },
    dishes: {},
  },
];

/** Articles, and the recipes by which some dishes of the card consume them. */
export function seedStoreroom(organization: Organization): void {
  for (const [branchId, articles] of Object.entries(ARTICLES)) {
    for (const article of articles) addArticle(organization, branchId, article);
  }
  for (const recipe of RECIPES) addRecipe(organization, recipe);

  const item = demoArticle(organization, "Tortilla de maíz");
  // The quantity is negative because waste takes stock away, and it is valued at the article's own
  // cost per unit.
  const wasted = { item, quantity: -1.5, unitCostCents: item.defaultCostCents };
  addStock(organization, wasted, {
    type: "waste",
    reason: "Se secaron en la barra",
    branchId: DEMO.branchId,
  });
}

/**
 * The id is made from the name, so callers need keep no ids, but the name must be spelled as in
 * ARTICLES, accents included.
 */
export function demoArticle(organization: Organization, name: string) {
  return requireArticle(organization, demoId("article", name));
}

function addArticle(organization: Organization, branchId: string, article: DemoArticle): void {
  const [name, unit_code, pesos, stockQuantity, minStockQuantity] = article;
  // Pesos become cents here, so 19.5 is stored as 1950. What is counted by the botella is bought
  // by the caja of 24; the rest has no purchase unit of its own and a factor of 1.
  stock(organization).articles.push({
    ...newRecord(organization, "article"),
    ...demoRow("article", name, branchId),
    name,
    unit_code,
    purchase_unit_code: unit_code === "botella" ? "caja" : null,
    yieldFactor: unit_code === "botella" ? 24 : 1,
    defaultCostCents: pesos * 100,
    stockQuantity,
    minStockQuantity,
    trackStock: true,
    active: true,
    lastMovementAt: null,
  });
}

function addRecipe(organization: Organization, { name, yields, kept, articles, dishes }: DemoRecipe): void {
  const { recipes, dishLines } = stock(organization);
  const [yieldQuantity, yieldUnitCode] = yields;
  const row = demoRow("recipe", name, DEMO.branchId);
  // The spreads come first so that the fields written out below them win. A recipe without kept
  // starts with both quantities at zero and is not marked as stocked.
  recipes.push({
    ...newRecord(organization, "recipe"),
    ...row,
    ...(kept ?? { stockQuantity: 0, minStockQuantity: 0 }),
    name,
    yieldQuantity,
    yieldUnitCode,
    isStocked: kept !== undefined,
    notes: "",
    active: true,
    lines: Object.entries(articles).map(([articleName, quantity]) => {
      // The line takes its unit from the article, so the amounts in RECIPES must be in that unit.
      const { id, unit_code } = demoArticle(organization, articleName);
      return { ingredientId: id, quantity, unit_code };
    }),
  });
  for (const [dish, quantity] of Object.entries(dishes)) {
    const line = { ingredientId: null, recipeId: row.id, quantity, unit_code: yieldUnitCode };
    const dishId = demoId("item", dish);
    // Several recipes can feed one dish, so the line is added to those already there: Tacos al
    // pastor ends up with 0.04 L of Salsa verde and 1 Orden de pastor.
    dishLines[dishId] = [...(dishLines[dishId] ?? []), line];
  }
}
