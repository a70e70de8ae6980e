import type { ChangeEvent, InputHTMLAttributes, KeyboardEvent, ReactNode, Ref } from "react";
import { IconButton } from "../controls/IconButton.tsx";
import { Icon } from "../display/Icon.tsx";
import { type FieldProps, InputFrame } from "./Field.tsx";

type NativeProps = Pick<
  InputHTMLAttributes<HTMLElement>,
  | "type"
  | "placeholder"
  | "maxLength"
  | "inputMode"
  | "disabled"
  | "readOnly"
  | "autoFocus"
  | "autoComplete"
  | "autoCapitalize"
  | "onFocus"
  | "onBlur"
>;

interface TextFieldProps extends FieldProps, NativeProps {
  value: string;
  onChangeText(text: string): unknown;
  /** What Enter does in a search, say. */
  onSubmit?: () => unknown;
  multiline?: boolean;
  /** Display-sized, for the one figure that a screen is about. */
  large?: boolean;
  /** Outlines the field as wrong without a message. */
  invalid?: boolean;
  left?: ReactNode;
  right?: ReactNode;
  ref?: Ref<HTMLInputElement>;
}

/** What is typed replaces the number that a field opens with: 12 after a 10 would else read 1012. */
const selectAll = (input: HTMLInputElement | null) => input?.select();

export function TextField(props: TextFieldProps) {
  const { label, accessibilityLabel, hint, error, style, left, right, large, invalid, ...control } = props;
  const { onChangeText, onSubmit, multiline, ref, ...native } = control;
  const name = accessibilityLabel ?? (label ? undefined : native.placeholder);
  const opensOnNumber = native.autoFocus && native.inputMode === "decimal";
  const shared = {
    autoComplete: "off",
    spellCheck: false,
    ...native,
    "data-autofocus": native.autoFocus || undefined,
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      onChangeText(event.target.value),
  };

  /** Whoever types a list ends each of its lines with Enter, which must not book a half-typed one. */
  function takeEnter(event: KeyboardEvent): void {
    if (event.key !== "Enter") return;
    event.preventDefault();
    onSubmit?.();
  }

  return (
    <InputFrame {...{ label, hint, error, style, left, right, large, invalid }} accessibilityLabel={name}>
      {(frame) =>
        multiline ? (
          <textarea {...frame} {...shared} rows={3} />
        ) : (
          <input
            {...frame}
            {...shared}
            ref={ref ?? (opensOnNumber ? selectAll : undefined)}
            onKeyDown={takeEnter}
          />
        )
      }
    </InputFrame>
  );
}

/** Pesos as they are typed; the form's own rules parse the text. */
export function AmountField(props: TextFieldProps) {
  return <TextField left="$" inputMode="decimal" placeholder="0.00" {...props} />;
}

export function SearchField(props: TextFieldProps) {
  const clear = props.value !== "" && (
    <IconButton
      icon="close"
      variant="ghost"
      accessibilityLabel="Borrar búsqueda"
      onPress={() => props.onChangeText("")}
    />
  );
  return (
    <TextField type="search" placeholder="Buscar" left={<Icon name="search" />} right={clear} {...props} />
  );
}
