/*
 * Puts the inventory page together from load warnings, a shortage card, stock actions, filters,
 * articles and movements, fed by one useInventory result. A single sheet state decides which
 * overlay is open: children ask for one by passing an InventorySheet value to setSheet, and
 * InventorySheets turns it into a form or a list. What is saved there goes back through load, so
 * that the lists are drawn from renewed data.
 */
import { useState } from "react";
import { AdminScreen } from "#src/identity/screens/admin/AdminScreen.tsx";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import {
  canCreateInventoryPurchase,
  canOpenInventoryPurchaseHistory,
} from "../../rules/inventory/adminInventoryRules.ts";
import { ArticleList } from "./ArticleList.tsx";
import { FilterBar } from "./FilterBar.tsx";
import { type InventorySheet, InventorySheets } from "./InventorySheets.tsx";
import { MovementList } from "./MovementList.tsx";
import { ShortageCard } from "./shortages.tsx";
import { type Inventory, useInventory } from "./useInventory.ts";

const TEXTS = {
  loading: "Cargando inventario",
  empty: "Completa el alta inicial para activar inventario.",
  error: "No se pudo cargar inventario",
};

export function InventoryScreen() {
  const inventory = useInventory();
  // Null means no sheet. The value carries what was known on opening, such as the health figures
  // of the shortage list, so a later load does not swap them under the reader.
  const [sheet, setSheet] = useState<InventorySheet | null>(null);
  // Kept here, so that what was typed outlasts a failed load.
  const [typedSearch, setTypedSearch] = useState("");
  const { admin, load, stockHealth, unitsError } = inventory;

  // The add button is withheld when the units failed to load, since a new article needs a unit
  // code. The layout text of Settling flips from "false" to "true" once the shortage figures
  // arrive, which is when the card above can push these blocks down.
  return (
    <AdminScreen
      admin={admin}
      load={load}
      title="Inventario"
      add={{ absent: unitsError !== null, onPress: () => setSheet({ kind: "article" }) }}
      texts={TEXTS}
      plainPinSheet
      sheets={sheet && <InventorySheets sheet={sheet} inventory={inventory} onClose={() => setSheet(null)} />}
    >
      {() => (
        <>
          <LoadWarnings inventory={inventory} />
          {stockHealth && (
            <ShortageCard
              health={stockHealth}
              onOpen={() => setSheet({ kind: "shortages", health: stockHealth })}
            />
          )}
          <Settling awaited layout={String(stockHealth !== undefined)} style={{ display: "contents" }}>
            <StockActions inventory={inventory} open={setSheet} />
            <FilterBar inventory={inventory} typed={typedSearch} onType={setTypedSearch} />
            <ArticleList inventory={inventory} open={setSheet} />
            <MovementList inventory={inventory} />
          </Settling>
        </>
      )}
    </AdminScreen>
  );
}

/**
 * An error is null when its list loaded, and then && leaves nothing to draw. Several warnings can
 * show at once, each naming what has to wait for a reload.
 */
function LoadWarnings({ inventory }: { inventory: Inventory }) {
  const warning = (error: string | null, advice: string) =>
    error && <Notice tone="warning">{`${error} ${advice}`}</Notice>;
  return (
    <>
      {warning(inventory.unitsError, "Recarga para crear artículos o cambiar su unidad.")}
      {warning(inventory.suppliersError, "Recarga para registrar o cancelar compras.")}
      {warning(inventory.purchaseArticlesError, "Recarga para registrar compras.")}
    </>
  );
}

/**
 * A purchase needs suppliers and purchasable articles, so its button is given both errors, while
 * the history depends on the suppliers alone. The waste button opens on the first listed article;
 * with an empty list articles[0] is undefined and no article is preset.
 */
function StockActions({ inventory, open }: { inventory: Inventory; open(sheet: InventorySheet): void }) {
  const { suppliersError, purchaseArticlesError, canAdjust, articles } = inventory;
  return (
    <Row equal>
      <Button
        size="sm"
        label="Nueva compra"
        disabled={!canCreateInventoryPurchase(suppliersError, purchaseArticlesError)}
        onPress={() => open({ kind: "purchase" })}
      />
      <Button
        size="sm"
        variant="secondary"
        label="Cancelar compra"
        disabled={!canOpenInventoryPurchaseHistory(suppliersError)}
        onPress={() => open({ kind: "history" })}
      />
      {canAdjust && (
        <Button
          size="sm"
          variant="secondary"
          label="Registrar merma"
          onPress={() => open({ kind: "movement", type: "waste", item: articles[0] })}
        />
      )}
    </Row>
  );
}
