/*
 * Draws initials in a square of the given size, with letters that scale along with it.
 */
import styles from "./Avatar.module.css";
import { Text } from "./Text.tsx";

export function initialsOf(displayName: string | undefined): string {
  // `filter` drops the empty words that doubled spaces leave. "ana de la paz" gives "AD", and a
  // missing or blank name gives "T".
  const words = (displayName ?? "").split(" ").filter(Boolean).slice(0, 2);
  return words.map(([first = ""]) => first.toUpperCase()).join("") || "T";
}

interface AvatarProps {
  initials: string;
  size?: number;
  tone?: "accent" | "ink";
}

export function Avatar({ initials, size = 36, tone = "accent" }: AvatarProps) {
  return (
    <Text
      aria-hidden
      className={styles[tone]}
      size={size * 0.38}
      weight={700}
      style={{ width: size, height: size }}
    >
      {initials}
    </Text>
  );
}
