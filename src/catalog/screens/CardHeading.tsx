import type { ReactNode } from "react";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";

interface CardHeadingProps {
  name: string;
  detail: string;
  active: boolean;
  /** How the state of `active` reads. */
  status: string;
  left?: ReactNode;
}

export function CardHeading({ name, detail, active, status, left }: CardHeadingProps) {
  return (
    <Row gap={14}>
      {left}
      <Stack gap={1} grow>
        <Text as="h3" size={15} weight={700}>
          {name}
        </Text>
        <Muted>{detail}</Muted>
      </Stack>
      <Pill tone={active ? "success" : "neutral"}>{status}</Pill>
    </Row>
  );
}
