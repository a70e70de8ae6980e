/*
 * Creates a modifier group, or edits the one it is given. Pressing save first checks the form,
 * then hands `send` to the configuration's `change`, which runs it, reads the product again and
 * shows the notice. An update applies the form to a group read at that moment, while a creation
 * sends the form's values as they are.
 */
import { requireListed } from "#src/store/api/adminReplies.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import {
  createAdminCatalogModifierGroup,
  updateAdminCatalogModifierGroup,
} from "../../api/productOptionsClient.ts";
import { getAdminCatalogProductDetail } from "../../api/productsClient.ts";
import type { AdminCatalogModifierGroup } from "../../rules/catalogRecords.ts";
import {
  NEW_MODIFIER_GROUP_FORM,
  optionGroupFormToInput,
  optionGroupToForm,
  validateAdminCatalogModifierGroupForm,
} from "../../rules/forms/optionForms.ts";
import { CardAction } from "../CardAction.tsx";
import { FormCard, OptionGroupFields } from "./OptionGroupParts.tsx";
import { SaveButton } from "./SaveButton.tsx";
import { useCheckedForm } from "./useCheckedForm.ts";
import type { ProductConfiguration } from "./useProductConfiguration.ts";

interface ModifierGroupFormProps {
  configuration: ProductConfiguration;
  /** Without one, the form creates a group. */
  group: AdminCatalogModifierGroup | undefined;
  onLeaveEdit(): void;
}

export function ModifierGroupForm({ configuration, group, onLeaveEdit }: ModifierGroupFormProps) {
  const { productId, api, busy, change } = configuration;
  const form = useCheckedForm(
    group ? optionGroupToForm(group) : NEW_MODIFIER_GROUP_FORM,
    validateAdminCatalogModifierGroupForm,
  );

  // The `group` prop may be older than what the server holds. The form is therefore applied to the
  // group as just read, and the outcome is what gets sent.
  async function update(groupId: string): Promise<void> {
    const { modifierGroups } = await getAdminCatalogProductDetail(productId, api);
    const current = optionGroupToForm(requireListed(modifierGroups, groupId));
    await updateAdminCatalogModifierGroup(groupId, optionGroupFormToInput(form.appliedTo(current)), api);
  }

  // The last two steps run after the request has succeeded, so a failure leaves the typed values
  // in place for another try.
  async function send(): Promise<void> {
    if (group) await update(group.id);
    else await createAdminCatalogModifierGroup(productId, optionGroupFormToInput(form.values), api);
    // Needed after a creation: `group` was undefined and stays so, which means the key given by
    // ModifiersSection does not change and would not by itself bring an empty form.
    form.reset(NEW_MODIFIER_GROUP_FORM);
    onLeaveEdit();
  }

  // A failed check gives false and stops here: the messages appear at the fields, no change is
  // started and the sheet does not become busy.
  const save = () =>
    form.check() && change("modifier-group", group ? "Grupo actualizado." : "Grupo creado.", send);

  return (
    <FormCard title={group ? "Editar grupo de modificadores" : "Nuevo grupo de modificadores"}>
      <OptionGroupFields form={form} busy={busy} autoFocus={group !== undefined} />
      <Row wrap gap={6}>
        <SaveButton
          configuration={configuration}
          change="modifier-group"
          label={group ? "Guardar grupo" : "Crear grupo"}
          onPress={save}
        />
        {group && <CardAction label="Cancelar" disabled={busy} onPress={onLeaveEdit} />}
      </Row>
    </FormCard>
  );
}
