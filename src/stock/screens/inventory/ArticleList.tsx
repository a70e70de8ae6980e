/*
 * Lists the inventory articles, each with its figures and the buttons to edit, adjust, record
 * waste, switch on or off, and delete. Editing and stock movements only ask the parent to open a
 * sheet through `open`, whereas switching and deleting run at once through the article actions.
 * All entries share one `inventory` object, which supplies the data, the permissions and the busy
 * state.
 */
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { NextPageButton } from "#src/identity/screens/admin/NextPageButton.tsx";
import { formatCurrency } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Figure, QuietStatus, RecordRow } from "#src/ui/display/RecordRow.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import type { AdminInventoryItem } from "../../rules/inventory/adminInventoryRecords.ts";
import { unitWithCode } from "../../rules/inventory/unitCatalog.ts";
import { formatQuantity } from "../../rules/stockTexts.ts";
import { EntryList } from "../Entry.tsx";
import { removeArticle, toggleArticle } from "./articleActions.ts";
import type { InventorySheet } from "./InventorySheets.tsx";
import type { Inventory } from "./useInventory.ts";

interface ArticleListProps {
  inventory: Inventory;
  /**
   * Receives a description of the sheet, told apart by `kind`; a movement also carries its type,
   * so adjustment and waste share one sheet kind.
   */
  open(sheet: InventorySheet): void;
}

export function ArticleList(props: ArticleListProps) {
  // The rows come from `articles`, while the question of a further page is put to the loaded data,
  // which may not be there yet; without it no button is shown.
  const { articles, load, fetchArticles } = props.inventory;
  return (
    <Section title="Artículos">
      <EntryList empty="No hay artículos para el filtro actual.">
        {articles.map((item) => (
          <ArticleEntry key={item.id} item={item} {...props} />
        ))}
      </EntryList>
      {load.data?.articles.meta.hasNextPage && (
        <NextPageButton
          load={load}
          list="articles"
          fetchPage={fetchArticles}
          label="Cargar mas"
          busyLabel="Cargando..."
          failureTitle="No se pudo cargar mas artículos"
        />
      )}
    </Section>
  );
}

function ArticleEntry({ item, inventory, open }: ArticleListProps & { item: AdminInventoryItem }) {
  // `canAdjust` decides whether the two movement buttons exist at all. The other actions are shown
  // regardless of it.
  const { admin, units, canAdjust } = inventory;
  // Tracked by article id, so work on one row does not disable the buttons of another.
  const busy = admin.isBusy(item.id);
  // Falls back to the raw id when the name cannot be found among the admin's branches, so the row
  // still says where the article belongs.
  const branch = branchNameOf(admin.branches, item.branchId) ?? item.branchId;
  // The literal types are needed because the object is spread into the button, whose props would
  // not accept plain strings.
  const button = { variant: "secondary", size: "sm" } as const;
  return (
    <RecordRow
      name={item.name}
      detail={`${branch} · ${unitWithCode(units, item.unit_code)}`}
      status={<StatusPill item={item} />}
      figures={
        <>
          <Figure
            label="Stock"
            value={formatQuantity(item.stockQuantity)}
            color={item.lowStock ? "danger" : undefined}
          />
          <Figure label="Mínimo" value={formatQuantity(item.minStockQuantity)} />
          <Figure label="Costo" value={formatCurrency(item.defaultCostCents)} />
          <Figure label="Recetas" value={item.recipeCount} />
        </>
      }
    >
      <IconButton
        size={38}
        variant="ghost"
        icon="edit"
        accessibilityLabel="Editar"
        onPress={() => open({ kind: "article", item })}
      />
      {canAdjust && (
        <>
          <Button
            {...button}
            label="Ajuste"
            onPress={() => open({ kind: "movement", type: "adjustment", item })}
          />
          <Button {...button} label="Merma" onPress={() => open({ kind: "movement", type: "waste", item })} />
        </>
      )}
      <IconButton
        size={38}
        variant="ghost"
        icon="switch"
        accessibilityLabel={item.active ? "Desactivar" : "Restaurar"}
        disabled={busy}
        onPress={() => toggleArticle(inventory, item)}
      />
      <IconButton
        size={38}
        variant="ghost"
        icon="trash"
        accessibilityLabel="Eliminar"
        disabled={busy}
        onPress={() => removeArticle(inventory, item)}
      />
    </RecordRow>
  );
}

/**
 * Reduces an article to one status, where inactive outranks low stock. An inactive article that is
 * also low shows "Inactivo" here, although its stock figure in the row is still drawn in the
 * danger colour. An active article with enough stock gets the quiet label, so that the pills stand
 * out.
 */
function StatusPill({ item }: { item: AdminInventoryItem }) {
  if (!item.active) return <Pill tone="warning">Inactivo</Pill>;
  return item.lowStock ? <Pill tone="danger">Bajo stock</Pill> : <QuietStatus label="Activo" />;
}
