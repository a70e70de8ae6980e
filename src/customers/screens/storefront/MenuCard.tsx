/*
 * Lists the dishes of the storefront with their prices and a stepper for the quantity of each.
 * Quantities are read from the draft's lines and changed through setQuantity, so the cart has a
 * single source.
 */
import { Stepper } from "#src/ui/controls/Stepper.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { formatPublicOrderingMoney } from "../../rules/storefront/publicOrderingCheckout.ts";
import styles from "./storefront.module.css";
import type { Ordering } from "./useOrdering.ts";

export function MenuCard({ ordering }: { ordering: Ordering }) {
  const { items } = ordering.storefront.menu;
  // The draft holds lines only for chosen dishes, so the menu looks quantities up by item id and
  // falls back to 0. With one line of 2 for item "a", "a" shows 2 and the rest show 0.
  const quantities = new Map(ordering.draft.lines.map((line) => [line.menuItemId, line.quantity]));
  return (
    <TitledCard title="Menu">
      {items.length === 0 ? (
        <Muted>Menu no disponible.</Muted>
      ) : (
        <ul className={styles.items}>
          {items.map(({ id, name, priceCents }) => (
            <Row as="li" key={id} className={styles.item}>
              <Stack gap={2} grow>
                <Text weight={600}>{name}</Text>
                <Mono size={13} color="ink2">
                  {formatPublicOrderingMoney(priceCents)}
                </Mono>
              </Stack>
              <Stepper
                value={quantities.get(id) ?? 0}
                min={0}
                size={40}
                decreaseLabel={`Quitar ${name}`}
                increaseLabel={`Agregar ${name}`}
                onChange={(quantity) => ordering.setQuantity(id, quantity)}
              />
            </Row>
          ))}
        </ul>
      )}
    </TitledCard>
  );
}
