/*
 * Draws one table as a pressable card with its number, its total or seats, one badge at most and
 * the time it has been occupied. The badge texts also go into the accessibility label, which can
 * name both where the card shows one.
 */
import { memo } from "react";
import { MXN } from "#src/lib/money.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Display, Mono } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { elapsedColor } from "../../rules/floor/floorView.ts";
import {
  formatOccupiedElapsed,
  occupiedElapsedMinutes,
  type TableLayoutTable,
} from "../../rules/floor/tableLayout.ts";
import styles from "./TableCard.module.css";

/**
 * A count replaces the bills because memo compares props shallowly: an equal number passes, a
 * rebuilt array would not.
 */
interface TableCardProps extends Omit<TableLayoutTable, "bills"> {
  billCount: number;
  selected: boolean;
  nowMs: number;
  /**
   * Receives the id, so one function can serve all cards and keep its identity between renders.
   */
  onPress(tableId: string): void;
}

/** Tables can be named ("Terraza 12"), and a name cut short would not tell one from the next. */
function numberSize({ length }: string): number {
  // "12" gets 30, "Barra 3" with seven characters gets 22, and "Terraza 12" with ten gets 16.
  if (length <= 4) return 30;
  return length <= 7 ? 22 : 16;
}

/** Takes the table's fields one by one, so that a card which a tap did not change is not drawn again. */
export const TableCard = memo(function TableCard(props: TableCardProps) {
  const { id, number, seats, status, total, hasUnsent, occupiedSinceIso } = props;
  const { billCount, selected, nowMs, onPress } = props;
  const elapsed = formatOccupiedElapsed(occupiedSinceIso, nowMs);
  const several = billCount > 1 && `${billCount} cuentas`;
  const unsent = hasUnsent && "Sin enviar";
  // Several bills win over unsent products, though data-unsent still marks the badge.
  const badge = several || unsent;
  return (
    <Pressable
      className={styles.card}
      data-status={status}
      aria-current={selected}
      accessibilityLabel={[`Mesa ${number}`, total && MXN(total), several, unsent]
        .filter(Boolean)
        .join(" · ")}
      disabled={status === "disabled"}
      onPress={() => onPress(id)}
    >
      <Display size={numberSize(number)} color="inherit" align="center" lines={2} className={styles.number}>
        {number}
      </Display>
      <Mono className={total ? styles.total : styles.seats}>{total ? MXN(total) : `${seats} pers.`}</Mono>
      <Row gap={6}>
        {badge && (
          <span className={styles.badge} data-unsent={hasUnsent}>
            {badge}
          </span>
        )}
        {elapsed && (
          <Mono size={11} weight={600} color={elapsedColor(occupiedElapsedMinutes(occupiedSinceIso, nowMs))}>
            {elapsed}
          </Mono>
        )}
      </Row>
    </Pressable>
  );
});
