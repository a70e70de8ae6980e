/*
 * Lays out the fields of an inventory article, whether new or being edited. Values, errors and
 * setters live in the form passed in, which the parts below share. The unit buttons only tell
 * onPick which field was tapped; the parent opens the picker and writes the code back. When the
 * list of units is empty, those buttons give way to text or disappear.
 */
import { Chip } from "#src/ui/controls/Chip.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import type { Form } from "#src/ui/hooks/useForm.ts";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { AdminInventoryUnit } from "../../rules/inventory/adminInventoryRecords.ts";
import { type AdminInventoryItemForm, MAX_ARTICLE_NAME_LENGTH } from "../../rules/inventory/articleForm.ts";
import { unitPickerLabel } from "../../rules/inventory/unitCatalog.ts";
import styles from "../stock.module.css";
import { UnitPickerField } from "./unitPicker.tsx";

/**
 * These names are both form fields and the keys by which the parent finds the picker's texts.
 */
export type UnitField = "unitCode" | "purchaseUnitCode";

export interface ArticleChoices {
  branches: readonly { id: string; name: string }[];
  /** Empty when the catalogue could not be loaded. */
  units: readonly AdminInventoryUnit[];
}

interface ArticleFieldsProps extends ArticleChoices {
  form: Form<AdminInventoryItemForm>;
  /**
   * True for an existing article, whose stock can't be typed here.
   */
  editing: boolean;
  onPick(field: UnitField): unknown;
}

export function ArticleFields(props: ArticleFieldsProps) {
  const { form, editing, branches } = props;
  // Writes the opposite of the value in this render. The tick and the active look come from that
  // same boolean, so they can't disagree.
  const toggle = (name: "trackStock" | "active", label: string) => (
    <Chip
      label={label}
      icon={form.values[name] ? "check" : undefined}
      active={form.values[name]}
      onPress={() => form.set(name, !form.values[name])}
    />
  );
  // Stock can be typed for a new article only; when editing, the field is disabled and its hint
  // names the ways to change it. The cost hint appears once a purchase unit is set, when it could
  // be unclear which unit the cost is for: with "kg" as the unit of use it reads "Por kg."
  return (
    <>
      <ChoiceChips label="Sucursal" options={optionsFromNamed(branches)} {...form.choice("branchId")} />
      <TextField
        label="Nombre"
        autoFocus
        placeholder="Harina, queso, caja..."
        maxLength={MAX_ARTICLE_NAME_LENGTH}
        {...form.text("name")}
      />
      <UseUnit {...props} />
      <Row equal align="start" gap={10}>
        <AmountField
          label="Costo"
          maxLength={11}
          hint={form.values.purchaseUnitCode && `Por ${form.values.unitCode}.`}
          {...form.text("defaultCost")}
        />
        <TextField
          label="Stock"
          inputMode="decimal"
          placeholder="0"
          maxLength={14}
          disabled={editing}
          hint={editing && "Usa Ajuste o Merma para cambiar stock."}
          {...form.text("stockQuantity")}
        />
      </Row>
      <TextField
        label="Mínimo"
        inputMode="decimal"
        placeholder="0"
        maxLength={13}
        {...form.text("minStockQuantity")}
      />
      <YieldBox {...props} />
      <Row>
        {toggle("trackStock", "Controlar stock")}
        {toggle("active", "Activo")}
      </Row>
    </>
  );
}

function UseUnit({ form, editing, units, onPick }: ArticleFieldsProps) {
  const { unitCode } = form.values;
  // Shared by both branches below, so an error on the unit shows even when there is no catalogue
  // to pick from.
  const field = { label: "Unidad", error: form.errors.unitCode };
  // With nothing to pick, an edit shows the code it keeps, and a new article is told that the
  // catalogue isn't available.
  if (units.length === 0) {
    return (
      <Field {...field}>
        <Text>{editing ? `${unitCode} (sin cambios)` : "Catalogo de unidades no disponible."}</Text>
      </Field>
    );
  }
  const name = unitPickerLabel(units, unitCode);
  return (
    <UnitPickerField
      {...field}
      value={name}
      accessibilityLabel={`Unidad de uso: ${name}`}
      onPress={() => onPick("unitCode")}
    />
  );
}

/**
 * The yield is how many units of use come from one purchase unit. By the examples in the text, a
 * sack used by the kilo gives 25, and a raw kilo that leaves 700 g cooked gives 0.7.
 */
function YieldBox({ form, units, onPick }: ArticleFieldsProps) {
  // If this is empty, the placeholder and the accessibility label both say that the unit is the
  // same as the one of use.
  const purchaseUnit = unitPickerLabel(units, form.values.purchaseUnitCode);
  // Without units the picker is left out, but the yield can still be typed.
  return (
    <Stack className={styles.well}>
      <Stack gap={2}>
        <Text weight={700}>Rendimiento</Text>
        <Muted size={12}>
          Solo si lo que compras no es igual a lo que usas. Un costal de frijol son 25 kg; un kilo de bistec
          crudo deja 700 g cocidos.
        </Muted>
      </Stack>
      {units.length > 0 && (
        <UnitPickerField
          label="Unidad de compra"
          value={purchaseUnit}
          placeholder="Igual que la de uso"
          accessibilityLabel={`Unidad de compra: ${purchaseUnit || "igual que la de uso"}`}
          error={form.errors.purchaseUnitCode}
          onPress={() => onPick("purchaseUnitCode")}
        />
      )}
      <TextField
        label={`Unidades de ${form.values.unitCode || "uso"} por unidad de compra`}
        inputMode="decimal"
        placeholder="1"
        maxLength={12}
        {...form.text("yieldFactor")}
      />
    </Stack>
  );
}
