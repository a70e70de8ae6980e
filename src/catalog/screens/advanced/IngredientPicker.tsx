/*
 * Shows the inventory articles as a card of buttons, one per article, and reports the pressed one
 * to the parent. It keeps no state of its own: the list comes in as a prop, and a choice or a
 * cancellation goes out through the two callbacks. A null list reads as still loading, while an
 * empty one reads as an inventory without articles.
 */
import type { AdminInventoryItem } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { namesakeSuffix } from "#src/stock/rules/stockTexts.ts";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { CardAction } from "../CardAction.tsx";

interface IngredientPickerProps {
  /** Null while they load. */
  articles: readonly AdminInventoryItem[] | null;
  onPick(article: AdminInventoryItem): void;
  onCancel(): void;
}

export function IngredientPicker({ articles, onPick, onCancel }: IngredientPickerProps) {
  // Until a workspace is there, an empty list stands in, so the labels can still be built. The
  // suffix gets the whole article list as well as the branches, because it depends on more than
  // the one article.
  const branches = useLocalWorkspace().workspace?.branches ?? [];
  return (
    <Card accent>
      <Text weight={700}>Selecciona un ingrediente</Text>
      <Row wrap gap={6}>
        {articles === null && <Muted>Cargando inventario...</Muted>}
        {articles?.length === 0 && <Muted>Sin artículos en inventario.</Muted>}
        {articles?.map((article) => (
          <CardAction
            key={article.id}
            label={`${article.name} (${article.unit_code})${namesakeSuffix(article, articles, branches)}`}
            onPress={() => onPick(article)}
          />
        ))}
      </Row>
      <Button variant="ghost" size="sm" label="Cancelar" onPress={onCancel} />
    </Card>
  );
}
