/*
 * Lets the user change a number one step at a time; the value lives with the caller, who gets the
 * next one through onChange.
 */
import { Display } from "../display/Text.tsx";
import { Row } from "../layout/Stack.tsx";
import { IconButton } from "./IconButton.tsx";

interface StepperProps {
  value: number;
  onChange(value: number): unknown;
  min?: number;
  max?: number;
  decreaseLabel?: string;
  increaseLabel?: string;
  disabled?: boolean;
  /** The side of each button. */
  size?: number;
}

/** A whole number between a minus and a plus button. */
export function Stepper(props: StepperProps) {
  // By default the range starts at 1 and has no upper end. The limits work by disabling buttons,
  // not by correcting the value: at 1 the minus button is off, so 2 to 1 is the last step down.
  const { value, onChange, min = 1, max = Number.POSITIVE_INFINITY, disabled, size = 44 } = props;
  const { decreaseLabel = "Disminuir", increaseLabel = "Aumentar" } = props;
  return (
    <Row gap={4} style={{ flex: "none" }}>
      <IconButton
        icon="minus"
        size={size}
        accessibilityLabel={decreaseLabel}
        disabled={disabled || value <= min}
        onPress={() => onChange(value - 1)}
      />
      <Display size={size / 2} align="center" aria-live="polite" style={{ minWidth: size }}>
        {value}
      </Display>
      <IconButton
        icon="plus"
        size={size}
        accessibilityLabel={increaseLabel}
        disabled={disabled || value >= max}
        onPress={() => onChange(value + 1)}
      />
    </Row>
  );
}
