/*
 * Shows the day's sales at the top of the manager panel: the gross amount, its change against
 * yesterday and the weekly average, and a strip of four figures. The values arrive computed in the
 * view model, and only the average ticket is formatted as money here.
 */
import { MXN } from "#src/lib/money.ts";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { ManagerDashboardView } from "../../rules/manager/managerDashboardModel.ts";
import { Figure, FigureStrip, GrossSales } from "../figures/SalesFigures.tsx";
import { DeltaBadge } from "./DeltaBadge.tsx";

export function HeroCard(hero: ManagerDashboardView["hero"]) {
  return (
    <TitledCard title="Ventas de hoy">
      <Stack gap={4}>
        <GrossSales amount={hero.grossSales} />
        <Row wrap gap={20} align="baseline">
          <DeltaBadge delta={hero.deltaVsYesterday} />
          <DeltaBadge delta={hero.deltaVsWeekAvg} />
        </Row>
      </Stack>
      <FigureStrip>
        <Figure label="Órdenes" value={hero.orderCount} />
        <Figure label="Promedio" value={MXN(hero.avgTicket)} />
        <Figure label="Abiertas" value={hero.openOrderCount} color="brandTx" />
        <Figure label="Mesas" value={hero.occupiedTableCount} />
      </FigureStrip>
    </TitledCard>
  );
}
