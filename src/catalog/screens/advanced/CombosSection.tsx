import { useState } from "react";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { InView } from "#src/ui/layout/InView.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { listWholeAdminMenu } from "../../api/catalogListing.ts";
import { createAdminCatalogComboGroup } from "../../api/productOptionsClient.ts";
import { comboCandidates } from "../../rules/branchLists.ts";
import type { AdminCatalogProduct } from "../../rules/catalogRecords.ts";
import {
  NEW_COMBO_GROUP_FORM,
  optionGroupFormToInput,
  validateAdminCatalogModifierGroupForm,
} from "../../rules/forms/optionForms.ts";
import { comboOptionLabel } from "../../rules/optionLabels.ts";
import { CardAction } from "../CardAction.tsx";
import { ComboOptionForm } from "./ComboOptionForm.tsx";
import { FormCard, OptionGroupCard, OptionGroupFields } from "./OptionGroupParts.tsx";
import { SaveButton } from "./SaveButton.tsx";
import { useCheckedForm } from "./useCheckedForm.ts";
import type { ProductConfiguration, SectionProps } from "./useProductConfiguration.ts";

interface CombosSectionProps extends SectionProps {
  /** The products that the host has loaded. They stand in when the branch's whole menu can't be read. */
  catalogProducts: readonly AdminCatalogProduct[];
}

export function CombosSection({ configuration, detail, catalogProducts }: CombosSectionProps) {
  const { branchId } = detail.product;
  const [openGroupId, setOpenGroupId] = useState<string | null>(null);
  const readMenu = () => listWholeAdminMenu(branchId, configuration.api);
  const { state, data } = useLoad(openGroupId === null ? null : readMenu, [branchId], { onFocus: false });
  const candidates =
    state.status === "loading" ? null : comboCandidates(data ?? catalogProducts, detail.product);
  return (
    <Stack gap={14}>
      <Muted>
        Cada equipo recibe estas opciones al iniciar sesión con PIN y con internet. Hasta entonces vende el
        combo sin ellas y sin su costo extra.
      </Muted>
      {detail.comboGroups.map((group) => (
        <OptionGroupCard key={group.id} group={group}>
          <Stack gap={4}>
            {group.options.map((option) => (
              <Text key={option.id}>{comboOptionLabel(option)}</Text>
            ))}
            {group.options.length === 0 && <Muted>Sin productos configurados.</Muted>}
          </Stack>
          <Row>
            <CardAction
              icon="plus"
              label="Agregar producto"
              disabled={configuration.busy}
              onPress={() => setOpenGroupId(group.id)}
            />
          </Row>
        </OptionGroupCard>
      ))}
      <ComboGroupForm configuration={configuration} />
      {openGroupId !== null && (
        <InView key={openGroupId}>
          <ComboOptionForm
            configuration={configuration}
            groupId={openGroupId}
            candidates={candidates}
            onClose={() => setOpenGroupId(null)}
          />
        </InView>
      )}
    </Stack>
  );
}

function ComboGroupForm({ configuration }: { configuration: ProductConfiguration }) {
  const { productId, api, busy, change } = configuration;
  const form = useCheckedForm(NEW_COMBO_GROUP_FORM, validateAdminCatalogModifierGroupForm);

  async function send(): Promise<void> {
    await createAdminCatalogComboGroup(productId, optionGroupFormToInput(form.values), api);
    form.reset(NEW_COMBO_GROUP_FORM);
  }

  const save = () => form.check() && change("combo-group", "Grupo de combo creado.", send);

  return (
    <FormCard title="Nuevo grupo de combo">
      <OptionGroupFields form={form} busy={busy} />
      <Row>
        <SaveButton
          configuration={configuration}
          change="combo-group"
          label="Crear grupo de combo"
          onPress={save}
        />
      </Row>
    </FormCard>
  );
}
