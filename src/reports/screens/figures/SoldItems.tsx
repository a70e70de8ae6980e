/*
 * Lists sold products with their rank, count and revenue. Rank is the array index plus one, so
 * sorting and cutting the list belong to the caller. Two functions word the position and count:
 * the home card shows "1" and "3 unidades" where the top products report shows "#1" and "3u".
 */
import { MXN } from "#src/lib/money.ts";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import type { SoldItemRow } from "../../rules/reportRecords.ts";
import styles from "./SoldItems.module.css";

interface SoldItemsProps {
  items: readonly SoldItemRow[];
  /** Positions count from 1. */
  positionText(position: number): string;
  countText(count: number): string;
}

export function SoldItems({ items, positionText, countText }: SoldItemsProps) {
  if (items.length === 0) return <Muted className={styles.empty}>Sin productos vendidos hoy.</Muted>;
  // The name is the row key, so a product should appear once in items.
  return (
    <ol className={styles.items}>
      {items.map((item, index) => (
        <li key={item.name}>
          <Mono size={13} weight={800} className={styles.position}>
            {positionText(index + 1)}
          </Mono>
          <span className={styles.texts}>
            <Text size={14} weight={600} lines={1}>
              {item.name}
            </Text>
            <Muted className={styles.count}>{countText(item.count)}</Muted>
          </span>
          <Mono size={14} weight={700} align="right" className={styles.revenue}>
            {MXN(item.revenue)}
          </Mono>
        </li>
      ))}
    </ol>
  );
}
