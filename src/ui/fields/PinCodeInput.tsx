/*
 * Takes a PIN through one password input and mirrors its length in a row of cells. The parent owns
 * the value: each change is normalized, reported, and drawn once it returns as a prop. The cells
 * show only how many characters are in, and are hidden from assistive technology, which hears the
 * count in the input's label instead.
 */
import type { CSSProperties, Ref } from "react";
import { normalizePinInput, PIN_LENGTH } from "#src/store/rules/pin.ts";
import styles from "./PinCodeInput.module.css";

const CELLS = Array.from({ length: PIN_LENGTH }, (_, index) => index);

interface PinCodeInputProps {
  value: string;
  /**
   * Receives the text as normalizePinInput returns it, not as it was typed.
   */
  onChangeText(pin: string): unknown;
  disabled?: boolean;
  error?: boolean;
  autoFocus?: boolean;
  accessibilityLabel?: string;
  style?: CSSProperties;
  ref?: Ref<HTMLInputElement>;
}

/** Six cells drawn under one real, practically invisible field. */
export function PinCodeInput(props: PinCodeInputProps) {
  // What is left in native, such as disabled and ref, is spread first on the input, so the
  // attributes set after it win.
  const { value, onChangeText, error, accessibilityLabel = "PIN de autorización", style, ...native } = props;
  // Stops at the last cell once the PIN is full: with six cells, length 2 marks index 2, and
  // length 6 marks index 5.
  const nextCell = Math.min(value.length, PIN_LENGTH - 1);
  return (
    <div className={styles.pin} style={style}>
      <input
        {...native}
        data-autofocus={native.autoFocus || undefined}
        className={styles.input}
        type="password"
        inputMode="numeric"
        maxLength={PIN_LENGTH}
        autoComplete="off"
        autoCapitalize="none"
        autoCorrect="off"
        aria-label={`${accessibilityLabel}. ${value.length} de ${PIN_LENGTH} dígitos ingresados.`}
        aria-description={`Ingresa los ${PIN_LENGTH} dígitos del PIN.`}
        aria-invalid={error}
        value={value}
        onChange={(event) => onChangeText(normalizePinInput(event.target.value))}
        // The caret can't be seen, so it must be where the next cell says it is.
        onClick={(event) => event.currentTarget.setSelectionRange(value.length, value.length)}
        onContextMenu={(event) => event.preventDefault()}
      />
      {CELLS.map((cell) => (
        <span
          key={cell}
          aria-hidden
          className={styles.cell}
          data-filled={cell < value.length}
          data-next={cell === nextCell}
        >
          •
        </span>
      ))}
    </div>
  );
}
