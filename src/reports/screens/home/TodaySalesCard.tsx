/*
 * Draws the sales card of the home tab: the gross amount with its change since yesterday, the
 * hourly bars and a closing strip of figures. It loads nothing itself, taking its data as props,
 * and leaves the wording and tones of both pills to the home rules.
 */
import { MXN } from "#src/lib/money.ts";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { changeSinceYesterday, syncBadge } from "../../rules/homeFigures.ts";
import type { HourlyBar } from "../../rules/reportLayout.ts";
import { HourlyBars } from "../figures/HourlyBars.tsx";
import { Figure, FigureStrip, GrossSales } from "../figures/SalesFigures.tsx";
import styles from "./Home.module.css";
import type { HomeData } from "./homeData.ts";

/** The busier the hour, the deeper its colour. */
function paintByShare({ amount, share }: HourlyBar) {
  // A share of 0.8 gives an opacity of 0.8, and 0.1 is raised to 0.35. An hour without sales gets
  // 0.2, so the quietest hour with a sale still stands out from an empty one.
  return { opacity: amount > 0 ? Math.max(0.35, share) : 0.2 };
}

export function TodaySalesCard({ report, previousGross, syncStatus, hasWorkspace }: HomeData) {
  // Everything except the label is spread onto the Pill, so a field added to the result of
  // syncBadge also becomes a prop there.
  const { label, ...badge } = syncBadge(syncStatus, hasWorkspace);
  // A falsy result means there is no comparison to show, and the gross amount then stands without
  // a pill.
  const change = changeSinceYesterday(report.grossSales, previousGross);
  return (
    <TitledCard title="Ventas de hoy" className={styles.sales} right={<Pill {...badge}>{label}</Pill>}>
      <Row wrap gap={14} className={styles.gross}>
        <GrossSales amount={report.grossSales} />
        {change && (
          <Pill size="md" tone={change.tone}>
            {change.label}
          </Pill>
        )}
      </Row>
      <HourlyBars hourlySales={report.hourlySales} floorPercent={6} paint={paintByShare}>
        <Row justify="between">
          <Muted size={12} weight={500}>
            Ventas por hora
          </Muted>
          <Muted size={12} weight={500}>
            8h – 23h
          </Muted>
        </Row>
      </HourlyBars>
      <FigureStrip>
        <Figure label="Tickets" value={report.orderCount} />
        <Figure label="Promedio" value={MXN(report.avgTicket)} />
        <Figure label="Propinas" value={MXN(report.operationalDaily.tipAmount)} />
        <Figure label="Abiertas" value={report.openOrderCount} color="brandTx" />
      </FigureStrip>
    </TitledCard>
  );
}
