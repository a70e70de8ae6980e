/*
 * Draws a card whose title is both its visible h2 heading and its accessibility label, with an
 * optional element opposite the heading that wraps below it when space is short.
 */
import type { ReactNode } from "react";
import { Card } from "#src/ui/display/Card.tsx";
import { Display } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";

interface TitledCardProps {
  title: string;
  right?: ReactNode;
  className?: string;
  children: ReactNode;
}

export function TitledCard({ title, right, className, children }: TitledCardProps) {
  return (
    <Card accessibilityLabel={title} className={className}>
      <Row wrap justify="between">
        <Display as="h2" size={18} weight={700}>
          {title}
        </Display>
        {right}
      </Row>
      {children}
    </Card>
  );
}
