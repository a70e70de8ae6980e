import { sumBy } from "#src/lib/numbers.ts";

/** A modifier group or a combo group. */
export type SelectionGroupRule = {
  id: string;
  name: string;
  minSelected: number;
  maxSelected: number;
  active: boolean;
};

export type ModifierSelection = { modifierId: string; groupId: string; priceDelta: number };

export function validateModifierSelection(input: {
  groups: readonly SelectionGroupRule[];
  selections: readonly ModifierSelection[];
}): { valid: boolean; errors: string[] } {
  const errors = selectionLimitErrors(
    input.groups,
    (group) => input.selections.filter((selection) => selection.groupId === group.id).length,
  );
  return { valid: errors.length === 0, errors };
}

/** Fails with the messages of a modifier or combo selection, one to a line. */
export function assertValidSelection({ valid, errors }: { valid: boolean; errors: string[] }): void {
  if (!valid) throw new Error(errors.join("\n"));
}

/** One message for each limit of an active group that its count breaks, in group order. */
export function selectionLimitErrors(
  groups: readonly SelectionGroupRule[],
  countIn: (group: SelectionGroupRule) => number,
): string[] {
  const errors: string[] = [];
  for (const group of groups.filter(({ active }) => active)) {
    const count = countIn(group);
    if (count < group.minSelected) {
      errors.push(`Selecciona al menos ${group.minSelected} opción en ${group.name}.`);
    }
    if (count > group.maxSelected) {
      errors.push(`Selecciona máximo ${group.maxSelected} opciones en ${group.name}.`);
    }
  }
  return errors;
}

/** True when the product cannot be added without a choice. */
export function productRequiresConfiguration(product: {
  modifierGroups: readonly SelectionGroupRule[];
  comboGroups?: readonly SelectionGroupRule[];
}): boolean {
  const groups = [...product.modifierGroups, ...(product.comboGroups ?? [])];
  return groups.some((group) => group.active && group.minSelected >= 1);
}

export function calculateConfiguredUnitPrice(input: {
  basePrice: number;
  selections: readonly ModifierSelection[];
}): number {
  return input.basePrice + sumBy(input.selections, (selection) => selection.priceDelta);
}
