import { Card } from "#src/ui/display/Card.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { router } from "#src/ui/navigation/router.ts";
import type { ManagerAlert } from "../../rules/manager/managerAlerts.ts";
import { SEVERITY_TONES } from "./severityTones.ts";

export function AlertRows({ alerts }: { alerts: readonly ManagerAlert[] }) {
  return alerts.map(({ id, severity, title, detail, route }) => (
    <Card key={id} padded={false} tone={SEVERITY_TONES[severity]}>
      <ListRow
        left={<Icon name={severity === "info" ? "info" : "warning"} size={22} color="var(--tone-text)" />}
        title={title}
        subtitle={<Text color="ink2">{detail}</Text>}
        onPress={route ? () => router.push(route) : undefined}
      />
    </Card>
  ));
}
