import {
  offeredGroups,
  offeredModifierGroups,
  type ProductProfile,
} from "#src/catalog/rules/profiles/productProfile.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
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

export const activeModifierGroups = (profile: ProductProfile) =>
  offeredModifierGroups(profile.modifierGroups);

export const activeComboGroups = (profile: ProductProfile) => offeredGroups(profile.comboGroups);

/** What is left of the picks on today's menu. An option that ran out while the picker was open holds no place in it. */
export function picksOnSale(profile: ProductProfile, picks: ItemPicks): ItemPicks {
  return {
    modifiers: picksAmong(activeModifierGroups(profile), picks.modifiers),
    combo: picksAmong(activeComboGroups(profile), picks.combo),
  };
}

function picksAmong(
  groups: readonly { id: string; options: readonly { id: string }[] }[],
  picks: Picks,
): Picks {
  return Object.fromEntries(
    groups.map(({ id, options }) => [
      id,
      (picks[id] ?? []).filter((optionId) => options.some((option) => option.id === optionId)),
    ]),
  );
}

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
  return Math.max(0, calculateComboUnitPrice({ basePrice, components: pickedComponents(profile, picks) }));
}

/** Of a picked option. With fewer kinds on sale than the combo includes, the first one picked fills the rest. */
export function comboUnits(
  group: { minSelected: number; options: readonly unknown[] },
  picked: readonly string[],
  optionId: string,
): number {
  const fillsUp = optionId === picked[0] && group.options.length < group.minSelected;
  return fillsUp ? group.minSelected - picked.length + 1 : 1;
}

/** What the kitchen is told to make of a picked option, which may bring several dishes each time. */
export function comboDishes(
  group: Parameters<typeof comboUnits>[0],
  picked: readonly string[],
  option: { id: string; includedQuantity: number },
): number {
  return comboUnits(group, picked, option.id) * wholeUnits(option.includedQuantity);
}

/** Fails with the limits that the picks break, one to a line: those of the modifiers first. */
export function requireItemChoices(profile: ProductProfile, picks: ItemPicks): ItemChoices {
  const selections = pickedModifiers(profile, picks);
  assertValidSelection(validateModifierSelection({ groups: activeModifierGroups(profile), selections }));

  const groups = activeComboGroups(profile);
  const options = groups.flatMap((group) =>
    group.options.map((option) => ({ ...option, groupName: group.name })),
  );
  const comboSelections = pickedComponents(profile, picks).map(({ extraPrice, ...selection }) => selection);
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

function pickedComponents(profile: ProductProfile, picks: ItemPicks) {
  return activeComboGroups(profile).flatMap((group) =>
    pickedOptions([group], picks.combo).map(({ id, extraPrice }) => ({
      groupId: group.id,
      optionId: id,
      quantity: comboUnits(group, picks.combo[group.id] ?? [], id),
      extraPrice,
    })),
  );
}

function pickedOptions<Option extends { id: string }>(
  groups: readonly { id: string; options: Option[] }[],
  picks: Picks,
): Option[] {
  return groups.flatMap((group) =>
    (picks[group.id] ?? []).flatMap((id) => group.options.filter((option) => option.id === id)),
  );
}
