/*
 * Collects a correction in a local draft and submits it whole. The draft starts from the options,
 * each control writes its field through change, and saving hands options and draft to onConfirm
 * inside run from useAction, whose busy and error feed the form. The sheet does not close itself
 * after saving: that is up to the owner, as is hiding it for a while without losing the draft.
 */
import { useState } from "react";
import { MXN } from "#src/lib/money.ts";
import { Stepper } from "#src/ui/controls/Stepper.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import {
  type CorrectionDraft,
  startCorrectionDraft,
  toggleCorrectionModifier,
} from "../../../rules/order/correctionDraft.ts";
import type { LineCorrectionOptions } from "../../../rules/order/lineCorrectionRules.ts";
import { OptionRow } from "../OptionRow.tsx";

interface LineCorrectionSheetProps {
  /**
   * Its requiresAuthorization changes only the subtitle here; the sheet itself asks for no PIN.
   */
  options: LineCorrectionOptions;
  /** While hidden it keeps what was chosen. */
  visible: boolean;
  onConfirm(options: LineCorrectionOptions, draft: CorrectionDraft): Promise<unknown>;
  onClose(): unknown;
}

/** Changes the size, quantity or modifiers of a line that was already sent. */
export function LineCorrectionSheet({ options, visible, onConfirm, onClose }: LineCorrectionSheetProps) {
  // The initializer runs on mount alone, so new options do not reset a draft already begun. The
  // owner must change the key to start over for another line.
  const [draft, setDraft] = useState(() => startCorrectionDraft(options));
  const { run, busy, error } = useAction();
  // Builds on the draft of the current render, so fields that change together belong in one call:
  // a second call in the same event would overwrite the first.
  const change = (changes: Partial<CorrectionDraft>) => setDraft({ ...draft, ...changes });

  // Sizes appear only when there is something to choose: one variant gives no section, two give
  // two radios. A modifier with a price delta of 0 shows no price, and one of 15 shows that amount
  // with a plus before it. Toggling passes the whole group along with the chosen ids, since
  // modifierIds is one list for all groups.
  return (
    <FormSheet
      visible={visible}
      title={`Corregir ${options.productName}`}
      subtitle={
        options.requiresAuthorization
          ? "La cocina recibe una comanda de CAMBIO. Pide autorización."
          : "Todavía no sale a cocina: se corrige sin más."
      }
      submitLabel="Guardar corrección"
      savingLabel="Guardando…"
      saving={busy}
      error={error}
      onSubmit={() =>
        run(() => onConfirm(options, draft), { fallbackError: "No se pudo corregir la linea." })
      }
      onClose={onClose}
    >
      {options.variants.length > 1 && (
        <Section title="TAMAÑO" gap={6}>
          {options.variants.map(({ menuItemId, label, price }) => (
            <OptionRow
              key={menuItemId}
              kind="radio"
              name={label}
              priceText={MXN(price)}
              picked={menuItemId === draft.menuItemId}
              onPress={() => change({ menuItemId })}
            />
          ))}
        </Section>
      )}
      <Section title="CANTIDAD">
        <Stepper
          value={draft.quantity}
          decreaseLabel="Quitar uno"
          increaseLabel="Agregar uno"
          onChange={(quantity) => change({ quantity })}
        />
      </Section>
      {options.modifierGroups.map((group) => (
        <Section key={group.id} title={group.name} gap={6}>
          {group.options.map(({ id, name, priceDelta }) => (
            <OptionRow
              key={id}
              kind="checkbox"
              name={name}
              priceText={priceDelta === 0 ? undefined : `+${MXN(priceDelta)}`}
              picked={draft.modifierIds.includes(id)}
              onPress={() => change({ modifierIds: toggleCorrectionModifier(draft.modifierIds, id, group) })}
            />
          ))}
        </Section>
      ))}
      <Section title="MOTIVO">
        <TextField
          accessibilityLabel="Motivo"
          placeholder="El cliente lo pidió grande"
          hint="Queda en la bitácora con el antes y el después."
          maxLength={200}
          value={draft.reason}
          onChangeText={(reason) => change({ reason })}
        />
      </Section>
    </FormSheet>
  );
}
