import type { CSSProperties } from "react";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Mono, Text } from "#src/ui/display/Text.tsx";
import styles from "./ChoiceTile.module.css";

interface ChoiceTileProps {
  label: string;
  /** A figure below the label. */
  detail?: string | false;
  active: boolean;
  disabled?: boolean;
  onPress(): unknown;
  style?: CSSProperties;
}

/** One of a few choices, such as a tip or a customer. */
export function ChoiceTile({ label, detail, active, ...props }: ChoiceTileProps) {
  return (
    <Pressable {...props} className={styles.tile} aria-pressed={active}>
      <Text size={13} weight={700} lines={1}>
        {label}
      </Text>
      {detail && <Mono size={11.5}>{detail}</Mono>}
    </Pressable>
  );
}
