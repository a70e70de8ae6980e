/*
 * Links a recipe to a dish of the catalogue, with the quantity that the dish takes, or removes
 * that link. Choosing a dish loads its current lines, which supply the quantity first shown. Both
 * buttons lead to the same routine, which reads the lines again, changes them for this recipe and
 * writes them back. When that succeeds, the book gets a notice through `finish`; an error appears
 * in the footer and the sheet stays.
 */
import { useState } from "react";
import { parseRecipeQuantity } from "#src/catalog/rules/menuNumbers.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { getAdminMenuItemLines, setAdminMenuItemLines } from "../../api/adminRecipesClient.ts";
import type { AdminRecipe } from "../../rules/recipes/adminRecipeRecords.ts";
import { relinkRecipe } from "../../rules/recipes/recipeRules.ts";
import { INVALID_QUANTITY_MESSAGE } from "../../rules/typedNumbers.ts";
import { BranchHint } from "../BranchHint.tsx";
import { EntryList } from "../Entry.tsx";
import type { Recipes } from "./useRecipes.ts";

export function DishLinkSheet({ book, recipe }: { book: Recipes; recipe: AdminRecipe }) {
  const { api, branches } = book.admin;
  const dishes = book.load.data?.dishes ?? [];
  // An empty id means that no dish has been chosen; the load is then null and `relink` refuses.
  const [menuItemId, setMenuItemId] = useState("");
  // Null means untouched and differs from an emptied field: `??` passes over null but keeps "", so
  // clearing the field doesn't bring the stored quantity back.
  const [typedQuantity, setTypedQuantity] = useState<string | null>(null);
  const current = useLoad(menuItemId ? () => getAdminMenuItemLines(menuItemId, api) : null, [menuItemId], {
    resetOnChange: true,
    onFocus: false,
  });
  // Adding waits for this, or the fallback of 1 could be sent for a dish whose linked quantity
  // hasn't arrived yet.
  const reading = menuItemId !== "" && current.state.status === "loading";
  // The unit must match as well as the recipe, since the quantity is shown under a label with the
  // recipe's yield unit. A line in another unit isn't offered as the starting value.
  const linked = current.data?.find(
    (line) => line.recipeId === recipe.id && line.unit_code === recipe.yieldUnitCode,
  );
  // What the dish takes now, until somebody types.
  const quantityText = typedQuantity ?? String(linked?.quantity ?? 1);
  const { run, busy, busyKey, error } = useAction();

  async function relink(change: "link" | "unlink"): Promise<void> {
    if (!menuItemId) throw new Error("Selecciona un platillo.");
    // For "unlink" null is what tells `relinkRecipe` to take the recipe out, and the typed text
    // isn't parsed at all. That is why the check below tests `change` too: null is an error only
    // when linking.
    const quantity = change === "link" ? parseRecipeQuantity(quantityText) : null;
    if (change === "link" && quantity === null) throw new Error(INVALID_QUANTITY_MESSAGE);
    // The dish's lines are read afresh right before the write, because the whole list is sent
    // back. Building it from `current` could undo a change made since the dish was chosen.
    const lines = relinkRecipe(await getAdminMenuItemLines(menuItemId, api), recipe, quantity);
    await setAdminMenuItemLines({ menuItemId, lines }, api);
    book.finish(
      change === "link"
        ? `Listo. Ese platillo descuenta ${quantity} ${recipe.yieldUnitCode} de ${recipe.name}.`
        : `${recipe.name} ya no forma parte de ese platillo.`,
    );
  }

  // The key lets `busyKey` tell which of the two buttons started the action, so only that one
  // shows progress while both are disabled.
  const submit = (change: "link" | "unlink") => run(() => relink(change), { key: change });

  // The list is long, so what follows the choice stays in sight below it.
  const footer = (
    <>
      <TextField
        label={`Cuanto lleva (${recipe.yieldUnitCode})`}
        inputMode="decimal"
        disabled={busy}
        value={quantityText}
        onChangeText={setTypedQuantity}
      />
      <Notice tone="danger">{error}</Notice>
      <Row equal gap={10}>
        <Button
          variant="secondary"
          label="Quitar"
          disabled={busy}
          busy={busyKey === "unlink"}
          onPress={() => submit("unlink")}
        />
        <Button submit label="Agregar" disabled={busy || reading} busy={busyKey === "link"} />
      </Row>
    </>
  );

  // Submitting the sheet counts as linking; unlinking needs its own button. A request to close is
  // ignored while an action runs.
  return (
    <AdaptiveSheet
      closeButton
      title="Usar en un platillo"
      subtitle={recipe.name}
      maxWidth={540}
      footer={footer}
      onSubmit={() => submit("link")}
      onClose={() => busy || book.close()}
    >
      <EntryList empty="Sin platillos en el catalogo.">
        {dishes.map((dish) => (
          <ListRow
            key={dish.id}
            title={`${dish.name} · ${dish.categoryName}`}
            subtitle={<BranchHint branches={branches} branchId={dish.branchId} />}
            selected={dish.id === menuItemId}
            chevron={false}
            disabled={busy}
            onPress={() => setMenuItemId(dish.id)}
          />
        ))}
      </EntryList>
    </AdaptiveSheet>
  );
}
