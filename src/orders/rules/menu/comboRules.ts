/*
 * Checks the choices made for a combo and works out what they cost. Each selection is matched to
 * an option and becomes a component, and the group limits are then counted on the components, not
 * on the raw selections. The resolved components can go straight into the unit price, where each
 * unit pays the surcharge. A stored line's part counts dishes instead, so its surcharge first has
 * to turn dishes back into choices.
 */
import { sumBy } from "#src/lib/numbers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import { type SelectionGroupRule, selectionLimitErrors } from "./modifierRules.ts";

export type ComboOptionRule = {
  id: string;
  groupId: string;
  menuItemId: string;
  groupName: string;
  name: string;
  kitchenName?: string | null;
  customerName?: string | null;
  includedQuantity?: number;
  extraPrice?: number;
  active: boolean;
};

export type ComboSelection = { groupId: string; optionId: string; quantity?: number };

export type ResolvedComboComponent = {
  groupId: string;
  groupName: string;
  optionId: string;
  menuItemId: string;
  name: string;
  kitchenName: string;
  customerName: string;
  quantity: number;
  includedQuantity: number;
  extraPrice: number;
};

/** Unlike modifiers, a combo's limits count units: one selection of quantity 2 counts 2. */
export function resolveComboSelections(input: {
  groups: readonly SelectionGroupRule[];
  options: readonly ComboOptionRule[];
  selections: readonly ComboSelection[];
}): { valid: boolean; errors: string[]; components: ResolvedComboComponent[] } {
  // Switching off a group also makes its options unusable, so a selection in it is reported as
  // unavailable.
  const activeGroupIds = new Set(input.groups.filter((group) => group.active).map((group) => group.id));
  const usable = input.options.filter((option) => option.active && activeGroupIds.has(option.groupId));
  // The option's own group must agree with the selection's. Otherwise a choice could be counted
  // towards the limits of a group that it does not belong to.
  const components = input.selections.flatMap((selection) => {
    const option = usable.find(({ id }) => id === selection.optionId);
    return option && option.groupId === selection.groupId ? [toComponent(option, selection)] : [];
  });

  // Dropped selections are not counted here, so an unavailable option can also leave its group
  // below the minimum and bring a second message.
  const errors = selectionLimitErrors(input.groups, (group) =>
    sumBy(components, (component) => (component.groupId === group.id ? component.quantity : 0)),
  );
  // One message covers all dropped selections, and it goes ahead of the limits, which may be
  // broken only because of them.
  if (components.length < input.selections.length) {
    errors.unshift("Una opción del combo ya no esta disponible.");
  }
  const valid = errors.length === 0;
  // All or nothing: a partly valid choice yields no components, so nobody can price or send half a
  // combo.
  return { valid, errors, components: valid ? components : [] };
}

export function calculateComboUnitPrice(input: {
  basePrice: number;
  components: readonly { extraPrice: number; quantity: number }[];
}): number {
  return input.basePrice + sumBy(input.components, ({ extraPrice, quantity }) => extraPrice * quantity);
}

/** What a line's part adds to the price of one combo. Its `quantity` counts dishes, which come several to a choice. */
export function comboSurcharge(part: {
  extraPrice: number;
  quantity: number;
  includedQuantity: number;
}): number {
  // With 3 dishes to a choice, 6 dishes are 2 choices and pay twice. A part of 1 dish would round
  // down to 0 choices, so it is raised to 1 and still pays once. `includedQuantity` divides, so it
  // must be above 0.
  return part.extraPrice * Math.max(1, Math.floor(part.quantity / part.includedQuantity));
}

/**
 * An empty kitchen or customer name falls back to the option's name, because `||` passes over
 * empty strings too. A missing or negative extra price becomes 0, so an option can never make the
 * combo cheaper.
 */
function toComponent(option: ComboOptionRule, selection: ComboSelection): ResolvedComboComponent {
  return {
    groupId: option.groupId,
    groupName: option.groupName,
    optionId: option.id,
    menuItemId: option.menuItemId,
    name: option.name,
    kitchenName: option.kitchenName || option.name,
    customerName: option.customerName || option.name,
    quantity: wholeUnits(selection.quantity),
    includedQuantity: wholeUnits(option.includedQuantity),
    extraPrice: Math.max(0, Math.floor(option.extraPrice ?? 0)),
  };
}
