/*
 * Renders each manager alert as a coloured card, in the order received. The card sets the tone and
 * the icon takes its colour from it through a CSS variable. An alert without a route gets no press
 * handler, so it only informs.
 */
import { Card } from "#src/ui/display/Card.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import type { ManagerAlert } from "../../rules/manager/managerAlerts.ts";
import { SEVERITY_TONES } from "./severityTones.ts";

interface AlertRowsProps {
  alerts: readonly ManagerAlert[];
  onOpen(pathname: string): void;
}

export function AlertRows({ alerts, onOpen }: AlertRowsProps) {
  return alerts.map(({ id, severity, title, detail, route }) => (
    <Card key={id} padded={false} tone={SEVERITY_TONES[severity]}>
      <ListRow
        left={<Icon name={severity === "info" ? "info" : "warning"} size={22} color="var(--tone-text)" />}
        title={title}
        subtitle={<Text color="ink2">{detail}</Text>}
        onPress={route ? () => onOpen(route) : undefined}
      />
    </Card>
  ));
}
