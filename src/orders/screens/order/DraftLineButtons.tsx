import type { ReactNode } from "react";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";

interface DraftLineButtonsProps {
  line: { name: string; quantity: number };
  disabled: boolean;
  /** The line is being deleted. */
  busy?: boolean;
  /** 0 deletes the line. */
  onChange(quantity: number): unknown;
  /** Stands between the two buttons. */
  children?: ReactNode;
}

/** One less, one more; the last unit goes with the bin. */
export function DraftLineButtons({ line, disabled, busy, onChange, children }: DraftLineButtonsProps) {
  const isLastUnit = line.quantity <= 1;
  return (
    <Row gap={6} style={{ flex: "none" }}>
      <IconButton
        icon={isLastUnit ? "trash" : "minus"}
        variant={isLastUnit ? "danger" : "chip"}
        accessibilityLabel={isLastUnit ? `Eliminar ${line.name}` : "Quitar uno"}
        disabled={disabled}
        busy={isLastUnit && busy}
        onPress={() => onChange(line.quantity - 1)}
      />
      {children}
      <IconButton
        icon="plus"
        accessibilityLabel="Agregar uno"
        disabled={disabled}
        onPress={() => onChange(line.quantity + 1)}
      />
    </Row>
  );
}
