import type { ReactNode } from "react";
import { MXN } from "#src/lib/money.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";

/** The figure that a step is about, above the rows that explain it. */
export function SummaryCard({
  caption,
  amount,
  children,
}: {
  caption: string;
  amount: number;
  children: ReactNode;
}) {
  return (
    <Card gap={6} accessibilityLabel={caption}>
      <Stack gap={0}>
        <Muted>{caption}</Muted>
        <Display size={40}>{MXN(amount)}</Display>
      </Stack>
      {children}
    </Card>
  );
}
