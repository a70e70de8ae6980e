import { useEffect, useRef } from "react";
import { useIsFocused } from "#src/ui/navigation/screenHooks.ts";
import styles from "./CodeBoxes.module.css";

type CodeBoxesProps = {
  value: string;
  length: number;
  /** Receives the text as typed or pasted. */
  onChangeText(text: string): void;
  boxesLabel: string;
  inputLabel: string;
  numeric?: boolean;
  disabled: boolean;
  error?: boolean;
};

/** One box per character, drawn under a real field that takes the focus whenever it can be typed in. */
export function CodeBoxes(props: CodeBoxesProps) {
  const { value, length, onChangeText, boxesLabel, inputLabel, numeric, disabled, error } = props;
  const input = useRef<HTMLInputElement>(null);
  const screenFocused = useIsFocused();
  useEffect(() => {
    if (screenFocused && !disabled) input.current?.focus({ preventScroll: true });
  }, [screenFocused, disabled]);

  const positions = Array.from({ length }, (_, position) => position);
  const next = Math.min(value.length, length - 1);
  return (
    <fieldset className={styles.boxes} aria-label={boxesLabel} disabled={disabled}>
      {/* No maxLength: it would cut a pasted "K7M-9QZ" before the hyphen is dropped. */}
      <input
        ref={input}
        className={styles.input}
        aria-label={inputLabel}
        aria-invalid={error}
        inputMode={numeric ? "numeric" : "text"}
        autoCapitalize="characters"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        value={value}
        onChange={(event) => onChangeText(event.target.value)}
        onClick={(event) => event.currentTarget.setSelectionRange(value.length, value.length)}
      />
      {positions.map((position) => (
        <span key={position} aria-hidden className={styles.box} data-next={position === next}>
          {value[position]}
        </span>
      ))}
    </fieldset>
  );
}
