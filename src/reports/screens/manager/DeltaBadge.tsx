/*
 * Shows how sales compare with a base, or a muted note when there is no comparison.
 */
import { Mono, Text } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { SalesDelta } from "../../rules/manager/managerDashboardModel.ts";

const ARROWS = { up: "▲", down: "▼", flat: "→" } as const;

export function DeltaBadge({ delta, onDark = false }: { delta: SalesDelta; onDark?: boolean }) {
  const muted = onDark ? "accentOnDark" : "ink3";
  if (!delta.available) return <Text size={13} color={muted}>{`Sin comparativo · ${delta.baseLabel}`}</Text>;

  const color = { up: "success", down: "danger", flat: muted }[delta.direction];
  // The arrow carries the sign, so the number drops it: a direction of "down" with -12 reads "▼
  // 12%".
  return (
    <Row gap={6} align="baseline">
      <Mono size={14} weight={700} color={color}>{`${ARROWS[delta.direction]} ${Math.abs(delta.pct)}%`}</Mono>
      <Text size={13} color={muted} style={{ opacity: onDark ? 0.7 : 1 }}>
        {delta.baseLabel}
      </Text>
    </Row>
  );
}
