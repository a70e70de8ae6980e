/*
 * Holds the home cards that lead to other screens: a new order, the day's cash close and the owner
 * panel. The first two take their target or their look from rules, based on the role or on a shift
 * left open, while the owner panel entry is fixed. All of them navigate with router.push, which
 * keeps the home screen in the history.
 */
import type { StaleOpenShiftInfo } from "#src/checkout/rules/cash/cashRecords.ts";
import { getNewOrderOptionsForRole, routeForNewOrder } from "#src/orders/screens/service/newOrder.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { cx } from "#src/ui/classNames.ts";
import { Card, ListCard } from "#src/ui/display/Card.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { dayCloseStatus } from "../../rules/homeFigures.ts";
import styles from "./Home.module.css";

export function NewOrderCard({ role }: { role: UserRole }) {
  // The first option offered to the role is the one a press starts, so the order of that list
  // matters. A role with no options gets undefined here, and the card is left out.
  const [option] = getNewOrderOptionsForRole(role);
  if (!option) return null;
  return (
    <Card
      accessibilityLabel="Nueva orden"
      className={cx(styles.shortcut, styles.newOrder)}
      onPress={() => router.push(routeForNewOrder(option.action))}
    >
      <span className={styles.plus}>
        <Icon name="plus" size={22} stroke={2.4} />
      </span>
      <Stack as="span" gap={1}>
        <Text size={15} weight={700}>
          Nueva orden
        </Text>
        <Text size={12.5} weight={500}>
          Mesa o para llevar
        </Text>
      </Stack>
    </Card>
  );
}

export function DayCloseCard({ staleShift }: { staleShift: StaleOpenShiftInfo | null }) {
  // needsAttention drives the card's class, the icon's tone and the label's colour together, so
  // the warning never shows in just one of them. A null staleShift is passed on as it is, and
  // dayCloseStatus words that case too.
  const { label, needsAttention } = dayCloseStatus(staleShift);
  return (
    <Card
      accessibilityLabel="Corte del día"
      className={cx(styles.shortcut, needsAttention && styles.needsAttention)}
      onPress={() => router.push("/admin-cash?tab=corte")}
    >
      <IconTile name="cash" tone={needsAttention ? "warning" : "accent"} />
      <Stack as="span" gap={1}>
        <Text size={15} weight={700}>
          Corte del día
        </Text>
        <Muted color={needsAttention ? "warning" : "ink3"}>{label}</Muted>
      </Stack>
    </Card>
  );
}

/**
 * Takes no role: HomeScreen decides with canRoleUseManagerPanel whether the entry is rendered.
 */
export function OwnerPanelEntry() {
  return (
    <ListCard>
      <ListRow
        icon="trend"
        tone="ink"
        title="Panel Dueño"
        subtitle="Consulta gerencial y multi-sucursal"
        accessibilityLabel="Abrir Panel Dueño"
        onPress={() => router.push("/manager")}
      />
    </ListCard>
  );
}
