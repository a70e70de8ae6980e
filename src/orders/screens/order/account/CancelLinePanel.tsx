/*
 * Asks for a reason, and whether a sent line had already been prepared, before the line is
 * cancelled. The panel is controlled: both answers live in the cancellation that the owner passes
 * in, and each press or keystroke sends back a full copy with one field replaced. The cancelling
 * itself is the owner's work behind onConfirm, which can be pressed only once both answers are
 * there.
 */
import { useEffect, useRef } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { OrderLine } from "../../../rules/orderRecords.ts";
import { LineChoices } from "../LineChoices.tsx";
import type { Cancellation } from "./useAccountLines.ts";

interface CancelLinePanelProps {
  line: OrderLine;
  cancellation: Cancellation;
  disabled: boolean;
  /** Null gives up the cancellation. */
  onChange(cancellation: Cancellation | null): unknown;
  /**
   * Carries no arguments, so the owner has to use the cancellation it last stored from onChange.
   */
  onConfirm(): unknown;
}

export function CancelLinePanel({ line, cancellation, disabled, onChange, onConfirm }: CancelLinePanelProps) {
  // wasPrepared has three states. Null means not answered yet, and the strict comparisons with
  // true and false below keep it from highlighting "No se preparó" as if that were the default.
  const { reason, wasPrepared } = cancellation;
  const title = `Cancelar ${line.name}`;

  // It opens below the last line, and grows with its warning. Its buttons must stay in sight.
  const panel = useRef<HTMLDivElement>(null);
  // Effects run after React has updated the page, so the scroll already counts the height of the
  // warning. It happens on opening and when the answer changes, but not while the reason is typed,
  // which would make the sheet jump.
  useEffect(() => {
    panel.current?.scrollIntoView({ block: "end" });
  }, [wasPrepared]);

  // The scroll margin leaves 16 pixels between the panel and the edge it is scrolled to.
  // Confirming needs a reason with more than blanks: three spaces trim to an empty text and keep
  // the button disabled. The trimming is only for this check; the owner gets the text as typed.
  return (
    <div ref={panel} style={{ scrollMargin: 16 }}>
      <Card accessibilityLabel={title} gap={10} style={{ padding: 16, borderColor: "var(--danger)" }}>
        <Stack gap={2}>
          <Text as="h3" size={15} weight={700} color="danger">
            {title}
          </Text>
          {line.quantity > 1 && <Muted color="ink2">{line.quantity} unidades</Muted>}
          <LineChoices line={line} />
          <Muted>
            Ya fue enviado a producción. Escribe el motivo; si tu rol lo requiere, pediremos autorización al
            confirmar.
          </Muted>
        </Stack>
        <Stack gap={2}>
          <Text weight={700}>¿Ya se había preparado?</Text>
          <Muted>
            Si la cocina ya lo hizo, sus ingredientes se gastaron y el inventario tiene que reflejarlo.
          </Muted>
        </Stack>
        <Row equal>
          <Button
            size="sm"
            variant={wasPrepared === true ? "danger" : "secondary"}
            label="Sí, ya se preparó"
            disabled={disabled}
            onPress={() => onChange({ ...cancellation, wasPrepared: true })}
          />
          <Button
            size="sm"
            variant={wasPrepared === false ? "primary" : "secondary"}
            label="No se preparó"
            disabled={disabled}
            onPress={() => onChange({ ...cancellation, wasPrepared: false })}
          />
        </Row>
        {wasPrepared && (
          <Notice tone="warning">
            Se descontarán sus ingredientes del inventario como merma de servicio.
          </Notice>
        )}
        <TextField
          multiline
          placeholder="Motivo de cancelación"
          value={reason}
          onChangeText={(text) => onChange({ ...cancellation, reason: text })}
        />
        <Row equal>
          <Button variant="secondary" label="Volver" disabled={disabled} onPress={() => onChange(null)} />
          <Button
            variant="danger"
            label="Confirmar"
            disabled={disabled || !reason.trim() || wasPrepared === null}
            onPress={onConfirm}
          />
        </Row>
      </Card>
    </div>
  );
}
