/*
 * Renders two parts of a recipe's edit form: what it yields and where it is available, and whether
 * it is produced in batches. Neither section keeps a copy of the draft. Values and edits go
 * through the `form` handed in, by spreading what `form.text` and `form.choice` return into the
 * fields. The unit is the exception: pressing its field calls back to the owner, which supplies
 * the name to show. The production section also looks at the saved record to decide which rows
 * make sense.
 */
import { useState } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { SwitchRow } from "#src/ui/controls/Switch.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import type { Form } from "#src/ui/hooks/useForm.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { AdminRecipe } from "../../rules/recipes/adminRecipeRecords.ts";
import type { RecipeDraft } from "../../rules/recipes/recipeDraft.ts";
import { UnitPickerField } from "../articles/unitPicker.tsx";

/**
 * The chip values are real booleans, so they match the draft's `active` without a conversion from
 * text.
 */
const ACTIVITY = [
  { value: true, label: "Activa" },
  { value: false, label: "Inactiva" },
];

interface InformationSectionProps {
  form: Form<RecipeDraft>;
  branches: readonly { id: string; name: string }[];
  /**
   * This is display text; the draft holds `yieldUnitCode`, and that field's error is the one shown
   * beside the name.
   */
  unitName: string;
  onPickUnit(): unknown;
}

/**
 * "Todas" has the empty string as its value and comes ahead of the branches, so a draft whose
 * `branchId` is "" shows that chip as chosen.
 */
export function InformationSection({ form, branches, unitName, onPickUnit }: InformationSectionProps) {
  return (
    <Section title="INFORMACIÓN">
      <TextField
        label="Nombre"
        autoFocus
        placeholder="Salsa roja, Tacos al pastor..."
        {...form.text("name")}
      />
      <Row equal align="start" gap={10}>
        <TextField label="Rendimiento" inputMode="decimal" placeholder="1" {...form.text("yieldQuantity")} />
        <UnitPickerField
          label="Unidad"
          value={unitName}
          error={form.errors.yieldUnitCode}
          onPress={onPickUnit}
        />
      </Row>
      <ChoiceChips
        label="Disponible en"
        options={[{ value: "", label: "Todas" }, ...optionsFromNamed(branches)]}
        {...form.choice("branchId")}
      />
    </Section>
  );
}

/** `stored` is the recipe as the server holds it; a new one has none. */
export function ProductionSection({ form, stored }: { form: Form<RecipeDraft>; stored?: AdminRecipe }) {
  // Whether the help text is open is kept outside the form, so unfolding it does not touch the
  // draft.
  const [explaining, setExplaining] = useState(false);
  // The stock line depends on `stored.isStocked`, not on the switch above it. Turning the switch
  // on in the draft therefore shows no quantity until the saved record is stocked too. The active
  // or inactive choice needs a stored recipe, so a new one is not offered it.
  return (
    <Section title="PRODUCCIÓN" gap={6}>
      <SwitchRow
        label="Producción por lote"
        description="Se prepara previamente y se descuenta de existencias al vender."
        {...form.choice("isStocked")}
      />
      <Row>
        <Button
          variant="link"
          size="sm"
          label={`¿Cómo funciona? ${explaining ? "▲" : "▼"}`}
          onPress={() => setExplaining(!explaining)}
        />
      </Row>
      {explaining && (
        <Notice tone="neutral">
          Para lo que la cocina prepara por adelantado: una olla de salsa, una tanda de masa. Al vender un
          platillo se descuenta esta receta, no sus ingredientes — esos ya salieron cuando se hizo el lote.
          Requiere registrar la producción.
        </Notice>
      )}
      {stored?.isStocked && (
        <Muted>{`Existencias: ${stored.stockQuantity} ${stored.yieldUnitCode}. Se ajustan registrando producción.`}</Muted>
      )}
      {stored && <ChoiceChips accessibilityLabel="Estado" options={ACTIVITY} {...form.choice("active")} />}
    </Section>
  );
}
