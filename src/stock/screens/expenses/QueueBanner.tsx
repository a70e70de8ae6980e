/*
 * Tells the user about expenses that have not finished uploading. The summary of the queue picks
 * one of three outcomes: nothing, a calm notice, or a warning with a retry button for each refused
 * entry.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { describeQueueState, summarizeQueue } from "../../rules/expenses/expenseQueueRules.ts";
import type { ExpenseQueue } from "./useExpenseQueue.ts";

/** What waits is only counted; what was refused is listed, since it needs someone to act. */
export function QueueBanner({ queue: { entries, retry } }: { queue: ExpenseQueue }) {
  const { label, failedCount } = summarizeQueue(entries);
  // No label means there is nothing to report, so the banner takes up no room.
  if (!label) return null;
  if (failedCount === 0)
    return <Notice tone="accent" icon="cloud">{`${label} — se suben solos cuando haya señal.`}</Notice>;
  // Reached with at least one failure. With three waiting and one failed, the title sums up the
  // queue and a single row follows.
  return (
    <Notice tone="warning" icon="cloud" title={label}>
      {entries
        .filter(({ state }) => state === "failed")
        .map((entry) => (
          <Row key={entry.id} role="group" aria-label={entry.category} style={{ marginTop: 8 }}>
            <Stack gap={0} grow>
              <Text weight={600} color="ink1">
                {entry.category}
              </Text>
              <Text size={12.5} color="ink2">
                {describeQueueState(entry).label}
              </Text>
            </Stack>
            <Button variant="secondary" size="sm" label="Reintentar" onPress={() => retry(entry.id)} />
          </Row>
        ))}
    </Notice>
  );
}
