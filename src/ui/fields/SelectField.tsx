/*
 * Wraps a native select in a labelled frame. The DOM holds option values as strings, so the select
 * works with indexes into options, and a chosen index is turned back into the typed value before
 * it is reported.
 */
import { Icon } from "../display/Icon.tsx";
import { InputFrame } from "./Field.tsx";
import type { ChoiceProps } from "./options.ts";

/**
 * One of more options than chips can hold.
 * @public
 */
export function SelectField<Value>(props: ChoiceProps<Value> & { placeholder?: string }) {
  const { options, value, onChange, disabled, placeholder = "Selecciona", ...field } = props;
  // Is -1 when no option matches, which selects the placeholder; once an option matches, the
  // placeholder is no longer offered.
  const selected = options.findIndex((option) => option.value === value);

  function choose(index: number): void {
    // An index without an option, such as the placeholder's -1, reports nothing.
    const option = options[index];
    if (option) onChange(option.value);
  }

  return (
    <InputFrame {...field} right={<Icon name="chevDown" />}>
      {(frame) => (
        <select
          {...frame}
          value={selected}
          disabled={disabled}
          onChange={(event) => choose(Number(event.target.value))}
        >
          {selected < 0 && <option value={-1}>{placeholder}</option>}
          {options.map((option, index) => (
            <option key={String(option.value)} value={index} disabled={option.disabled}>
              {option.label}
            </option>
          ))}
        </select>
      )}
    </InputFrame>
  );
}
