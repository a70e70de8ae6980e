/*
 * Shows the menu over the floor so that products can be added to a table's account without leaving
 * the tab. Category, cart counts and subtotal live in the account object; a tap on a tile calls
 * its addItem, and the new quantities come back through props. Closing is left to the caller.
 */
import { memo } from "react";
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { TabPill } from "#src/ui/controls/Chip.tsx";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Display, Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { GrowingList } from "#src/ui/layout/GrowingList.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import { ALL_CATEGORIES, filterMenuItems } from "../../../rules/menu/menuFilter.ts";
import styles from "./QuickMenuOverlay.module.css";
import type { QuickAccount } from "./useQuickAccount.ts";

interface QuickMenuOverlayProps {
  /**
   * Only the number is needed, for the heading; products go to whichever table the account belongs
   * to.
   */
  table: { number: string };
  account: QuickAccount;
  onClose(): void;
}

export function QuickMenuOverlay({ table, account, onClose }: QuickMenuOverlayProps) {
  const { catalog } = account;
  // The entry for all categories comes first and does not depend on the catalog, so the tabs have
  // it even before a catalog is there.
  const categories = [{ id: ALL_CATEGORIES, name: "Todo" }, ...(catalog?.categories ?? [])];
  const items = filterMenuItems(catalog?.items ?? [], account.activeCat);
  // The key on the product area remounts it when the category changes, so its scroll position and
  // the growing list start afresh instead of carrying over from the previous category.
  return (
    <section aria-label="Menú" className={styles.overlay}>
      <Stack className={styles.header}>
        <Row>
          <Stack gap={0} grow>
            <Display as="h2" size={22}>
              Menú
            </Display>
            <Muted
              size={13}
            >{`Mesa ${table.number} · ${account.cartUnits} prod · ${MXN(account.subtotal)}`}</Muted>
          </Stack>
          <Button variant="ink" size="sm" icon="check" label="Listo" onPress={onClose} />
        </Row>
        <Row scroll gap={6} role="tablist" aria-label="Categorías">
          {categories.map(({ id, name }) => (
            <TabPill
              key={id}
              label={name}
              active={id === account.activeCat}
              onPress={() => account.setActiveCat(id)}
            />
          ))}
        </Row>
      </Stack>
      <div key={account.activeCat} className={styles.products}>
        {items.length === 0 && (
          <Muted as="p" size={13.5} align="center" className={styles.empty}>
            Sin productos en esta categoría.
          </Muted>
        )}
        <Grid gap={12} minWidth={200}>
          <GrowingList items={items}>
            {({ id, name, price, active }) => (
              <ProductTile
                key={id}
                {...{ id, name, price, active }}
                quantity={account.cartQtyByItem.get(id) ?? 0}
                onAdd={account.addItem}
              />
            )}
          </GrowingList>
        </Grid>
      </div>
    </section>
  );
}

interface ProductTileProps {
  id: string;
  name: string;
  price: number;
  active: boolean;
  quantity: number;
  /**
   * The result is ignored, so a function that returns a promise fits too.
   */
  onAdd(menuItemId: string): unknown;
}

/**
 * The tile takes plain values instead of the item or the cart map, so memo can skip the tiles
 * whose quantity did not change after a tap. This works only while onAdd keeps its identity
 * between renders.
 */
const ProductTile = memo(function ProductTile(props: ProductTileProps) {
  const { id, name, price, active, quantity, onAdd } = props;
  // An inactive product cannot be pressed and shows "No disponible" in place of its price, yet
  // keeps its count if it was ordered before. The comparison with 0 matters, since a bare quantity
  // of 0 would be drawn as text.
  return (
    <Pressable
      className={styles.tile}
      data-ordered={quantity > 0}
      disabled={!active}
      accessibilityLabel={`Agregar ${name}`}
      onPress={() => onAdd(id)}
    >
      <Text size={15} weight={700} lines={2}>
        {name}
      </Text>
      <Mono weight={600} color="ink2">
        {active ? MXN(price) : "No disponible"}
      </Mono>
      {quantity > 0 && <Mono className={styles.quantity}>{quantity}</Mono>}
    </Pressable>
  );
});
