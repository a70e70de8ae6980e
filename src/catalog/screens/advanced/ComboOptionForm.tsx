import { LongChoice } from "#src/stock/screens/LongChoice.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { createAdminCatalogComboOption } from "../../api/productOptionsClient.ts";
import type { AdminCatalogProduct } from "../../rules/catalogRecords.ts";
import {
  comboOptionFormToInput,
  NEW_COMBO_OPTION_FORM,
  validateAdminCatalogComboOptionForm,
} from "../../rules/forms/optionForms.ts";
import { CardAction } from "../CardAction.tsx";
import { FormCard } from "./OptionGroupParts.tsx";
import { SaveButton } from "./SaveButton.tsx";
import { useCheckedForm } from "./useCheckedForm.ts";
import type { ProductConfiguration } from "./useProductConfiguration.ts";

interface ComboOptionFormProps {
  configuration: ProductConfiguration;
  groupId: string;
  /** Null while they load. */
  candidates: readonly AdminCatalogProduct[] | null;
  onClose(): void;
}

export function ComboOptionForm({ configuration, groupId, candidates, onClose }: ComboOptionFormProps) {
  const { api, busy, change } = configuration;
  const form = useCheckedForm(NEW_COMBO_OPTION_FORM, validateAdminCatalogComboOptionForm);

  async function send(): Promise<void> {
    await createAdminCatalogComboOption(groupId, comboOptionFormToInput(form.values), api);
    onClose();
  }

  const save = () => form.check() && change("combo-option", "Producto agregado al combo.", send);

  return (
    <FormCard title="Agregar producto al combo">
      <TextField
        label="Producto"
        placeholder="ID del producto"
        autoCapitalize="none"
        autoFocus
        readOnly={busy}
        {...form.text("menuItemId")}
      />
      {candidates ? (
        <LongChoice
          accessibilityLabel="Productos de la sucursal"
          options={optionsFromNamed(candidates)}
          value={form.values.menuItemId}
          onChange={(menuItemId) => form.set("menuItemId", menuItemId)}
        />
      ) : (
        <Muted>Cargando productos...</Muted>
      )}
      <Row equal align="start">
        <TextField
          label="Cantidad"
          inputMode="numeric"
          placeholder="1"
          readOnly={busy}
          {...form.text("includedQuantity")}
        />
        <AmountField label="Precio extra" readOnly={busy} {...form.text("extraPrice")} />
      </Row>
      <Row wrap gap={6}>
        <SaveButton
          configuration={configuration}
          change="combo-option"
          label="Agregar producto"
          onPress={save}
        />
        <CardAction label="Cancelar" disabled={busy} onPress={onClose} />
      </Row>
    </FormCard>
  );
}
