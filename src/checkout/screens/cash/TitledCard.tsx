/*
 * Draws a card whose title serves as both the visible heading and the accessibility label, with
 * the hint kept close under the heading and the children after both.
 */
import type { ReactNode } from "react";
import { Card } from "#src/ui/display/Card.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";

interface TitledCardProps {
  title: string;
  hint?: string;
  children?: ReactNode;
}

export function TitledCard({ title, hint, children }: TitledCardProps) {
  return (
    <Card accessibilityLabel={title}>
      <Stack gap={4}>
        <Display as="h2" size={18} weight={700}>
          {title}
        </Display>
        {hint && <Muted>{hint}</Muted>}
      </Stack>
      {children}
    </Card>
  );
}
