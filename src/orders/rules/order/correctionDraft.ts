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

/** What the waiter left alone is left out, since a colleague may have corrected it while the sheet was open. */
export function changesInDraft(options: LineCorrectionOptions, draft: CorrectionDraft) {
  const start = startCorrectionDraft(options);
  return {
    reason: draft.reason,
    ...(draft.menuItemId !== start.menuItemId && { menuItemId: draft.menuItemId }),
    ...(draft.quantity !== start.quantity && { quantity: draft.quantity }),
    ...(String(draft.modifierIds) !== String(start.modifierIds) && { modifierIds: draft.modifierIds }),
  };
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
