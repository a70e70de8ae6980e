/*
 * Lists the ingredients of a recipe draft and lets the user change quantities, remove lines or ask
 * for another. It is fully controlled: each edit passes a complete new array to `onChange`, and
 * the list shows whatever comes back as `value`. Adding is left to the caller, who has the
 * articles to choose from.
 */
import { parseRecipeQuantity } from "#src/catalog/rules/menuNumbers.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { RecipeDraftLine } from "../../rules/recipes/recipeDraft.ts";
import styles from "../stock.module.css";

interface RecipeLinesProps {
  value: RecipeDraftLine[];
  onChange(lines: RecipeDraftLine[]): unknown;
  onAdd(): unknown;
}

export function RecipeLines({ value: lines, onChange, onAdd }: RecipeLinesProps) {
  // The line is found by its key, not by name or position. The one that changes becomes a new
  // object and the rest are reused, so the array held by the caller isn't mutated.
  const setQuantity = (key: string, quantity: string) =>
    onChange(lines.map((line) => (line.key === key ? { ...line, quantity } : line)));
  // A quantity is stored as the text that was typed, and a number is read from it just to mark the
  // field. Unreadable text therefore stays in the line, and refusing it on save is up to the
  // form's validation. Removing filters by key, so a second line with the same name would be kept.
  return (
    <Stack className={styles.well} gap={8}>
      <Row>
        <Stack gap={1} grow>
          <Text size={15} weight={700}>
            Ingredientes
          </Text>
          <Muted>Lo que lleva una tanda completa, no una porción.</Muted>
        </Stack>
        <Button variant="secondary" size="sm" label="+ Agregar" onPress={onAdd} />
      </Row>
      {lines.length === 0 && (
        <EmptyPanel
          compact
          icon="bag"
          title="Aún no hay ingredientes"
          message="Agrega el primer ingrediente de esta receta."
        />
      )}
      {lines.map(({ key, refName, quantity, unit_code }) => (
        <Row key={key}>
          <Text weight={600} grow>
            {refName}
          </Text>
          <TextField
            accessibilityLabel={`Cantidad de ${refName}`}
            inputMode="decimal"
            style={{ width: 170 }}
            right={<Muted style={{ paddingRight: 8 }}>{unit_code}</Muted>}
            invalid={parseRecipeQuantity(quantity) === null}
            value={quantity}
            onChangeText={(typed) => setQuantity(key, typed)}
          />
          <IconButton
            icon="trash"
            variant="ghost"
            accessibilityLabel={`Quitar ${refName}`}
            onPress={() => onChange(lines.filter((line) => line.key !== key))}
          />
        </Row>
      ))}
    </Stack>
  );
}
