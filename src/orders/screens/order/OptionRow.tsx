/*
 * Draws a pressable row whose check mark and aria-checked both follow picked. It holds no state: a
 * press only calls onPress, and the owner must pass a new picked for the mark to change.
 */
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Mono, Text } from "#src/ui/display/Text.tsx";
import styles from "./OptionRow.module.css";

interface OptionRowProps {
  /** A radio stands in a group that takes a single option. */
  kind: "radio" | "checkbox";
  name: string;
  /**
   * Left out or empty, the row shows no price.
   */
  priceText?: string;
  picked: boolean;
  onPress(): unknown;
}

/** One of a product's choices. */
export function OptionRow({ kind, name, priceText, picked, onPress }: OptionRowProps) {
  return (
    <Pressable className={styles.row} role={kind} aria-checked={picked} onPress={onPress}>
      <span className={styles.mark}>{picked && <Icon name="check" size={14} stroke={3.2} />}</span>
      <Text weight={600} grow>
        {name}
      </Text>
      {priceText && (
        <Mono size={13} weight={600} color="ink2">
          {priceText}
        </Mono>
      )}
    </Pressable>
  );
}
