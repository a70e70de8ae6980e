/*
 * Lays out a card whose first line holds the title and an optional element, with the hint below
 * it. The title also names the card for assistive technology.
 */
import type { ReactNode } from "react";
import { Row, Stack } from "../layout/Stack.tsx";
import { Card } from "./Card.tsx";
import { Display, Muted } from "./Text.tsx";

interface TitledCardProps {
  title: string;
  hint?: string;
  /** Stands at the far end of the title's line. */
  right?: ReactNode;
  className?: string;
  /**
   * Stands outside the header's stack, so that stack's gap of 4 does not apply to it.
   */
  children?: ReactNode;
}

export function TitledCard({ title, hint, right, className, children }: TitledCardProps) {
  return (
    <Card accessibilityLabel={title} className={className}>
      <Stack gap={4}>
        <Row wrap justify="between">
          <Display as="h2" size={18} weight={700}>
            {title}
          </Display>
          {right}
        </Row>
        {hint && <Muted>{hint}</Muted>}
      </Stack>
      {children}
    </Card>
  );
}
