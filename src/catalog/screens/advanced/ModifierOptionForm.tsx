/*
 * Adds an option to a modifier group, or edits or deletes an existing one. Saving checks the form
 * and passes `send` to the configuration's `change`; deleting asks for confirmation first and goes
 * through `change` under a key of its own. Both close the form as soon as their request succeeds,
 * before `change` has read the product again.
 */
import { requireListed } from "#src/store/api/adminReplies.ts";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import {
  createAdminCatalogModifier,
  deleteAdminCatalogModifier,
  updateAdminCatalogModifier,
} from "../../api/productOptionsClient.ts";
import { getAdminCatalogProductDetail } from "../../api/productsClient.ts";
import type { AdminCatalogModifier } from "../../rules/catalogRecords.ts";
import {
  modifierFormToInput,
  modifierToForm,
  NEW_MODIFIER_FORM,
  validateAdminCatalogModifierForm,
} from "../../rules/forms/optionForms.ts";
import { CardAction } from "../CardAction.tsx";
import { FormCard } from "./OptionGroupParts.tsx";
import { SaveButton } from "./SaveButton.tsx";
import { useCheckedForm } from "./useCheckedForm.ts";
import type { ProductConfiguration } from "./useProductConfiguration.ts";

interface ModifierOptionFormProps {
  configuration: ProductConfiguration;
  /**
   * Needed to create an option. Updating and deleting go by the option's own id.
   */
  groupId: string;
  /** Without one, the form adds an option to the group. */
  modifier?: AdminCatalogModifier;
  onClose(): void;
}

export function ModifierOptionForm({ configuration, groupId, modifier, onClose }: ModifierOptionFormProps) {
  const { productId, api, busy, change } = configuration;
  // The starting values are taken from `modifier` on mounting. To show another option the parent
  // has to mount a new form, which ModifiersSection does through a key.
  const form = useCheckedForm(
    modifier ? modifierToForm(modifier) : NEW_MODIFIER_FORM,
    validateAdminCatalogModifierForm,
  );

  async function update(modifierId: string): Promise<void> {
    const { modifierGroups } = await getAdminCatalogProductDetail(productId, api);
    // The detail holds options inside their groups, so they are flattened before the search: two
    // groups with 2 and 3 options give one list of 5. The option is thus found by its id whichever
    // group lists it.
    const listed = modifierGroups.flatMap(({ modifiers }) => modifiers);
    const current = modifierToForm(requireListed(listed, modifierId));
    await updateAdminCatalogModifier(modifierId, modifierFormToInput(form.appliedTo(current)), api);
  }

  // `onClose` comes last, so a rejected request keeps the form open with its values while `change`
  // shows the error.
  async function send(): Promise<void> {
    if (modifier) await update(modifier.id);
    else await createAdminCatalogModifier(groupId, modifierFormToInput(form.values), api);
    onClose();
  }

  // Declining the question returns before `change`, so neither the busy state nor the messages are
  // touched.
  async function remove({ id, name }: AdminCatalogModifier): Promise<void> {
    const question = { title: "Eliminar opción", message: `Eliminar ${name}?` };
    if (!(await askConfirmation({ ...question, confirmLabel: "Eliminar", destructive: true }))) return;
    // Closing is chained to the deletion: the form disappears after a success and stays open when
    // the request fails.
    await change("modifier-delete", "Opción eliminada.", () =>
      deleteAdminCatalogModifier(id, api).then(onClose),
    );
  }

  // An invalid form ends at `check`, which has shown its messages by then, and no change begins.
  const save = () =>
    form.check() && change("modifier", modifier ? "Opción actualizada." : "Opción creada.", send);

  return (
    <FormCard title={modifier ? "Editar opción" : "Nueva opción"}>
      <Row equal align="start">
        <TextField
          label="Nombre"
          placeholder="Extra queso"
          autoFocus
          readOnly={busy}
          {...form.text("name")}
        />
        <AmountField label="Precio adicional" readOnly={busy} {...form.text("priceDelta")} />
      </Row>
      <Row wrap gap={6}>
        <SaveButton
          configuration={configuration}
          change="modifier"
          label={modifier ? "Guardar opción" : "Crear opción"}
          onPress={save}
        />
        {modifier && (
          <CardAction
            variant="dangerSoft"
            label="Eliminar"
            disabled={busy}
            onPress={() => remove(modifier)}
          />
        )}
        <CardAction label="Cancelar" disabled={busy} onPress={onClose} />
      </Row>
    </FormCard>
  );
}
