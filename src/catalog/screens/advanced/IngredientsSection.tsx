/*
 * Edits the list of ingredients linked to a product and saves it as a whole. The rows live in
 * local state from the first render on, so typing, adding and removing send nothing until the save
 * button is pressed. Saving then reads the product again, merges the local edits with the rows the
 * server holds by now, and replaces the server's list with the result. The picker is opened here
 * too, and its articles are loaded at that moment.
 */
import { useState } from "react";
import { mergeRows } from "#src/lib/mergeEdit.ts";
import type { AdminInventoryItem } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { replaceAdminCatalogProductIngredients } from "../../api/productSetsClient.ts";
import { getAdminCatalogProductDetail } from "../../api/productsClient.ts";
import {
  type IngredientRow,
  ingredientLineToRow,
  ingredientRowsToInput,
  newIngredientRow,
} from "../../rules/forms/recipeForms.ts";
import { parseRecipeQuantity } from "../../rules/menuNumbers.ts";
import { CardAction } from "../CardAction.tsx";
import { IngredientPicker } from "./IngredientPicker.tsx";
import { SaveButton } from "./SaveButton.tsx";
import type { InventoryArticles } from "./useInventoryArticles.ts";
import type { SectionProps } from "./useProductConfiguration.ts";

/** The same article may stand in several rows, so each row has a key of its own. */
const withKey = (row: IngredientRow) => ({ ...row, key: crypto.randomUUID() });

export function IngredientsSection({
  configuration,
  detail,
  articles,
}: SectionProps & { articles: InventoryArticles }) {
  const { productId, api, busy, change } = configuration;
  // The rows as they stood when the section was mounted, kept as the base of the later merge. The
  // initializer runs once, so the random keys stay the same across renders, and a new `detail`
  // prop does not change this list.
  const [shown] = useState(() => detail.ingredients.map(ingredientLineToRow).map(withKey));
  // Starts as the very same array as `shown`. Edits must go on making copies, as `with`,
  // `toSpliced` and the spread do; changing it in place would alter the base too, and the merge
  // could no longer see the edit.
  const [rows, setRows] = useState(shown);
  const [picking, setPicking] = useState(false);

  // The picker opens before the articles are there, so it can show its loading text or the earlier
  // list. `load` rejects just when there is no earlier list to fall back on; then the picker
  // closes again and the sheet shows the failure.
  function openPicker(): void {
    setPicking(true);
    articles.load().catch((failure) => {
      setPicking(false);
      configuration.showFailure(failure);
    });
  }

  // Puts the new row at the end and closes the picker, so each further ingredient takes another
  // press of the add button.
  function add(article: AdminInventoryItem): void {
    setRows([...rows, withKey(newIngredientRow(article))]);
    setPicking(false);
  }

  async function send(): Promise<void> {
    // Refuses an unreadable quantity at once.
    ingredientRowsToInput(rows);
    // Read at save time, not taken from `detail`, because the list may have changed on the server
    // since the section was opened and the call below replaces all of it.
    const { ingredients } = await getAdminCatalogProductDetail(productId, api);
    // Rows are matched by ingredient id, since the random keys exist just in this section and the
    // freshly read rows have none.
    const versions = { shown, edited: rows, current: ingredients.map(ingredientLineToRow) };
    const merged = mergeRows<IngredientRow>(({ ingredientId }) => ingredientId, versions);
    await replaceAdminCatalogProductIngredients(productId, ingredientRowsToInput(merged), api);
  }

  // `send` throws on a bad quantity or a failed request; `change` turns either into the sheet's
  // error. After a success it reads the product again.
  const save = () => change("ingredients", "Ingredientes actualizados.", send);

  return (
    <Stack gap={14}>
      <Muted>Ingredientes que descuenta este producto al venderse (además de su receta, si tiene).</Muted>
      {rows.length === 0 ? (
        <Muted size={14}>Sin ingredientes vinculados.</Muted>
      ) : (
        <ListCard>
          {rows.map((row, position) => (
            <QuantityRow
              key={row.key}
              row={row}
              busy={busy}
              onQuantity={(quantity) => setRows(rows.with(position, { ...row, quantity }))}
              onRemove={() => setRows(rows.toSpliced(position, 1))}
            />
          ))}
        </ListCard>
      )}
      <CardAction icon="plus" label="Agregar ingrediente" disabled={busy} onPress={openPicker} />
      {picking && (
        <IngredientPicker articles={articles.items} onPick={add} onCancel={() => setPicking(false)} />
      )}
      <SaveButton
        configuration={configuration}
        change="ingredients"
        label="Guardar ingredientes"
        onPress={save}
      />
    </Stack>
  );
}

interface QuantityRowProps {
  row: IngredientRow;
  busy: boolean;
  onQuantity(quantity: string): void;
  onRemove(): void;
}

/**
 * The quantity stays the text that was typed, so a half-finished number is not lost. Text that
 * `parseRecipeQuantity` answers with null marks the field as invalid but stays in the row until it
 * is corrected, and saving refuses it.
 */
function QuantityRow({ row, busy, onQuantity, onRemove }: QuantityRowProps) {
  const actions = (
    <>
      <TextField
        accessibilityLabel={`Cantidad de ${row.ingredientName}`}
        inputMode="decimal"
        style={{ width: 104 }}
        readOnly={busy}
        invalid={parseRecipeQuantity(row.quantity) === null}
        value={row.quantity}
        onChangeText={onQuantity}
      />
      <IconButton
        icon="close"
        variant="ghost"
        accessibilityLabel={`Quitar ${row.ingredientName}`}
        disabled={busy}
        onPress={onRemove}
      />
    </>
  );
  return <ListRow title={row.ingredientName} subtitle={row.unit} actions={actions} />;
}
