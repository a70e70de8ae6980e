/*
 * Draws on/off controls with the role of a checkbox or a switch, either as a lone box or as a
 * whole labelled row. The state stays with the caller: a press hands the opposite of the current
 * `value` to `onChange`, and the picture changes only when a new `value` comes back. The two kinds
 * of row share one body, and rows and lone box take their state and press handling from the same
 * helper.
 */
import { type ReactNode, useId } from "react";
import { Icon } from "../display/Icon.tsx";
import { Muted, Text } from "../display/Text.tsx";
import { Pressable } from "./Pressable.tsx";
import styles from "./Switch.module.css";

interface ToggleProps {
  value: boolean;
  onChange(value: boolean): unknown;
  disabled?: boolean;
}

interface LabelledToggleProps extends ToggleProps {
  label: ReactNode;
  description?: ReactNode;
}

function toggleAttributes({ value, onChange, disabled }: ToggleProps) {
  // The negation uses the value of the last render, so two presses before the next one both ask
  // for the same state.
  return { "aria-checked": value, disabled, onPress: () => onChange(!value) };
}

/** A box without a label of its own, such as the one that selects a row. */
export function Checkbox({ accessibilityLabel, ...toggle }: ToggleProps & { accessibilityLabel: string }) {
  return (
    <Pressable
      {...toggleAttributes(toggle)}
      role="checkbox"
      className={styles.boxAlone}
      accessibilityLabel={accessibilityLabel}
    >
      <Box checked={toggle.value} />
    </Pressable>
  );
}

function Box({ checked }: { checked: boolean }) {
  return <span className={styles.box}>{checked && <Icon name="check" size={16} stroke={3} />}</span>;
}

function ToggleRow({
  kind,
  label,
  description,
  ...toggle
}: LabelledToggleProps & { kind: "switch" | "checkbox" }) {
  // Ties label and description to this row alone, even when another row has the same text. The
  // description's id is referenced only if there is one, or it would point at nothing.
  const id = useId();
  return (
    <Pressable
      {...toggleAttributes(toggle)}
      role={kind}
      className={styles.row}
      aria-labelledby={`${id}-label`}
      aria-describedby={description ? `${id}-description` : undefined}
    >
      {kind === "checkbox" && <Box checked={toggle.value} />}
      <span className={styles.texts}>
        <Text id={`${id}-label`} size={14} weight={600}>
          {label}
        </Text>
        {description && <Muted id={`${id}-description`}>{description}</Muted>}
      </span>
      {kind === "switch" && <span className={styles.track} />}
    </Pressable>
  );
}

/** A setting with its switch; the whole row can be pressed. */
export function SwitchRow(props: LabelledToggleProps) {
  return <ToggleRow {...props} kind="switch" />;
}

export function CheckboxRow(props: LabelledToggleProps) {
  return <ToggleRow {...props} kind="checkbox" />;
}
