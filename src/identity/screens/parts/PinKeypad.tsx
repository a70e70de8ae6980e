/*
 * Draws the keys and the row of dots for entering a PIN. The keypad keeps no digits of its own:
 * the parent owns the value, and a key press works out the next string and hands it back. The
 * press that fills the last place also announces the complete PIN. The dots are exported too, so a
 * caller can hide the built-in ones and place them elsewhere.
 */
import type { ReactNode } from "react";
import { PIN_LENGTH } from "#src/store/rules/pin.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon, type IconName } from "#src/ui/display/Icon.tsx";
import { Display } from "#src/ui/display/Text.tsx";
import { hapticTap } from "./haptics.ts";
import styles from "./PinKeypad.module.css";

type PinDotsProps = { filled: number; length?: number; error: boolean; size: number; gap: number };

export function PinDots({ filled, length = PIN_LENGTH, error, size, gap }: PinDotsProps) {
  // Positions count from 0 and those below filled are marked: with 2 of 4 digits, positions 0 and
  // 1.
  const positions = Array.from({ length }, (_, position) => position);
  return (
    <div
      className={styles.dots}
      style={{ gap }}
      role="img"
      aria-label={`${filled} de ${length} dígitos`}
      data-error={error}
    >
      {positions.map((position) => (
        <span key={position} className={styles.dot} style={{ width: size }} data-filled={position < filled} />
      ))}
    </div>
  );
}

type PinKeypadProps = {
  value: string;
  onChange(value: string): void;
  onComplete(value: string): unknown;
  length?: number;
  disabled?: boolean;
  showDots?: boolean;
  error?: boolean;
  dotSize?: number;
  dotGap?: number;
  dotsMarginBottom?: number;
  keyHeight?: number;
  keyGap?: number;
  keyFont?: number;
  keyRadius?: number;
  deleteIcon?: IconName;
  /** Takes the empty place left of the zero. */
  extraKey?: ReactNode;
};

export function PinKeypad(props: PinKeypadProps) {
  const { value, onChange, onComplete, length = PIN_LENGTH, disabled = false, error = false } = props;
  const { showDots = true, dotSize = 18, dotGap = 16, dotsMarginBottom = 32 } = props;
  const { keyHeight = 64, keyGap = 14, keyFont = 24, keyRadius = 18, deleteIcon = "back", extraKey } = props;

  function append(digit: string): void {
    // A press on a full PIN is dropped before the vibration, so the same PIN is not completed
    // twice.
    if (value.length >= length) return;
    hapticTap();
    const next = value + digit;
    onChange(next);
    // The new string is passed on because value still holds the old one. With a length of 4,
    // pressing 4 after "123" sends "1234" to onChange first and then to onComplete.
    if (next.length === length) onComplete(next);
  }

  function removeLast(): void {
    hapticTap();
    onChange(value.slice(0, -1));
  }

  const digitKey = (digit: string) => (
    <Pressable
      key={digit}
      className={styles.digit}
      style={{ borderRadius: keyRadius }}
      accessibilityLabel={`Dígito ${digit}`}
      disabled={disabled}
      onPress={() => append(digit)}
    >
      <Display size={keyFont} weight={700}>
        {digit}
      </Display>
    </Pressable>
  );

  // The keys fill the grid in reading order. When there is no extra key, an empty span keeps its
  // cell, or the zero would slide one place to the left.
  return (
    <div className={styles.keypad} style={{ gap: dotsMarginBottom }}>
      {showDots && (
        <PinDots filled={value.length} length={length} error={error} size={dotSize} gap={dotGap} />
      )}
      <div className={styles.keys} style={{ gap: keyGap, gridAutoRows: keyHeight }}>
        {[..."123456789"].map(digitKey)}
        {extraKey || <span />}
        {digitKey("0")}
        <Pressable
          accessibilityLabel="Borrar último dígito"
          disabled={disabled || value === ""}
          onPress={removeLast}
        >
          <Icon name={deleteIcon} size={keyFont + 2} />
        </Pressable>
      </div>
    </div>
  );
}
