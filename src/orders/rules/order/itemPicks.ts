import { offeredGroups, type ProductProfile } from "#src/catalog/rules/profiles/productProfile.ts";
import { type ComboSelection, calculateComboUnitPrice, resolveComboSelections } from "../menu/comboRules.ts";
import {
  assertValidSelection,
  calculateConfiguredUnitPrice,
  validateModifierSelection,
} from "../menu/modifierRules.ts";

/** The picked option ids of each group, by group id, in the order of picking. */
export type Picks = Readonly<Record<string, readonly string[]>>;

export type ItemPicks = { modifiers: Picks; combo: Picks };

export type ItemChoices = { modifierIds: string[]; comboSelections: ComboSelection[] };

export const NO_PICKS: ItemPicks = { modifiers: {}, combo: {} };

export const activeModifierGroups = (profile: ProductProfile) => offeredGroups(profile.modifierGroups);

export const activeComboGroups = (profile: ProductProfile) => offeredGroups(profile.comboGroups);

/** A group of one replaces its pick; a larger group that is full ignores another. */
export function togglePick(
  picks: Picks,
  group: { id: string; maxSelected: number },
  optionId: string,
): Picks {
  const picked = picks[group.id] ?? [];
  if (picked.includes(optionId)) return { ...picks, [group.id]: picked.filter((id) => id !== optionId) };
  if (group.maxSelected <= 1) return { ...picks, [group.id]: [optionId] };
  if (picked.length >= group.maxSelected) return picks;
  return { ...picks, [group.id]: [...picked, optionId] };
}

/** The unit price that the line will have. */
export function priceOfPicks(profile: ProductProfile, picks: ItemPicks): number {
  const basePrice = calculateConfiguredUnitPrice({
    basePrice: profile.item.price,
    selections: pickedModifiers(profile, picks),
  });
  const components = pickedOptions(activeComboGroups(profile), picks.combo).map(({ extraPrice }) => ({
    extraPrice,
    quantity: 1,
  }));
  return Math.max(0, calculateComboUnitPrice({ basePrice, components }));
}

/** Fails with the limits that the picks break, one to a line: those of the modifiers first. */
export function requireItemChoices(profile: ProductProfile, picks: ItemPicks): ItemChoices {
  const selections = pickedModifiers(profile, picks);
  assertValidSelection(validateModifierSelection({ groups: activeModifierGroups(profile), selections }));

  const groups = activeComboGroups(profile);
  const options = groups.flatMap((group) =>
    group.options.map((option) => ({ ...option, groupName: group.name })),
  );
  const comboSelections = pickedOptions(groups, picks.combo).map(({ groupId, id }) => ({
    groupId,
    optionId: id,
  }));
  assertValidSelection(resolveComboSelections({ groups, options, selections: comboSelections }));

  return { modifierIds: selections.map(({ modifierId }) => modifierId), comboSelections };
}

function pickedModifiers(profile: ProductProfile, picks: ItemPicks) {
  return pickedOptions(activeModifierGroups(profile), picks.modifiers).map(({ id, groupId, priceDelta }) => ({
    modifierId: id,
    groupId,
    priceDelta,
  }));
}

function pickedOptions<Option extends { id: string }>(
  groups: readonly { id: string; options: Option[] }[],
  picks: Picks,
): Option[] {
  return groups.flatMap((group) =>
    (picks[group.id] ?? []).flatMap((id) => group.options.filter((option) => option.id === id)),
  );
}
