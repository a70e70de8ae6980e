/*
 * Shows the filtered products as a grid of cards, or a panel when there are none. An empty menu is
 * checked before an empty result, because it has no items to show either and would otherwise be
 * blamed on the filter.
 */
import type { WorkspaceMenuItem } from "#src/store/rules/workspace.ts";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { GrowingList } from "#src/ui/layout/GrowingList.tsx";
import { Grid, Stack } from "#src/ui/layout/Stack.tsx";
import type { OrderScreenLayout } from "../orderScreenLayout.ts";
import { ProductCard } from "./ProductCard.tsx";
import type { MenuFilter } from "./useMenuFilter.ts";

interface ProductGridProps {
  filter: MenuFilter;
  layout: OrderScreenLayout;
  disabled: boolean;
  /**
   * Asked once per drawn card and passed on as a boolean, so a change of one product's state
   * redraws that card and not its neighbours.
   */
  isBusy(itemId: string): boolean;
  /** Must not change between renders, or every card is drawn again. */
  onAdd(item: WorkspaceMenuItem): unknown;
}

export function ProductGrid({ filter, layout, disabled, isBusy, onAdd }: ProductGridProps) {
  if (filter.isMenuEmpty) {
    return (
      <EmptyPanel
        icon="menu"
        title="Sin productos configurados"
        message="Agrega categorías y productos reales desde Administración > Menu antes de operar."
      />
    );
  }
  if (filter.items.length === 0) {
    return (
      <EmptyPanel icon="search" title="Sin resultados" message="No hay productos activos con ese filtro." />
    );
  }
  // The category is the key, so choosing another one mounts a new list that starts at the top. A
  // changed search keeps the same list and its scroll position.
  return (
    <Stack key={filter.categoryId} scroll as="section" aria-label="Productos">
      <Grid
        // A scroll bar takes its width from the cards.
        columns={`repeat(${layout.productColumns}, minmax(0, ${layout.productCardWidth}px))`}
        gap={layout.productGridGap}
        padding={`4px ${layout.horizontalPadding}px ${layout.productListPaddingBottom}px`}
      >
        <GrowingList items={filter.items}>
          {(item) => (
            <ProductCard key={item.id} item={item} busy={isBusy(item.id)} disabled={disabled} onAdd={onAdd} />
          )}
        </GrowingList>
      </Grid>
    </Stack>
  );
}
