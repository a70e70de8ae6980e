/*
 * Draws the server's sync state as one card, with a different row for a failed, a skipped and a
 * ready answer. Only the ready form goes on to `Overview`, which shows the figures and a card for
 * each conflict. The busy flag and the resolve handler travel down unchanged from `CloudCard` to
 * `ConflictCard`. No state is kept here: a resolved conflict leaves the list when the parent
 * passes a new `cloud`.
 */
import { formatMoment } from "#src/lib/dates.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card, ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import {
  type CloudOverview,
  type CloudStatus,
  cloudFigures,
  previewConflictPayload,
} from "../../rules/status/cloudStatus.ts";
import type { SyncConflict, SyncConflictResolution } from "../../rules/wire.ts";
import { FigureTiles } from "./FigureTiles.tsx";

interface ConflictActions {
  /**
   * One flag for the whole list: while it is set, both buttons of every conflict are disabled.
   */
  busy: boolean;
  /**
   * The result is typed as unknown, so an async handler fits as well as a plain one.
   */
  onResolve(conflictId: string, resolution: SyncConflictResolution): unknown;
}

/**
 * Checking `status` in the markup also narrows `cloud`, which is what lets the ready branch hand
 * it to `Overview`.
 */
export function CloudCard({ cloud, ...actions }: ConflictActions & { cloud: CloudStatus }) {
  return (
    <ListCard accessibilityLabel="Nube">
      {cloud.status === "error" && (
        <ListRow
          icon="warning"
          tone="danger"
          title="Servidor no disponible"
          subtitle={<Muted color="danger">{cloud.error}</Muted>}
        />
      )}
      {cloud.status === "skipped" && (
        <ListRow
          icon="cloud"
          tone="neutral"
          title="Nube"
          subtitle="Inicia sesión con cuenta para ver el respaldo en la nube."
          right={<Pill>Sin sesión</Pill>}
        />
      )}
      {cloud.status === "ready" && <Overview overview={cloud} {...actions} />}
    </ListCard>
  );
}

function Overview({ overview, ...actions }: ConflictActions & { overview: CloudOverview }) {
  // The number in the subtitle is the server's own count from `remoteStatus`; the pill, the empty
  // message and the cards go by the `conflicts` list.
  const { conflicts, remoteStatus } = overview;
  return (
    <ListRow
      icon="cloud"
      title="Estado en la nube"
      subtitle={`${remoteStatus.openConflictCount} conflictos abiertos`}
      right={conflicts.length > 0 ? <Pill tone="warning">Revisar</Pill> : <Pill tone="success">Al día</Pill>}
    >
      <FigureTiles figures={cloudFigures(overview)} />
      <Section title="Conflictos en la nube">
        {conflicts.length === 0 && <Muted>Sin conflictos en la nube.</Muted>}
        {conflicts.map((conflict) => (
          <ConflictCard key={conflict.id} conflict={conflict} {...actions} />
        ))}
      </Section>
    </ListRow>
  );
}

/**
 * Both buttons call the same handler with this conflict's id and differ in the resolution they
 * pass, "resolved" or "ignored".
 */
function ConflictCard({ conflict, busy, onResolve }: ConflictActions & { conflict: SyncConflict }) {
  const { id, reason, createdAt } = conflict;
  // Comes back empty for an empty payload, and the preview block is then left out.
  const preview = previewConflictPayload(conflict.payload);
  return (
    <Card tone="warning" gap={4} accessibilityLabel={reason}>
      <Text weight={700} lines={1}>
        {reason}
      </Text>
      <Mono size={12} color="ink2" lines={1}>
        {conflict.aggregateType} / {conflict.aggregateId}
      </Mono>
      {createdAt && <Muted color="ink2">Detectado {formatMoment(createdAt)}</Muted>}
      {preview && (
        <Mono size={11} color="ink2" lines={3}>
          {preview}
        </Mono>
      )}
      <Row style={{ marginTop: 6 }}>
        <Button
          variant="secondary"
          size="sm"
          label="Resuelto"
          disabled={busy}
          onPress={() => onResolve(id, "resolved")}
        />
        <Button
          variant="ghost"
          size="sm"
          label="Ignorar"
          disabled={busy}
          onPress={() => onResolve(id, "ignored")}
        />
      </Row>
    </Card>
  );
}
