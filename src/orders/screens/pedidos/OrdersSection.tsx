/*
 * Draws a titled section with a badge, whose card holds either the given rows or a centred text
 * when there are none.
 */
import type { ReactNode } from "react";
import { ListCard } from "#src/ui/display/Card.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";

interface OrdersSectionProps {
  title: string;
  badge: string;
  badgeTone?: Tone;
  emptyText?: string;
  /**
   * Must be the array from a single `map`, since its length decides whether `emptyText` is shown.
   * With a second child beside it, the length would count the children and not the rows.
   */
  children: ReactNode[];
}

export function OrdersSection({ title, badge, badgeTone, emptyText, children }: OrdersSectionProps) {
  return (
    <Section title={title} right={<Pill tone={badgeTone}>{badge}</Pill>}>
      <ListCard>
        {children.length > 0 ? (
          children
        ) : (
          <Muted size={13.5} align="center" style={{ padding: 20 }}>
            {emptyText}
          </Muted>
        )}
      </ListCard>
    </Section>
  );
}
