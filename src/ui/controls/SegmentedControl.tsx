/*
 * Draws a labelled field whose options stand side by side as toggle buttons, with the choice held
 * by the caller.
 */
import { Field } from "../fields/Field.tsx";
import type { ChoiceProps } from "../fields/options.ts";
import { Pressable } from "./Pressable.tsx";
import styles from "./SegmentedControl.module.css";

/** One of a few options that share a line. */
export function SegmentedControl<Value>({
  options,
  value,
  onChange,
  disabled,
  ...field
}: ChoiceProps<Value>) {
  // Selection uses strict equality, so object values match only by identity. Keys come from the
  // value as a string, so these must differ between options.
  return (
    <Field {...field}>
      <div className={styles.track}>
        {options.map((option) => (
          <Pressable
            key={String(option.value)}
            className={styles.segment}
            aria-pressed={option.value === value}
            disabled={disabled || option.disabled}
            onPress={() => onChange(option.value)}
          >
            {option.label}
          </Pressable>
        ))}
      </div>
    </Field>
  );
}
