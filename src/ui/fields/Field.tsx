/*
 * Puts a label and a message around form controls. One wrapper takes a group of controls as plain
 * children; the other takes a function and hands it the attributes that tie a single native input
 * to its label and message. Both draw the message through the same component, so errors and hints
 * look alike in each.
 */
import { type CSSProperties, type ReactNode, useId } from "react";
import { Muted, Text } from "../display/Text.tsx";
import styles from "./Field.module.css";

export interface FieldProps {
  label?: string;
  /** Names a field that shows no label. */
  accessibilityLabel?: string;
  hint?: ReactNode;
  /**
   * Null and the empty string both count as no error, so the hint shows again.
   */
  error?: string | null;
  style?: CSSProperties;
}

/** An error takes the place of the hint. */
function FieldMessage({ id, hint, error }: Pick<FieldProps, "hint" | "error"> & { id?: string }) {
  if (error) {
    return (
      <Text id={id} role="alert" size={12} weight={600} color="danger">
        {error}
      </Text>
    );
  }
  return hint ? (
    <Muted id={id} size={12}>
      {hint}
    </Muted>
  ) : null;
}

/** Label and message around a group of controls. */
export function Field({
  label,
  accessibilityLabel,
  hint,
  error,
  style,
  children,
}: FieldProps & { children: ReactNode }) {
  // The visible label is a plain span that names nothing, so the fieldset repeats it as its
  // aria-label unless another name is given.
  return (
    <fieldset className={styles.field} style={style} aria-label={accessibilityLabel ?? label}>
      {label && <span className={styles.label}>{label}</span>}
      {children}
      <FieldMessage hint={hint} error={error} />
    </fieldset>
  );
}

/**
 * Must be spread onto the native input: without the id the label points at nothing, and without
 * the rest the input's state goes unannounced.
 */
interface ControlAttributes {
  id: string;
  className: string | undefined;
  "aria-label": string | undefined;
  "aria-invalid": boolean;
  "aria-describedby": string | undefined;
}

interface InputFrameProps extends FieldProps {
  left?: ReactNode;
  right?: ReactNode;
  large?: boolean;
  /**
   * Marks the input as invalid even when there is no error text to show.
   */
  invalid?: boolean;
  children(attributes: ControlAttributes): ReactNode;
}

/** Label, box and message around one native input, tied to it for assistive technology. */
export function InputFrame({
  label,
  accessibilityLabel,
  hint,
  error,
  style,
  left,
  right,
  large,
  invalid,
  children,
}: InputFrameProps) {
  const id = useId();
  // Derived from the input's own id, so several frames on a page don't share a message. The input
  // refers to it only when an error or a hint is there to be drawn.
  const messageId = `${id}-message`;
  return (
    <div className={styles.field} style={style}>
      {label && (
        <label htmlFor={id} className={styles.label}>
          {label}
        </label>
      )}
      <div className={styles.box} data-large={large || undefined}>
        {left && <span className={styles.left}>{left}</span>}
        {children({
          id,
          className: styles.input,
          "aria-label": accessibilityLabel,
          "aria-invalid": Boolean(error || invalid),
          "aria-describedby": error || hint ? messageId : undefined,
        })}
        {right && <span className={styles.right}>{right}</span>}
      </div>
      <FieldMessage id={messageId} hint={hint} error={error} />
    </div>
  );
}
