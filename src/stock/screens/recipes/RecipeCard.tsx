/*
 * Shows one recipe with its yield, state, stock and linked dishes, and offers the actions for it.
 * The card keeps no state: it reads from the book whether the recipe is busy and hands every press
 * back to it. Stock and production appear just for recipes that are stocked.
 */
import { countText } from "#src/lib/text.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Row, Spacer } from "#src/ui/layout/Stack.tsx";
import type { AdminRecipe } from "../../rules/recipes/adminRecipeRecords.ts";
import { recipeStockWarning } from "../../rules/recipes/recipeRules.ts";
import { formatStockAvailability, formatUnitQuantity } from "../../rules/recipes/unitLabels.ts";
import { Entry } from "../Entry.tsx";
import type { Recipes } from "./useRecipes.ts";

export function RecipeCard({ book, recipe }: { book: Recipes; recipe: AdminRecipe }) {
  const { name, active, isStocked, yieldUnitCode } = recipe;
  // Busy is asked by recipe id, so an action on one recipe leaves the buttons of the other cards
  // usable.
  const busy = book.admin.isBusy(recipe.id);
  // One value drives two things: the tone of the stock pill and the line of text below it. The
  // pill needs `isStocked` too, while the text depends on the warning alone.
  const warning = recipeStockWarning(recipe);
  // While the recipe is busy the edit button shows the progress and the others are disabled. The
  // dish and production sheets need no more than the recipe at hand, so they are opened directly;
  // editing goes through `book.edit`, as the recipe sheet works from a detail. A recipe that isn't
  // stocked has no production button at all, rather than a disabled one.
  return (
    <Card padded={false}>
      <Entry
        title={name}
        subtitle={`Rinde ${formatUnitQuantity(recipe.yieldQuantity, yieldUnitCode)} · ${countText(recipe.lineCount, "ingrediente")}`}
        right={<Pill tone={active ? "success" : "neutral"}>{active ? "Activa" : "Inactiva"}</Pill>}
      >
        <Row wrap gap={6}>
          {isStocked && (
            <Pill tone={warning ? "warning" : "accent"}>
              {formatStockAvailability(recipe.stockQuantity, yieldUnitCode)}
            </Pill>
          )}
          <Pill>{countText(recipe.linkedMenuItemCount, "platillo")}</Pill>
        </Row>
        {warning && (
          <Text size={12.5} weight={600} color="warning">
            {warning}
          </Text>
        )}
        <Row>
          <Button
            variant="secondary"
            size="sm"
            icon="edit"
            label="Editar"
            busy={busy}
            onPress={() => book.edit(recipe)}
          />
          <Button
            variant="secondary"
            size="sm"
            icon="plus"
            label="Platillo"
            disabled={busy}
            onPress={() => book.open({ kind: "dish", recipe })}
          />
          {isStocked && (
            <Button
              variant="secondary"
              size="sm"
              icon="flame"
              label="Producir"
              disabled={busy}
              onPress={() => book.open({ kind: "production", recipe })}
            />
          )}
          <Spacer />
          <IconButton
            icon="trash"
            variant="danger"
            accessibilityLabel={`Eliminar ${name}`}
            disabled={busy}
            onPress={() => book.remove(recipe)}
          />
        </Row>
      </Entry>
    </Card>
  );
}
