/*
 * Lays out one line of a report: a label over its detail, which takes the free width, and a figure
 * that keeps its own width.
 */
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";

export function FigureRow({
  label,
  detail,
  value,
}: {
  label: string;
  detail: string;
  value: string | number;
}) {
  return (
    <Row gap={16}>
      <Stack gap={0} grow>
        <Text weight={600}>{label}</Text>
        <Muted>{detail}</Muted>
      </Stack>
      <Mono weight={700} style={{ flex: "none" }}>
        {value}
      </Mono>
    </Row>
  );
}
