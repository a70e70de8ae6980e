/*
 * Records a production of a recipe: how many batches were made and how much really came out. As
 * the user types, a preview compares that with what the recipe promises and shows a verdict.
 * Saving turns the form into the request, books the batch and hands its description to the book as
 * the notice.
 */
import { Card } from "#src/ui/display/Card.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { recordAdminProductionBatch } from "../../api/adminRecipesClient.ts";
import type { AdminRecipe } from "../../rules/recipes/adminRecipeRecords.ts";
import {
  describeBatch,
  NEW_PRODUCTION_FORM,
  type ProductionForm,
  previewProduction,
  productionFormToInput,
} from "../../rules/recipes/productionForm.ts";
import type { Recipes } from "./useRecipes.ts";

export function ProductionSheet({ book, recipe }: { book: Recipes; recipe: AdminRecipe }) {
  const { api, workspace } = book.admin;
  const form = useForm(NEW_PRODUCTION_FORM);
  // Worked out again from the form's values on each render, so the promise, the placeholder and
  // the verdict keep up with the typing.
  const { expected, verdict, isLoss } = previewProduction(recipe, form.values);

  async function save(values: ProductionForm): Promise<void> {
    // The branch comes from the device of the workspace and is undefined when either is missing.
    const input = productionFormToInput(recipe, values, workspace?.device?.branchId);
    // The notice is built from the reply, not from what was typed, and `finish` isn't reached if
    // the request fails.
    book.finish(describeBatch(await recordAdminProductionBatch(input, api)));
  }

  // The expected amount is just a placeholder. It is not a value of the form, so leaving the field
  // empty doesn't submit it.
  return (
    <FormSheet
      title="Registrar produccion"
      subtitle={`${recipe.name}. Los ingredientes salen del inventario y la receta entra con lo que de verdad rindio.`}
      cancelLabel="Cerrar"
      submitLabel="Registrar"
      savingLabel="Guardando..."
      {...form.sheet({ save })}
      // What failed may have been booked all the same, and the list must show it.
      onClose={() => (form.error ? book.finish("") : book.close())}
    >
      <TextField label="Tandas producidas" inputMode="decimal" maxLength={8} {...form.text("batchCount")} />
      <TextField
        label={`Cuanto salio (${recipe.yieldUnitCode})`}
        autoFocus
        inputMode="decimal"
        maxLength={12}
        placeholder={String(expected)}
        hint="Medido, no calculado. Cero si se echo a perder toda la olla."
        {...form.text("actualQuantity")}
      />
      <Card role="status" gap={2}>
        <Text weight={700}>{`La receta promete ${expected} ${recipe.yieldUnitCode}.`}</Text>
        <Text size={12.5} color={isLoss ? "danger" : "ink2"}>
          {verdict}
        </Text>
      </Card>
      <TextField label="Notas" placeholder="Opcional" maxLength={500} {...form.text("notes")} />
    </FormSheet>
  );
}
