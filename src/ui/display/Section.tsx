import type { ReactNode } from "react";
import { Row, Stack } from "../layout/Stack.tsx";
import { SectionLabel } from "./Text.tsx";

interface SectionProps {
  title: string;
  /** Stands at the far end of the caption's line. */
  right?: ReactNode;
  gap?: number;
  children: ReactNode;
}

/** A captioned group of rows, cards or fields. */
export function Section({ title, right, gap = 10, children }: SectionProps) {
  return (
    <Stack as="section" aria-label={title} gap={8} style={{ marginTop: 6 }}>
      <Row justify="between">
        <SectionLabel style={{ margin: 0 }}>{title}</SectionLabel>
        {right}
      </Row>
      <Stack gap={gap}>{children}</Stack>
    </Stack>
  );
}
