/*
 * Lets a product's modifiers and combo options be picked, prices them, and hands them over with a
 * note for the kitchen. The picks are one state, filtered by the profile at each render, and the
 * price, the rows and the confirmation all read that filtered form. Each group gets its own picked
 * ids and toggle handler, and one generic component draws both kinds of group. Confirming goes
 * through useAction, which supplies the busy state and the error shown above the button.
 */
import { useState } from "react";
import { type ProductProfile, soldOutParts } from "#src/catalog/rules/profiles/productProfile.ts";
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { SelectionGroupRule } from "../../../rules/menu/modifierRules.ts";
import {
  activeComboGroups,
  activeModifierGroups,
  comboDishes,
  comboUnits,
  type ItemChoices,
  type ItemPicks,
  NO_PICKS,
  picksOnSale,
  priceOfPicks,
  requireItemChoices,
  togglePick,
} from "../../../rules/order/itemPicks.ts";
import { OptionRow } from "../OptionRow.tsx";
import { ADD_FAILED } from "./useProductPress.ts";

interface ItemConfigurationSheetProps {
  profile: ProductProfile;
  /** A rejection is shown in the sheet, which keeps its picks. */
  onConfirm(profile: ProductProfile, choices: ItemChoices, notes: string): Promise<unknown>;
  onClose(): unknown;
}

/** The modifiers, combo options and note of one product. It starts empty each time it is mounted. */
export function ItemConfigurationSheet({ profile, onConfirm, onClose }: ItemConfigurationSheetProps) {
  const [picked, setPicks] = useState(NO_PICKS);
  // Derived at each render instead of stored, so when a refusal brings a newly loaded profile, the
  // picks follow it while the sheet stays mounted.
  const picks = picksOnSale(profile, picked);
  const [notes, setNotes] = useState("");
  const { run, busy, error, setError } = useAction();

  const missing = soldOutParts(profile).map((group) => group.name);

  // The choices are checked inside the callback, so whatever that check throws falls to the same
  // run as a rejection of onConfirm.
  const confirm = () =>
    run(() => onConfirm(profile, requireItemChoices(profile, picks), notes), { fallbackError: ADD_FAILED });

  // `kind` chooses the modifiers or the combo half of the picks, and the group id the entry within
  // it. A group that has not been touched may have no entry and counts as an empty list.
  const pickingIn = (kind: keyof ItemPicks, group: SelectionGroupRule) => ({
    picked: picks[kind][group.id] ?? [],
    onToggle(optionId: string) {
      // The error spoke of the picks as they were, so it goes as soon as they change.
      setError(null);
      // Starts from the filtered picks and not from the stored ones, so a toggle also drops from
      // state what the filter left out. The other kind is carried over unchanged.
      setPicks({ ...picks, [kind]: togglePick(picks[kind], group, optionId) });
    },
  });

  return (
    <AdaptiveSheet
      scroll
      closeButton
      dismissable={false}
      title={profile.item.name}
      subtitle={
        <Mono size={18} weight={700} color="brandTx">
          {MXN(priceOfPicks(profile, picks))}
        </Mono>
      }
      footer={
        <>
          <Notice tone="danger">{error && <Text style={{ whiteSpace: "pre-line" }}>{error}</Text>}</Notice>
          <Button submit full icon="plus" label="Agregar a la orden" busy={busy} />
        </>
      }
      onSubmit={confirm}
      onClose={onClose}
    >
      <Notice tone="warning">
        {missing.length > 0 && `Agotado. El combo va sin: ${missing.join(", ")}.`}
      </Notice>
      {activeModifierGroups(profile).map((group) => (
        <ChoiceGroup
          key={group.id}
          group={group}
          priceOf={(option) => option.priceDelta}
          {...pickingIn("modifiers", group)}
        />
      ))}
      {activeComboGroups(profile).map((group) => {
        // Kept in a variable because the price and the number of dishes depend on what is picked
        // in the whole group: an extra price of 10 with 2 units shows as 20.
        const choosing = pickingIn("combo", group);
        return (
          <ChoiceGroup
            key={group.id}
            group={group}
            priceOf={(option) => option.extraPrice * comboUnits(group, choosing.picked, option.id)}
            dishesOf={(option) => comboDishes(group, choosing.picked, option)}
            {...choosing}
          />
        );
      })}
      <TextField
        multiline
        label="Nota para cocina"
        placeholder="Ej. Sin cebolla, poco picante"
        value={notes}
        onChangeText={setNotes}
      />
    </AdaptiveSheet>
  );
}

/**
 * Generic over the option, so that priceOf and dishesOf can read fields that only modifiers or
 * only combo options have.
 */
interface ChoiceGroupProps<Option> {
  group: SelectionGroupRule & { options: Option[] };
  picked: readonly string[];
  /**
   * Zero or less is shown as "Incluido"; only a price above zero gets a plus sign and an amount.
   */
  priceOf(option: Option): number;
  /** How many the kitchen makes of a picked option; by default one. */
  dishesOf?(option: Option): number;
  onToggle(optionId: string): unknown;
}

function ChoiceGroup<Option extends { id: string; name: string }>(props: ChoiceGroupProps<Option>) {
  const { group, picked, priceOf, dishesOf = () => 1, onToggle } = props;
  // A minimum of 2 and a maximum of 3 read "Elige 2 - max 3"; a minimum of 0 reads "Opcional - max
  // 3".
  const minimum = group.minSelected > 0 ? `Elige ${group.minSelected}` : "Opcional";
  return (
    <Section title={group.name} gap={6} right={<Muted>{`${minimum} - max ${group.maxSelected}`}</Muted>}>
      {group.options.map((option) => {
        const price = priceOf(option);
        // A count of 2 puts "2 x " before the name, while 1 leaves the name bare.
        const dishes = dishesOf(option);
        // A group that allows at most one pick is drawn with radio rows, a larger one with
        // checkboxes.
        return (
          <OptionRow
            key={option.id}
            kind={group.maxSelected <= 1 ? "radio" : "checkbox"}
            name={dishes > 1 ? `${dishes} x ${option.name}` : option.name}
            priceText={price > 0 ? `+${MXN(price)}` : "Incluido"}
            picked={picked.includes(option.id)}
            onPress={() => onToggle(option.id)}
          />
        );
      })}
    </Section>
  );
}
