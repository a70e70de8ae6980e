/*
 * Offers options as chips, for one choice or for several. Both public components share one group
 * that draws the chips and knows nothing of the selection: it asks isActive about each option and
 * hands a pressed value to onPress. The selection itself stays with the parent.
 */
import type { ReactNode } from "react";
import { Chip } from "../controls/Chip.tsx";
import { Muted } from "../display/Text.tsx";
import { Row } from "../layout/Stack.tsx";
import { Field } from "./Field.tsx";
import type { ChoiceProps } from "./options.ts";

/**
 * Leaves out value and onChange because a single choice and a multiple one type them differently.
 */
interface ChipsProps<Value> extends Omit<ChoiceProps<Value>, "value" | "onChange"> {
  /** One line that scrolls sideways, rather than lines that wrap. */
  scroll?: boolean;
  /**
   * Undefined brings the default text, while null or an empty string shows nothing.
   */
  emptyLabel?: ReactNode;
}

interface ChipGroupProps<Value> extends ChipsProps<Value> {
  isActive(value: Value): boolean;
  onPress(value: Value): unknown;
}

function ChipGroup<Value>({
  options,
  isActive,
  onPress,
  disabled,
  scroll,
  emptyLabel = "Sin opciones disponibles",
  ...field
}: ChipGroupProps<Value>) {
  return (
    <Field {...field}>
      <Row wrap={!scroll} scroll={scroll}>
        {options.map((option) => (
          <Chip
            key={String(option.value)}
            label={option.label}
            count={option.count}
            active={isActive(option.value)}
            disabled={disabled || option.disabled}
            onPress={() => onPress(option.value)}
          />
        ))}
        {options.length === 0 && emptyLabel && <Muted>{emptyLabel}</Muted>}
      </Row>
    </Field>
  );
}

/**
 * Compares by identity, so object values must be the same instances as in the options. Pressing
 * the active chip reports its value again rather than clearing it.
 */
export function ChoiceChips<Value>({ value, onChange, ...props }: ChipsProps<Value> & ChoiceProps<Value>) {
  return <ChipGroup {...props} isActive={(candidate) => candidate === value} onPress={onChange} />;
}

interface MultiChoiceChipsProps<Value> extends ChipsProps<Value> {
  value: readonly NoInfer<Value>[];
  onChange(value: NoInfer<Value>[]): unknown;
}

export function MultiChoiceChips<Value>({ value, onChange, ...props }: MultiChoiceChipsProps<Value>) {
  const isActive = (candidate: Value) => value.includes(candidate);
  // Builds a new array and leaves the prop untouched. With [1, 2], pressing 2 reports [1], and
  // pressing 3 reports [1, 2, 3]: the order is that of pressing, not of the options.
  const toggle = (pressed: Value) =>
    onChange(isActive(pressed) ? value.filter((other) => other !== pressed) : [...value, pressed]);
  return <ChipGroup {...props} isActive={isActive} onPress={toggle} />;
}
