import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { NextPageButton } from "#src/identity/screens/admin/NextPageButton.tsx";
import { formatCurrency } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { MetricTile } from "#src/ui/display/Figures.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Grid, Row, Spacer } from "#src/ui/layout/Stack.tsx";
import { getAdminInventoryItem } from "../../api/adminInventoryClient.ts";
import type { AdminInventoryItem } from "../../rules/inventory/adminInventoryRecords.ts";
import { unitWithCode } from "../../rules/inventory/unitCatalog.ts";
import { formatQuantity } from "../../rules/stockTexts.ts";
import { Entry, EntryList } from "../Entry.tsx";
import { removeArticle, toggleArticle } from "./articleActions.ts";
import type { InventorySheet } from "./InventorySheets.tsx";
import type { Inventory } from "./useInventory.ts";

interface ArticleListProps {
  inventory: Inventory;
  open(sheet: InventorySheet): void;
}

export function ArticleList(props: ArticleListProps) {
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
  const { admin, units, canAdjust } = inventory;
  const busy = admin.isBusy(item.id);
  const edit = () =>
    admin.editRow({
      id: item.id,
      read: () => getAdminInventoryItem(item.id, admin.api),
      open: (current) => open({ kind: "article", item: current }),
    });
  const branch = branchNameOf(admin.branches, item.branchId) ?? item.branchId;
  return (
    <Entry
      title={item.name}
      subtitle={`${branch} · ${unitWithCode(units, item.unit_code)}`}
      right={<StatusPill item={item} />}
    >
      <Grid columns="repeat(auto-fit, minmax(130px, 1fr))" gap={8}>
        <MetricTile
          label="Stock"
          value={formatQuantity(item.stockQuantity)}
          color={item.lowStock ? "danger" : undefined}
        />
        <MetricTile label="Mínimo" value={formatQuantity(item.minStockQuantity)} />
        <MetricTile label="Costo" value={formatCurrency(item.defaultCostCents)} />
        <MetricTile label="Recetas" value={item.recipeCount} />
      </Grid>
      <Row wrap>
        <Button variant="secondary" size="sm" label="Editar" disabled={busy} onPress={edit} />
        {canAdjust && (
          <>
            <Button
              variant="secondary"
              size="sm"
              label="Ajuste"
              onPress={() => open({ kind: "movement", type: "adjustment", item })}
            />
            <Button
              variant="secondary"
              size="sm"
              label="Merma"
              onPress={() => open({ kind: "movement", type: "waste", item })}
            />
          </>
        )}
        <Spacer />
        <Button
          variant="ghost"
          size="sm"
          label={item.active ? "Desactivar" : "Restaurar"}
          disabled={busy}
          onPress={() => toggleArticle(inventory, item)}
        />
        <Button
          variant="dangerSoft"
          size="sm"
          label="Eliminar"
          disabled={busy}
          onPress={() => removeArticle(inventory, item)}
        />
      </Row>
    </Entry>
  );
}

function StatusPill({ item }: { item: AdminInventoryItem }) {
  if (!item.active) return <Pill tone="warning">Inactivo</Pill>;
  return item.lowStock ? <Pill tone="danger">Bajo stock</Pill> : <Pill tone="success">Activo</Pill>;
}
