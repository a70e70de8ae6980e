import type { ReactNode } from "react";
import { Card } from "#src/ui/display/Card.tsx";
import { Text } from "#src/ui/display/Text.tsx";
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
      <Row justify="between">
        <Text as="h2" size={16} weight={700}>
          {title}
        </Text>
        {right}
      </Row>
      {children}
    </Card>
  );
}
