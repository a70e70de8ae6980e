/*
 * Lets the user search the inventory by name and pick one article, or go on to register a new one.
 * The search text is the only state; the matches are worked out from it on each render, and every
 * outcome is reported through a callback. Picking doesn't close the sheet by itself, so the caller
 * has to do that.
 */
import { useState } from "react";
import { matchesSearch } from "#src/lib/text.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { AdminInventoryItem } from "../../rules/inventory/adminInventoryRecords.ts";
import { BranchHint } from "../BranchHint.tsx";

interface ArticlePickerProps {
  articles: readonly AdminInventoryItem[];
  branches: readonly { id: string; name: string }[];
  onSelect(article: AdminInventoryItem): unknown;
  onCreate(): unknown;
  onClose(): unknown;
}

export function ArticlePicker({ articles, branches, onSelect, onCreate, onClose }: ArticlePickerProps) {
  const [search, setSearch] = useState("");
  const matches = articles.filter(({ name }) => matchesSearch(name, search));
  // Seen only when `matches` is empty. A search typed with spaces around it is quoted without
  // them, and one of nothing but spaces counts as no search, so the message speaks of the
  // inventory instead.
  const noMatch = search.trim()
    ? `Ningun ingrediente coincide con "${search.trim()}".`
    : "Todavia no tienes ingredientes en el inventario.";
  // The subtitle counts the whole inventory, not the matches: with 40 articles and 2 matches it
  // still says 40. Unit and branch appear on each row to tell articles of the same name apart.
  return (
    <AdaptiveSheet
      scroll
      closeButton
      title="Agregar ingrediente"
      subtitle={`${articles.length} en tu inventario`}
      minHeight="70vh"
      footer={
        <Button full variant="secondary" icon="plus" label="Registrar nuevo ingrediente" onPress={onCreate} />
      }
      onClose={onClose}
    >
      <SearchField autoFocus placeholder="Buscar ingrediente..." value={search} onChangeText={setSearch} />
      {matches.length === 0 ? (
        <EmptyPanel compact icon="search" title="Sin coincidencias" message={noMatch} />
      ) : (
        <ListCard>
          {matches.map((article) => (
            <ListRow
              key={article.id}
              title={`${article.name} (${article.unit_code})`}
              subtitle={<BranchHint branches={branches} branchId={article.branchId} />}
              chevron={false}
              onPress={() => onSelect(article)}
            />
          ))}
        </ListCard>
      )}
    </AdaptiveSheet>
  );
}
