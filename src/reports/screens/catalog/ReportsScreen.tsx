/*
 * Renders the reports landing tab: four headline figures for today, sales by hour, and a list of
 * reports that can be opened. One call to useTodayReport feeds the figures, the chart, the refresh
 * button and the error notice, so they all describe the same load. The list does not depend on
 * that load: its items come from the catalog rules, and each row asks getReportDetailTarget where
 * a press should lead.
 */
import { HubTabs } from "#src/identity/screens/hubs/HubTabs.tsx";
import { formatShortDayMonth } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { Card, ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Display, Muted, SectionLabel, Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { router } from "#src/ui/navigation/router.ts";
import {
  getReportCatalogItems,
  getReportDetailTarget,
  type ReportCatalogItem,
} from "../../rules/reportCatalog.ts";
import { BarChart } from "../figures/HourlyBars.tsx";
import { KpiRow } from "../figures/SalesFigures.tsx";
import { useTodayReport } from "../useTodayReport.ts";
import styles from "./ReportsScreen.module.css";

export function ReportsScreen() {
  // The rest pattern keeps the state of the load apart from its figures. The report is read below
  // with no check on status, so this screen relies on the hook for a complete report object even
  // before data arrives or after a failure.
  const { report, ...load } = useTodayReport({ fallbackError: "No se pudieron cargar reportes." });

  const actions = (
    <>
      <Pill size="md" icon="clock">{`Hoy · ${formatShortDayMonth(new Date())}`}</Pill>
      <RefreshButton refreshing={load.refreshing} screenStatus={load.status} onPress={load.refresh} />
    </>
  );
  const header = (
    <>
      <ScreenHeader title="Inicio" right={actions} />
      <HubTabs hub="inicio" active="reports" />
      <Notice tone="danger">{load.error}</Notice>
    </>
  );
  return (
    <Screen header={header}>
      <KpiRow>
        <KpiCard label="Ventas" value={MXN(report.grossSales)} />
        <KpiCard label="Tickets" value={report.orderCount} />
        <KpiCard label="Ticket promedio" value={MXN(report.avgTicket)} />
        <KpiCard label="Órdenes abiertas" value={report.openOrderCount} />
      </KpiRow>
      <TitledCard title="Ventas por hora" right={<Muted>8:00 – 23:00</Muted>}>
        <BarChart data={report.hourlySales} />
      </TitledCard>
      <ListCard>
        {getReportCatalogItems().map((item) => (
          <CatalogRow key={item.id} item={item} />
        ))}
      </ListCard>
    </Screen>
  );
}

/**
 * The figure is sized by its container: 16cqi is 16% of the query container's width, capped at
 * 28px. A container 150px wide gives 24px, and from 175px upwards the size stays at 28px.
 */
function KpiCard({ label, value }: { label: string; value: string | number }) {
  return (
    <Card accessibilityLabel={label} className={styles.kpi}>
      <SectionLabel>{label}</SectionLabel>
      <Display style={{ fontSize: "min(28px, 16cqi)" }}>{value}</Display>
    </Card>
  );
}

function CatalogRow({ item }: { item: ReportCatalogItem }) {
  // A null target means there is no page to open. The row stays in the list but loses its chevron
  // and is disabled, and the check in onPress also narrows the type for router.push.
  const target = getReportDetailTarget(item);
  return (
    <ListRow
      icon={item.icon}
      title={<Text lines={1}>{item.title}</Text>}
      subtitle={<Text lines={2}>{item.subtitle}</Text>}
      accessibilityLabel={item.title}
      chevron={target !== null}
      disabled={target === null}
      onPress={() => target && router.push(target)}
    />
  );
}
