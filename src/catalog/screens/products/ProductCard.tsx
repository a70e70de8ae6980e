/*
 * Draws one product as a card: a checkbox and heading, then price, station and cost badges, then a
 * row of actions. It decides nothing itself. Each control calls onAction with an action name and
 * the product, and the parent carries it out. What the card shows as selected or busy comes back
 * through its props.
 */
import { memo } from "react";
import { formatCurrency } from "#src/lib/money.ts";
import { Checkbox } from "#src/ui/controls/Switch.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { AdminCatalogProduct, MenuItemCost } from "../../rules/catalogRecords.ts";
import { ADMIN_CATALOG_STATION_LABELS } from "../../rules/catalogStations.ts";
import { costBadges } from "../../rules/costBadges.ts";
import { CardAction } from "../CardAction.tsx";
import { CardHeading } from "../CardHeading.tsx";
import type { ProductAction } from "./productActions.ts";

interface ProductCardProps {
  product: AdminCatalogProduct;
  /** Its branch and category. */
  place: string;
  /**
   * When undefined, the card shows no cost badges; price and station still stand.
   */
  cost: MenuItemCost | undefined;
  /**
   * Drives both the tick in the checkbox and the accent of the card.
   */
  selected: boolean;
  busy: boolean;
  /**
   * Should be the same function from one render to the next: memo compares props by identity, so a
   * new one would redraw the card.
   */
  onAction(action: ProductAction, product: AdminCatalogProduct): unknown;
}

/** Memoised, or every letter of a search would redraw some hundreds of buttons. */
export const ProductCard = memo(function ProductCard(props: ProductCardProps) {
  const { product, place, cost, selected, busy, onAction } = props;
  const { name, active } = product;
  // Builds the props the action buttons share. For "edit" on a busy product it gives disabled:
  // true and an onPress that would call onAction("edit", product).
  const does = (action: ProductAction) => ({ disabled: busy, onPress: () => onAction(action, product) });
  // Takes only its change handler from onAction and does not look at busy, so a product can still
  // be ticked while one of its actions runs.
  const selectionBox = (
    <Checkbox
      accessibilityLabel={`Seleccionar ${name}`}
      value={selected}
      onChange={() => onAction("select", product)}
    />
  );
  return (
    <Card accessibilityLabel={name} accent={selected}>
      <CardHeading
        left={selectionBox}
        name={name}
        detail={place}
        active={active}
        status={active ? "Activo" : "Inactivo"}
      />
      <Row wrap gap={6}>
        <Pill tone="accent">{formatCurrency(product.priceCents)}</Pill>
        <Pill tone="neutral">
          {product.preparationAreaName ?? ADMIN_CATALOG_STATION_LABELS[product.station]}
        </Pill>
        {cost &&
          costBadges(cost).map(({ label, tone }) => (
            <Pill key={label} tone={tone}>
              {label}
            </Pill>
          ))}
      </Row>
      <Row wrap gap={6}>
        <CardAction icon="edit" label="Editar" {...does("edit")} />
        <CardAction icon="chevUp" label="Subir" {...does("moveUp")} />
        <CardAction icon="chevDown" label="Bajar" {...does("moveDown")} />
        <CardAction icon="switch" label={active ? "Pausar" : "Activar"} {...does("toggleAvailability")} />
        <CardAction icon="plus" label="Duplicar" {...does("duplicate")} />
        <CardAction icon="cash" label="Precios" {...does("prices")} />
        <CardAction icon="note" label="Configurar" {...does("configure")} />
        <CardAction variant="dangerSoft" icon="trash" label="Eliminar" {...does("remove")} />
      </Row>
    </Card>
  );
});
