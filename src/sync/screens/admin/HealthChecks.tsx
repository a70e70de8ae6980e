/*
 * Turns the device's sync health and the cloud status into a list of check rows. The rules module
 * decides which rows exist and what tone and value each has; the component only gathers the input
 * and draws the result.
 */
import { LOCAL_SCHEMA_VERSION } from "#src/store/schema/localSchema.ts";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono } from "#src/ui/display/Text.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { type CloudStatus, summarizeCloud } from "../../rules/status/cloudStatus.ts";
import { buildVisibleHealthCheckRows } from "../../rules/status/healthRows.ts";
import type { LocalSyncHealth } from "../../rules/status/supportDiagnostic.ts";
import styles from "./HealthChecks.module.css";

export function HealthChecks({ health, cloud }: { health: LocalSyncHealth; cloud: CloudStatus }) {
  // The zero stands before the spread on purpose: a cloud summary with its own openConflictCount
  // replaces it, and one without still yields a number.
  const rows = buildVisibleHealthCheckRows({
    ...health.operationalCounts,
    backend: { openConflictCount: 0, ...summarizeCloud(cloud) },
    localDatabase: { schemaVersion: LOCAL_SCHEMA_VERSION, migrated: true },
    syncStatus: health.syncStatus,
  });
  // A row gets a press handler only if it has a route, so the others are not given an action that
  // leads nowhere.
  return (
    <Section title="Chequeos de estado">
      <ListCard>
        {rows.map(({ id, label, value, tone, pillLabel, route }) => (
          <ListRow
            key={id}
            left={
              <Mono weight={700} className={styles.value}>
                {value}
              </Mono>
            }
            title={label}
            right={<Pill tone={tone}>{pillLabel}</Pill>}
            onPress={route ? () => router.push(route) : undefined}
          />
        ))}
      </ListCard>
    </Section>
  );
}
