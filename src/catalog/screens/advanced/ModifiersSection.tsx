/*
 * Lists a product's modifier groups as cards, with their options as chips, and places the forms
 * that change them. Two pieces of state steer it: the id of the group being edited, and the option
 * form that is open. The option form appears inside its group's card, while the group form stands
 * below all cards and creates a group unless one is being edited. The forms and the group deletion
 * all send through the shared `configuration`, whose next read brings the new list.
 */
import { useState } from "react";
import { Chip } from "#src/ui/controls/Chip.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { InView } from "#src/ui/layout/InView.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { deleteAdminCatalogModifierGroup } from "../../api/productOptionsClient.ts";
import type { AdminCatalogModifier, AdminCatalogModifierGroup } from "../../rules/catalogRecords.ts";
import { modifierLabel } from "../../rules/optionLabels.ts";
import { CardAction } from "../CardAction.tsx";
import { ModifierGroupForm } from "./ModifierGroupForm.tsx";
import { ModifierOptionForm } from "./ModifierOptionForm.tsx";
import { OptionGroupCard } from "./OptionGroupParts.tsx";
import type { SectionProps } from "./useProductConfiguration.ts";

export function ModifiersSection({ configuration, detail: { modifierGroups } }: SectionProps) {
  const { api, busy, change } = configuration;
  // Keeps the id and not the group itself, so that after each read the edited group comes from the
  // new detail.
  const [editedGroupId, setEditedGroupId] = useState<string | null>(null);
  // Null means that no option form is open. A `groupId` alone opens an empty form in that group;
  // with a `modifier` the form edits it. One value serves all cards, so opening a form in one
  // closes the one in another. The option's id is also the key around the form: going from one
  // chip to the next mounts a fresh form instead of keeping the earlier option's values.
  const [openOption, setOpenOption] = useState<{ groupId: string; modifier?: AdminCatalogModifier } | null>(
    null,
  );
  // Undefined when nothing is being edited, and also once the edited group is gone from the list.
  // Either way the form below gets another key, starts anew and creates a group.
  const editedGroup = modifierGroups.find(({ id }) => id === editedGroupId);

  // The change starts after the confirmation, so the sheet is not busy while the question is open.
  async function removeGroup({ id, name }: AdminCatalogModifierGroup): Promise<void> {
    const question = { title: "Eliminar grupo", message: `Eliminar ${name} y sus opciones?` };
    if (!(await askConfirmation({ ...question, confirmLabel: "Eliminar", destructive: true }))) return;
    await change("modifier-group-delete", "Grupo eliminado.", () => deleteAdminCatalogModifierGroup(id, api));
  }

  return (
    <Stack gap={14}>
      {modifierGroups.map((group) => (
        <OptionGroupCard key={group.id} group={group}>
          <ModifierChips
            modifiers={group.modifiers}
            editedId={openOption?.modifier?.id}
            onPress={(modifier) => setOpenOption({ groupId: group.id, modifier })}
          />
          <Row wrap gap={6}>
            <CardAction label="Editar grupo" disabled={busy} onPress={() => setEditedGroupId(group.id)} />
            <CardAction
              label="Agregar opción"
              disabled={busy}
              onPress={() => setOpenOption({ groupId: group.id })}
            />
            <CardAction
              variant="dangerSoft"
              label="Eliminar"
              disabled={busy}
              onPress={() => removeGroup(group)}
            />
          </Row>
          {openOption?.groupId === group.id && (
            <InView key={openOption.modifier?.id}>
              <ModifierOptionForm
                configuration={configuration}
                {...openOption}
                onClose={() => setOpenOption(null)}
              />
            </InView>
          )}
        </OptionGroupCard>
      ))}
      <ModifierGroupForm
        key={editedGroup?.id}
        configuration={configuration}
        group={editedGroup}
        onLeaveEdit={() => setEditedGroupId(null)}
      />
    </Stack>
  );
}

interface ModifierChipsProps {
  modifiers: readonly AdminCatalogModifier[];
  /**
   * Undefined while no option is open or a new one is being added; then no chip is active.
   */
  editedId: string | undefined;
  onPress(modifier: AdminCatalogModifier): void;
}

/**
 * A group without options gets a short text in place of an empty row.
 */
function ModifierChips({ modifiers, editedId, onPress }: ModifierChipsProps) {
  if (modifiers.length === 0) return <Muted>Sin opciones.</Muted>;
  return (
    <Row wrap gap={6}>
      {modifiers.map((modifier) => (
        <Chip
          key={modifier.id}
          label={modifierLabel(modifier)}
          active={modifier.id === editedId}
          onPress={() => onPress(modifier)}
        />
      ))}
    </Row>
  );
}
