/*
 * Draws one product as a list row with its checkbox, place, status, price, cost notes and action
 * buttons. A press records which action was chosen and passes it to onAction. The parent then
 * reports the product as busy, and the row combines that flag with the recorded action to mark the
 * icon button that was pressed.
 */
import { memo, useState } from "react";
import { formatCurrency } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Checkbox } from "#src/ui/controls/Switch.tsx";
import type { IconName } from "#src/ui/display/Icon.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { QuietStatus, RecordRow } from "#src/ui/display/RecordRow.tsx";
import { Mono, Text } from "#src/ui/display/Text.tsx";
import type { AdminCatalogProduct, MenuItemCost } from "../../rules/catalogRecords.ts";
import { ADMIN_CATALOG_STATION_LABELS } from "../../rules/catalogStations.ts";
import { costBadges } from "../../rules/costBadges.ts";
import styles from "./ProductRow.module.css";
import type { ProductAction } from "./productActions.ts";

/**
 * Maps the tones of the cost badges to text colours. The const assertion keeps the colour names as
 * literal types instead of widening them to string.
 */
const BADGE_COLORS = { neutral: "ink3", warning: "warning", danger: "danger" } as const;

interface ProductRowProps {
  product: AdminCatalogProduct;
  /** Its branch and category. */
  place: string;
  cost: MenuItemCost | undefined;
  selected: boolean;
  busy: boolean;
  /**
   * A new function here on each render would defeat the memo, which compares props by identity.
   */
  onAction(action: ProductAction, product: AdminCatalogProduct): unknown;
}

/** Memoised, or every letter of a search would redraw some hundreds of buttons. */
export const ProductRow = memo(function ProductRow(props: ProductRowProps) {
  const { product, place, cost, selected, busy, onAction } = props;
  const { name, active } = product;
  // The last action pressed, undefined until the first press. It is not reset when the action
  // ends; it counts only together with busy.
  const [pressed, setPressed] = useState<ProductAction>();
  // The props both kinds of button share. While the product is busy all its buttons are disabled,
  // so two actions cannot be started from the row at once.
  const button = (action: ProductAction) => ({
    disabled: busy,
    onPress() {
      setPressed(action);
      onAction(action, product);
    },
  });
  // After a press on "moveUp" on a busy product, that button alone shows as busy, while "edit" and
  // the others are merely disabled.
  const iconButton = (icon: IconName, label: string, action: ProductAction) => (
    <IconButton
      {...button(action)}
      size={38}
      variant="ghost"
      icon={icon}
      accessibilityLabel={label}
      busy={busy && pressed === action}
    />
  );
  // Has no busy mark of its own: the word button is just disabled during an action.
  const wordButton = (label: string, action: ProductAction) => (
    <Button {...button(action)} size="sm" variant="secondary" className={styles.word} label={label} />
  );
  // Goes around button(), so a tick is neither recorded as pressed nor blocked while the product
  // is busy.
  const selectionBox = (
    <Checkbox
      accessibilityLabel={`Seleccionar ${name}`}
      value={selected}
      onChange={() => onAction("select", product)}
    />
  );
  // The product's own preparation area comes first; the general station label stands in when that
  // is null or undefined.
  const station = product.preparationAreaName ?? ADMIN_CATALOG_STATION_LABELS[product.station];
  return (
    <RecordRow
      left={selectionBox}
      name={name}
      detail={`${place} · ${station}`}
      status={active ? <QuietStatus label="Activo" /> : <Pill>Inactivo</Pill>}
      figures={<Price cents={product.priceCents} cost={cost} />}
      selected={selected}
    >
      {iconButton("edit", "Editar", "edit")}
      {iconButton("chevUp", "Subir", "moveUp")}
      {iconButton("chevDown", "Bajar", "moveDown")}
      {wordButton(active ? "Pausar" : "Activar", "toggleAvailability")}
      {wordButton("Precios", "prices")}
      {wordButton("Configurar", "configure")}
      {iconButton("copy", "Duplicar", "duplicate")}
      {iconButton("trash", "Eliminar", "remove")}
    </RecordRow>
  );
});

/**
 * Each badge label is also its React key, so the labels given for one product have to differ.
 */
function Price({ cents, cost }: { cents: number; cost: MenuItemCost | undefined }) {
  return (
    <div className={styles.price}>
      <Mono size={15} weight={700} color="ink1">
        {formatCurrency(cents)}
      </Mono>
      {cost &&
        costBadges(cost).map(({ label, tone }) => (
          <Text key={label} size={11.5} weight={600} color={BADGE_COLORS[tone]}>
            {label}
          </Text>
        ))}
    </div>
  );
}
