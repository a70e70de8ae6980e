/*
 * Lays out a step's main figure and its explaining rows side by side, wrapping when there is no
 * room.
 */
import type { ReactNode } from "react";
import { MXN } from "#src/lib/money.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";

/** The figure that a step is about, beside the rows that explain it. */
export function SummaryCard({
  caption,
  amount,
  children,
}: {
  /**
   * Also names the card for assistive technology.
   */
  caption: string;
  /**
   * In cents: 5000 reads as $50.
   */
  amount: number;
  children: ReactNode;
}) {
  return (
    <Card accessibilityLabel={caption}>
      <Row wrap gap={16} justify="between">
        <Stack gap={0}>
          <Muted>{caption}</Muted>
          <Display size={32}>{MXN(amount)}</Display>
        </Stack>
        <Stack gap={2}>{children}</Stack>
      </Row>
    </Card>
  );
}
