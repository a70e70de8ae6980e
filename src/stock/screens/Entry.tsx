import type { ReactNode } from "react";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import type { IconName } from "#src/ui/display/Icon.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";

interface EntryProps {
  title: string;
  subtitle: string;
  icon?: IconName;
  /** An amount and pills, at the far end of the title. */
  right?: ReactNode;
  children?: ReactNode;
}

/** One record of a list card, with its figures and buttons under its name. */
export function Entry({ title, subtitle, icon, right, children }: EntryProps) {
  return (
    <Stack role="group" aria-label={title} padding={16} gap={10}>
      <Row gap={12}>
        {icon && <IconTile name={icon} />}
        <Stack gap={1} grow>
          <Text size={15} weight={700} lines={1}>
            {title}
          </Text>
          <Muted>{subtitle}</Muted>
        </Stack>
        <Stack gap={4} align="end">
          {right}
        </Stack>
      </Row>
      {children}
    </Stack>
  );
}

/** The entries in one card, or the sentence that stands for none. */
export function EntryList({ empty, children }: { empty: string; children: readonly ReactNode[] }) {
  return children.length === 0 ? <EmptyCard message={empty} /> : <ListCard>{children}</ListCard>;
}
