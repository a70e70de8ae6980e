/*
 * Turns the printed card in MENU_CARD into flat rows of categories, items, modifier groups and
 * combo groups, once for each branch of the organization. The branches must be in place first,
 * since the outer loop runs over them and adds nothing when there are none. Rows point at one
 * another through ids derived from a kind, a name and a branch, so a name on the card works as a
 * key and a reference can be written before its target exists.
 */
import type { Organization, Product } from "../server/organization/organization.ts";
import { demoId, demoRow } from "./demoRestaurant.ts";
import { type CardSection, type Choice, type Dish, MENU_CARD } from "./menuCard.ts";

const CENTS_PER_PESO = 100;

export function seedMenu(organization: Organization): void {
  for (const { id: branchId } of organization.branches) {
    for (const [sortOrder, section] of MENU_CARD.entries()) {
      const { name } = section;
      organization.menuCategories.push({ ...demoRow("category", name, branchId), name, sortOrder });
      for (const dish of section.dishes) {
        // Counts the branch's items pushed so far, so the order runs on across sections instead of
        // restarting: the eight tacos take 0 to 7 and Gringa gets 8.
        const position = organization.menuItems.filter((item) => item.branchId === branchId).length;
        const product = toProduct(dish, section, position, branchId);
        organization.menuItems.push(product);
        addModifiers(organization, product, dish.choices ?? []);
        addComboChoices(organization, product, dish.combo ?? []);
      }
    }
  }
}

function toProduct(dish: Dish, section: CardSection, sortOrder: number, branchId: string): Product {
  return {
    ...demoRow("item", dish.name, branchId),
    categoryId: demoId("category", section.name, branchId),
    name: dish.name,
    kitchenName: "",
    customerName: "",
    publicName: "",
    price: dish.pesos * CENTS_PER_PESO,
    ...preparationOf(dish, section, branchId),
    showOnSalesTicket: true,
    defaultCourse: section.course,
    prepTimeMinutes: section.minutes,
    sortOrder,
    active: true,
    variantGroupId: dish.size ? demoId("sizes", dish.size.of, branchId) : null,
    variantLabel: dish.size?.label ?? "",
    variantSortOrder: dish.size ? sortOrder : 0,
  };
}

function preparationOf(dish: Dish, { area }: CardSection, branchId: string) {
  if (dish.readyMade) {
    // Being ready made outweighs the section's area: Refresco stands in a "Barra" section, yet it
    // gets the cashier's station and no preparation area.
    return {
      station: "cashier",
      requiresPreparation: false,
      preparationAreaId: null,
      preparationAreaName: null,
    };
  }
  return {
    station: area === "Barra" ? "bar" : "kitchen",
    requiresPreparation: true,
    preparationAreaId: demoId("area", area, branchId),
    preparationAreaName: area,
  };
}

function addModifiers(organization: Organization, product: Product, choices: Choice[]): void {
  for (const [position, choice] of choices.entries()) {
    const group = toGroup("group", product, choice, position);
    organization.modifierGroups.push({ ...group, menuItemId: product.id, categoryId: null });
    // An option without a surcharge counts as 0 pesos. "Bistec", at 10, becomes a priceDelta of
    // 1000.
    for (const [sortOrder, [name, extraPesos = 0]] of choice.options.entries()) {
      organization.modifiers.push({
        ...demoRow("modifier", `${product.name} ${name}`, product.branchId),
        modifierGroupId: group.id,
        name,
        priceDelta: extraPesos * CENTS_PER_PESO,
        sortOrder,
        active: true,
      });
    }
  }
}

function addComboChoices(organization: Organization, product: Product, choices: Choice[]): void {
  for (const [position, choice] of choices.entries()) {
    const group = toGroup("combo", product, choice, position);
    organization.menuComboGroups.push({ ...group, comboMenuItemId: product.id });
    for (const [sortOrder, [name, extraPesos = 0]] of choice.options.entries()) {
      // The dish is referred to by an id built from the option's name, with no lookup, so that
      // name must match a dish of the card letter for letter. The option's own key holds the
      // product and option names but not the group, so a name may appear once across all groups of
      // a combo.
      organization.menuComboOptions.push({
        ...demoRow("option", `${product.name} ${name}`, product.branchId),
        comboGroupId: group.id,
        menuItemId: demoId("item", name, product.branchId),
        includedQuantity: 1,
        extraPrice: extraPesos * CENTS_PER_PESO,
        sortOrder,
        active: true,
      });
    }
  }
}

function toGroup(kind: string, product: Product, choice: Choice, sortOrder: number) {
  return {
    ...demoRow(kind, `${product.name} ${choice.name}`, product.branchId),
    name: choice.name,
    minSelected: choice.min,
    maxSelected: choice.max,
    sortOrder,
    active: true,
  };
}
