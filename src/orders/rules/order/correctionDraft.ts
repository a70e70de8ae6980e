import type { LineCorrectionOptions } from "./lineCorrectionRules.ts";

/** What the waiter wants a sent line to become. */
export type CorrectionDraft = {
  menuItemId: string;
  quantity: number;
  /** Of all groups, in the order of choosing. */
  modifierIds: string[];
  reason: string;
};

export function startCorrectionDraft(options: LineCorrectionOptions): CorrectionDraft {
  const carried = options.modifierGroups
    .flatMap((group) => group.options)
    .filter((option) => option.selected);
  return {
    menuItemId: options.menuItemId,
    quantity: options.quantity,
    modifierIds: carried.map((option) => option.id),
    reason: "",
  };
}

/**
 * What the waiter left alone is left out, since a colleague may have corrected it while the sheet was open.
 * With nothing changed no slip is printed: a wish that was typed as the reason would never reach the cook.
 */
export function changesInDraft(options: LineCorrectionOptions, draft: CorrectionDraft) {
  const start = startCorrectionDraft(options);
  const changes = {
    ...(draft.menuItemId !== start.menuItemId && { menuItemId: draft.menuItemId }),
    ...(draft.quantity !== start.quantity && { quantity: draft.quantity }),
    ...(!hasSameMembers(draft.modifierIds, start.modifierIds) && { modifierIds: draft.modifierIds }),
  };
  if (Object.keys(changes).length === 0) {
    throw new Error("Sin cambios no sale comanda. Avisa a la cocina en persona.");
  }
  return { reason: draft.reason, ...changes };
}

function hasSameMembers(ids: readonly string[], others: readonly string[]): boolean {
  return String(ids.toSorted()) === String(others.toSorted());
}

/** A full group gives up its earliest choice to make room. A maximum of 0 is no limit. */
export function toggleCorrectionModifier(
  chosen: readonly string[],
  optionId: string,
  group: { maxSelected: number; options: readonly { id: string }[] },
): string[] {
  if (chosen.includes(optionId)) return chosen.filter((id) => id !== optionId);
  const inGroup = chosen.filter((id) => group.options.some((option) => option.id === id));
  const isFull = group.maxSelected > 0 && inGroup.length >= group.maxSelected;
  if (!isFull) return [...chosen, optionId];
  const dropped = group.maxSelected === 1 ? inGroup : inGroup.slice(0, 1);
  return [...chosen.filter((id) => !dropped.includes(id)), optionId];
}

/** The amount put to the authorizer. Only a product with sizes has a price to offer. */
export function correctionAmount(options: LineCorrectionOptions, draft: CorrectionDraft): number {
  const variant = options.variants.find(({ menuItemId }) => menuItemId === draft.menuItemId);
  return draft.quantity * (variant?.price ?? 0);
}
