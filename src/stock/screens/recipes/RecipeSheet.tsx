/*
 * Creates a recipe or edits a stored one, with pickers that open above the sheet for its unit and
 * ingredients. The form starts from a draft taken once when the sheet mounts. A new recipe is sent
 * as drafted, while an edit is first applied to a fresh copy of the stored recipe, so that changes
 * made elsewhere in the meantime are taken into account. An ingredient that isn't in the inventory
 * can be created on the way and joins the draft at once.
 */
import { useState } from "react";
import { validateAdminRecipeForm } from "#src/catalog/rules/forms/recipeForms.ts";
import { mergeRows } from "#src/lib/mergeEdit.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { createAdminInventoryItem } from "../../api/adminInventoryClient.ts";
import { createAdminRecipe, getAdminRecipeDetail, updateAdminRecipe } from "../../api/adminRecipesClient.ts";
import type { AdminInventoryItem } from "../../rules/inventory/adminInventoryRecords.ts";
import {
  type AdminInventoryItemForm,
  emptyItemForm,
  itemFormToInput,
} from "../../rules/inventory/articleForm.ts";
import { unitPickerLabel } from "../../rules/inventory/unitCatalog.ts";
import type { AdminRecipe, AdminRecipeDetail } from "../../rules/recipes/adminRecipeRecords.ts";
import {
  NEW_RECIPE_DRAFT,
  type RecipeDraft,
  recipeDraftToInput,
  recipeLinesError,
  recipeToDraft,
  withArticleLine,
} from "../../rules/recipes/recipeDraft.ts";
import { ItemFormSheetView } from "../articles/ItemFormSheetView.tsx";
import { UnitPickerModal } from "../articles/unitPicker.tsx";
import { ArticlePicker } from "./ArticlePicker.tsx";
import { RecipeLines } from "./RecipeLines.tsx";
import { InformationSection, ProductionSection } from "./recipeSections.tsx";
import type { Recipes } from "./useRecipes.ts";

export function RecipeSheet({ book, detail }: { book: Recipes; detail?: AdminRecipeDetail }) {
  const { api, branches, ownBranchId } = book.admin;
  const { units = [], articles = [] } = book.load.data ?? {};
  // Undefined for a new recipe; the titles, the notice and the choice between creating and
  // updating all follow from it.
  const stored = detail?.recipe;
  // The initializer runs once, so this draft stays as it was even if `detail` changes later.
  // `update` needs it as the starting point against which the user's edits are told apart.
  const [shown] = useState(() => (detail ? recipeToDraft(detail) : NEW_RECIPE_DRAFT));
  const form = useForm(shown);
  // A single value, so at most one of the three is open above the form. Going from the article
  // list to a new article replaces the list instead of stacking on it.
  const [above, setAbove] = useState<"unit" | "articles" | "newArticle" | null>(null);
  const closeAbove = () => setAbove(null);

  function validate(draft: RecipeDraft) {
    const { valid, errors } = validateAdminRecipeForm(draft);
    const linesError = recipeLinesError(draft);
    // Set on every validation, also when the lines are fine, so the result of an earlier attempt
    // doesn't linger. The message concerns the lines as a whole and goes to the form's general
    // error, apart from the errors by field.
    form.setError(linesError);
    return { valid: valid && !linesError, errors };
  }

  async function update(recipeId: string): Promise<AdminRecipe> {
    const current = recipeToDraft(await getAdminRecipeDetail(recipeId, api));
    // Three versions are needed to tell whose change is whose. With A and B shown, A alone after
    // editing, and A, B and C stored now, B was removed here while C was added elsewhere; two
    // lists alone couldn't show that. Lines are matched by `refId`.
    const lines = mergeRows(({ refId }) => refId, {
      shown: shown.lines,
      edited: form.values.lines,
      current: current.lines,
    });
    // `lines` comes after the spread so that the merged list replaces the one from `appliedTo`.
    return updateAdminRecipe(recipeId, recipeDraftToInput({ ...form.appliedTo(current), lines }), api);
  }

  async function save(draft: RecipeDraft): Promise<void> {
    // The notice uses the name from the reply. If either request fails, `finish` isn't reached.
    const { name } = await (stored ? update(stored.id) : createAdminRecipe(recipeDraftToInput(draft), api));
    book.finish(`Receta ${name} ${stored ? "actualizada" : "creada"}.`);
  }

  function chooseUnit(code: string): void {
    form.set("yieldUnitCode", code);
    closeAbove();
  }

  function addLine(article: AdminInventoryItem): void {
    // The helper gets the whole draft, not just its lines, and its result is patched into the
    // form.
    form.patch(withArticleLine(form.values, article));
    closeAbove();
  }

  async function createArticle(values: AdminInventoryItemForm): Promise<void> {
    // Creation has to come first, because the new line is made from the article in the reply. If
    // it fails, no line is added and the form above isn't closed from here.
    const article = await createAdminInventoryItem(itemFormToInput(values), api);
    addLine(article);
    // Deliberately not awaited: the article is already in the draft, so saving it needn't wait for
    // what the book does next.
    void book.changed(`Ingrediente "${article.name}" creado.`);
  }

  // `onClose` follows the spread of `form.sheet`, so the book's own close wins. A new article
  // starts in the branch of the draft, or in the user's own branch when the draft has none.
  return (
    <>
      <FormSheet
        title={stored ? "Editar receta" : "Nueva receta"}
        subtitle={stored?.name ?? "Configura cómo se descuenta el inventario al vender."}
        closeButton
        maxWidth={600}
        submitLabel="Guardar receta"
        {...form.sheet({ validate, save })}
        onClose={book.close}
      >
        <InformationSection
          form={form}
          branches={branches}
          unitName={unitPickerLabel(units, form.values.yieldUnitCode)}
          onPickUnit={() => setAbove("unit")}
        />
        <ProductionSection form={form} stored={stored} />
        <RecipeLines {...form.choice("lines")} onAdd={() => setAbove("articles")} />
        <TextField
          label="Notas"
          multiline
          placeholder="Preparación, mermas esperadas..."
          {...form.text("notes")}
        />
      </FormSheet>
      {above === "unit" && (
        <UnitPickerModal
          title="Unidad de rendimiento"
          subtitle="En qué se mide lo que produce esta receta."
          units={units}
          selected={form.values.yieldUnitCode}
          onSelect={chooseUnit}
          onClose={closeAbove}
        />
      )}
      {above === "articles" && (
        <ArticlePicker
          articles={articles}
          branches={branches}
          onSelect={addLine}
          onCreate={() => setAbove("newArticle")}
          onClose={closeAbove}
        />
      )}
      {above === "newArticle" && (
        <ItemFormSheetView
          initial={emptyItemForm(form.values.branchId || ownBranchId)}
          branches={branches}
          units={units}
          unitsError={null}
          onSave={createArticle}
          onClose={closeAbove}
        />
      )}
    </>
  );
}
