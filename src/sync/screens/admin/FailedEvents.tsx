/*
 * Lists the sync issues it is given as rows of one card, each with its attempt count, or shows an
 * empty message in their place when the array has no entries.
 */
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted } from "#src/ui/display/Text.tsx";
import type { SyncIssueEvent } from "../../rules/outboxEvents.ts";

export function FailedEvents({ issues }: { issues: SyncIssueEvent[] }) {
  return (
    <Section title="Problemas locales">
      {issues.length === 0 ? (
        <EmptyCard message="Sin eventos fallidos." />
      ) : (
        <ListCard>
          {issues.map((issue) => (
            <FailedEvent key={issue.id} {...issue} />
          ))}
        </ListCard>
      )}
    </Section>
  );
}

/**
 * Takes the fields of one issue as props, because the list spreads the issue and keys the row by
 * its id. The subtitle gains an error line only when lastError is non-empty, so an issue without
 * one shows just its aggregate type and id.
 */
function FailedEvent({ eventType, aggregateType, aggregateId, attempts, lastError }: SyncIssueEvent) {
  const detail = (
    <>
      <Mono size={12} lines={1}>
        {aggregateType} / {aggregateId}
      </Mono>
      {lastError && (
        <Muted color="danger" lines={2}>
          {lastError}
        </Muted>
      )}
    </>
  );
  return (
    <ListRow title={eventType} subtitle={detail} right={<Pill tone="danger">{attempts} intentos</Pill>} />
  );
}
