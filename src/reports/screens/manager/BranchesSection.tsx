/*
 * Lists the branches with their sales, open orders and alerts, under a header that totals them.
 * One text helper serves both the header and the rows, so unknown stock reads the same in both.
 */
import { MXN } from "#src/lib/money.ts";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { STOCK_UNKNOWN } from "../../rules/manager/managerAlerts.ts";
import type { ManagerDashboardView } from "../../rules/manager/managerDashboardModel.ts";

type BranchesSectionProps = ManagerDashboardView["multiBranch"] & { onSelect(branchId: string): void };

export function BranchesSection({ summary, rows, isStockKnown, onSelect }: BranchesSectionProps) {
  // Zero alerts mean little while stock is unknown, so the text says that instead. With stock
  // unknown, a count of 0 gives the unknown text, but 2 still gives "2 alertas", as those were
  // found anyway.
  const alertsText = (count: number) => (count === 0 && !isStockKnown ? STOCK_UNKNOWN : `${count} alertas`);
  // The green pill needs both zero alerts and known stock; zero with unknown stock gets a neutral
  // one.
  return (
    <Section
      title="Mis sucursales"
      right={<Muted>{`${summary.branchCount} · ${alertsText(summary.alertCount)}`}</Muted>}
    >
      {rows.map(({ branchId, branchName, todaySales, openOrderCount, alertCount }) => (
        <ListCard key={branchId}>
          <ListRow
            icon="store"
            title={<Text lines={1}>{branchName}</Text>}
            subtitle={`${MXN(todaySales)} hoy · ${openOrderCount} abiertas`}
            right={
              alertCount === 0 && isStockKnown ? (
                <Pill tone="success">OK</Pill>
              ) : (
                <Pill tone={alertCount > 0 ? "danger" : "neutral"}>{alertsText(alertCount)}</Pill>
              )
            }
            onPress={() => onSelect(branchId)}
          />
        </ListCard>
      ))}
    </Section>
  );
}
