/*
 * Draws a product as one pressable card with its name, price and preparation place, and a plus
 * mark that becomes a spinner while busy. The card is memoized and hands its item back to onAdd,
 * so a parent can give the same function to all cards and avoid redrawing them. Being busy and
 * being disabled are separate: the first changes the mark and aria-busy, the second is passed on
 * to the pressable.
 */
import { memo } from "react";
import { MXN } from "#src/lib/money.ts";
import type { WorkspaceMenuItem } from "#src/store/rules/workspace.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Display, Text } from "#src/ui/display/Text.tsx";
import { preparationPlaceOf } from "../../../rules/order/lineTexts.ts";
import styles from "./ProductCard.module.css";

interface ProductCardProps {
  item: WorkspaceMenuItem;
  busy: boolean;
  disabled: boolean;
  onAdd(item: WorkspaceMenuItem): unknown;
}

// A long area name gives way to the plus mark.
const SHRINKING = { flexShrink: 1, minWidth: 0 };
/**
 * The ellipsis needs all three: one line, hidden overflow and the mark itself. It also relies on
 * the pill's minWidth of 0, since a flex item otherwise does not shrink below its content.
 */
const ONE_LINE = { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" };

export const ProductCard = memo(function ProductCard({ item, busy, disabled, onAdd }: ProductCardProps) {
  const place = preparationPlaceOf(item);
  return (
    <Pressable
      className={styles.card}
      accessibilityLabel={`${item.name}, ${MXN(item.price)}, ${place}`}
      aria-busy={busy}
      disabled={disabled}
      onPress={() => onAdd(item)}
    >
      <span className={styles.label}>
        <Text size={15} weight={700} lines={2} grow>
          {item.name}
        </Text>{" "}
        <Display size={19}>{MXN(item.price)}</Display>
      </span>{" "}
      <span className={styles.band}>
        <Pill tone={item.station === "bar" ? "accent" : "warning"} style={SHRINKING} textStyle={ONE_LINE}>
          {place}
        </Pill>
        <span className={styles.plus}>
          {busy ? <Spinner size={16} /> : <Icon name="plus" size={17} stroke={2.6} />}
        </span>
      </span>
    </Pressable>
  );
});
