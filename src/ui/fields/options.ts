/*
 * Defines the options that choice fields share, and builds them from label tables or from named
 * records.
 */
import type { FieldProps } from "./Field.tsx";

export interface Option<Value> {
  value: Value;
  label: string;
  disabled?: boolean;
  /** Drawn by chips only. */
  count?: number;
}

export interface ChoiceProps<Value> extends FieldProps {
  options: readonly Option<Value>[];
  /**
   * Null and undefined mean that nothing is chosen yet. NoInfer lets the options alone decide the
   * type, so a value outside it is a type error.
   */
  value: NoInfer<Value> | null | undefined;
  onChange(value: NoInfer<Value>): unknown;
  disabled?: boolean;
}

/** The entries of a label table, in its order. */
export function optionsFromLabels<Value extends string>(
  labels: Readonly<Record<Value, string>>,
): Option<Value>[] {
  return (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));
}

export function optionsFromNamed(items: readonly { id: string; name: string }[]): Option<string>[] {
  return items.map(({ id, name }) => ({ value: id, label: name }));
}
