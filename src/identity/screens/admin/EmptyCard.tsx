import type { ReactNode } from "react";
import { Card } from "#src/ui/display/Card.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";

/** Stands where a list would be. `children` is the way to fill it, when there is one. */
export function EmptyCard({ message, children }: { message: string; children?: ReactNode }) {
  return (
    <Card>
      <Stack align="center" padding={12}>
        <Muted size={14} align="center">
          {message}
        </Muted>
        {children}
      </Stack>
    </Card>
  );
}
