/*
 * Common frame of the review cards: a heading with an optional subtitle, an optional element at
 * the right, and the content below.
 */
import type { ReactNode } from "react";
import { Card } from "#src/ui/display/Card.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";

interface ReviewCardProps {
  title: string;
  subtitle?: ReactNode;
  right?: ReactNode;
  accent?: boolean;
  children?: ReactNode;
}

/**
 * The title serves both as the heading and as the card's accessible name.
 */
export function ReviewCard({ title, subtitle, right, accent, children }: ReviewCardProps) {
  return (
    <Card accent={accent} accessibilityLabel={title}>
      <Row justify="between">
        <Stack gap={2} grow>
          <Text as="h2" size={15} weight={700}>
            {title}
          </Text>
          {subtitle}
        </Stack>
        {right}
      </Row>
      {children}
    </Card>
  );
}
