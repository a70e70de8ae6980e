import { useState } from "react";
import { mergeRows } from "#src/lib/mergeEdit.ts";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { replaceAdminCatalogProductAllergens } from "../../api/productSetsClient.ts";
import { getAdminCatalogProductDetail } from "../../api/productsClient.ts";
import { allergensToText, parseAdminCatalogAllergenIds } from "../../rules/forms/recipeForms.ts";
import { SaveButton } from "./SaveButton.tsx";
import type { SectionProps } from "./useProductConfiguration.ts";

export function AllergensSection({ configuration, detail: { allergens } }: SectionProps) {
  const { productId, api, busy, change } = configuration;
  const [text, setText] = useState(() => allergensToText(allergens));

  async function send(): Promise<void> {
    const current = (await getAdminCatalogProductDetail(productId, api)).allergens.map(({ id }) => id);
    const edited = parseAdminCatalogAllergenIds(text);
    const merged = mergeRows(String, { shown: allergens.map(({ id }) => id), edited, current });
    // One that is set by hand and comes with the recipe too is listed twice.
    await replaceAdminCatalogProductAllergens(productId, { allergenIds: [...new Set(merged)] }, api);
  }

  const save = () => change("allergens", "Alergenos actualizados.", send);

  return (
    <Stack gap={14}>
      <Muted>
        El catalogo actual no expone una lista de alergenos. Captura los IDs separados por coma o salto de
        línea.
      </Muted>
      <Row wrap gap={6}>
        {allergens.map(({ id, source, name }) => (
          <Pill key={`${source} ${id}`} tone="neutral">
            {name}
          </Pill>
        ))}
        {allergens.length === 0 && <Muted size={14}>Sin alergenos configurados.</Muted>}
      </Row>
      <TextField
        label="IDs de alergenos"
        placeholder="allergen_gluten, allergen_dairy"
        multiline
        readOnly={busy}
        value={text}
        onChangeText={setText}
      />
      <SaveButton configuration={configuration} change="allergens" label="Guardar alergenos" onPress={save} />
    </Stack>
  );
}
