/*
 * Turns today's report into the body of one detail page. ReportContent picks a component from
 * CONTENTS by report id and spreads the whole report into it as props, so each body destructures
 * just the parts it shows. The bodies hold no state; labels, money text and drawer totals come
 * from rule modules. Empty lists are dealt with inside the bodies, by a muted line or by leaving a
 * section out.
 */
import type { ComponentType } from "react";
import { countedText, sumDrawers } from "#src/checkout/rules/cash/cashSummary.ts";
import { MXN } from "#src/lib/money.ts";
import { countText } from "#src/lib/text.ts";
import { MetricTile, ProgressBar } from "#src/ui/display/Figures.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import { type Color, cssColor } from "#src/ui/theme/tokens.ts";
import { isReportId, type ReportId } from "../../rules/reportCatalog.ts";
import {
  configurationLabel,
  dayAndMonth,
  kitchenStatusLabel,
  reportPaymentLabel,
  serviceLabel,
  signedAmount,
} from "../../rules/reportLabels.ts";
import type { PaymentBreakdownRow, TodayReport } from "../../rules/reportRecords.ts";
import { SoldItems } from "../figures/SoldItems.tsx";
import { FigureRow } from "./FigureRow.tsx";
import styles from "./ReportContent.module.css";

/**
 * The Record type makes the compiler ask for a colour when a payment method is added. Three
 * methods share one colour, so the label, not the swatch, tells those rows apart.
 */
const METHOD_COLORS: Record<PaymentBreakdownRow["method"], Color> = {
  cash: "ink1",
  external_card: "accent",
  integrated_card: "success",
  transfer: "success",
  gift_card: "success",
};

/**
 * A new ReportId needs an entry here before the code compiles. The components can be named above
 * their definitions because function declarations are hoisted.
 */
const CONTENTS: Record<ReportId, ComponentType<TodayReport>> = {
  "operational-daily": OperationalDaily,
  "top-products": TopProducts,
  "cash-summary": CashSummary,
  "payment-methods": PaymentMethods,
};

/** An id from a link may be any text. */
export function ReportContent({ reportId, report }: { reportId: string; report: TodayReport }) {
  // isReportId narrows the text to a key of CONTENTS, so the lookup always finds a component. An
  // unknown id such as "abc" shows the payment methods body.
  const Content = CONTENTS[isReportId(reportId) ? reportId : "payment-methods"];
  return <Content {...report} />;
}

/**
 * The two lists are independent: SoldItems prints its own line when nothing was sold, while the
 * configuration section disappears when it has no rows. React writes data-separated as "true" or
 * "false", so a style selector has to test the value and not just the presence of the attribute.
 * Type and name together form the row key, which lets one name occur under two types.
 */
function TopProducts({ topItems, configurationBreakdown: { summary, rows } }: TodayReport) {
  return (
    <div className={styles.products}>
      <SoldItems
        items={topItems}
        positionText={(position) => `#${position}`}
        countText={(count) => `${count}u`}
      />
      {rows.length > 0 && (
        <div className={styles.configurations} data-separated={topItems.length > 0}>
          <Section
            title="Modificadores y combos"
            right={<Muted>{`${summary.selectionCount} sel. / ${MXN(summary.revenue)}`}</Muted>}
          >
            {rows.map((row) => (
              <FigureRow
                key={`${row.type} ${row.name}`}
                label={row.name}
                detail={configurationLabel(row)}
                value={`${row.count}u / ${MXN(row.revenue)}`}
              />
            ))}
          </Section>
        </div>
      )}
    </div>
  );
}

function OperationalDaily({ operationalDaily: day }: TodayReport) {
  // The tile takes an element here instead of plain text, so that the percentage can be smaller
  // and coloured beside the amount. tipPct is printed as it comes, without scaling or rounding:
  // 12.5 reads "12.5%".
  const tips = (
    <Row as="span" align="baseline">
      {MXN(day.tipAmount)}
      <Text size={12} color="success">{`${day.tipPct}%`}</Text>
    </Row>
  );
  return (
    <>
      <Grid columns={2}>
        <MetricTile label="Propinas" value={tips} />
        <MetricTile label="Ordenes abiertas" value={day.openOrderCount} />
        <MetricTile label="Mesas ocupadas" value={day.occupiedTableCount} />
        <MetricTile label="Impresión pendiente" value={day.pendingPrintJobCount} />
      </Grid>
      <Section title="Venta por servicio">
        {day.serviceBreakdown.length === 0 && <Muted>Sin ordenes pagadas hoy.</Muted>}
        {day.serviceBreakdown.map(({ serviceType, orderCount, grossSales }) => (
          <FigureRow
            key={serviceType}
            label={serviceLabel(serviceType)}
            detail={countText(orderCount, "orden", "ordenes")}
            value={MXN(grossSales)}
          />
        ))}
      </Section>
      <Section title="Cocina">
        {day.kitchenTicketBreakdown.length === 0 && <Muted>Sin comandas generadas hoy.</Muted>}
        {day.kitchenTicketBreakdown.map(({ status, count }) => (
          <FigureRow key={status} label={kitchenStatusLabel(status)} detail="Comandas" value={count} />
        ))}
      </Section>
    </>
  );
}

function CashSummary({ cashShifts }: TodayReport) {
  // Returning before sumDrawers leaves a day without shifts with one line instead of four tiles of
  // totals.
  if (cashShifts.length === 0) return <Muted>Sin cortes o turnos de caja hoy.</Muted>;
  const { expectedCash, countedCash, difference } = sumDrawers(cashShifts);
  return (
    <>
      <Grid columns={2}>
        <MetricTile label="Cortes" value={cashShifts.length} />
        <MetricTile label="Esperado" value={MXN(expectedCash)} />
        <MetricTile label="Contado" value={countedText(countedCash)} />
        <MetricTile label="Diferencia" value={differenceText(difference)} />
      </Grid>
      {cashShifts.map((shift) => (
        <FigureRow
          key={shift.id}
          label={shift.cashRegisterName}
          detail={`${shift.status === "open" ? "Abierta" : "Cerrada"} · ${dayAndMonth(shift.openedAt)}`}
          value={differenceText(shift.difference)}
        />
      ))}
    </>
  );
}

/**
 * Null means there is no difference to show, and borrows the wording countedText has for a missing
 * count, so the two tiles read alike. Zero is a real result and goes to signedAmount. The total
 * and each shift's row both pass through here.
 */
function differenceText(difference: number | null): string {
  return difference === null ? countedText(null) : signedAmount(difference);
}

/**
 * The method is the row key, so the breakdown must hold no more than one row for each method.
 */
function PaymentMethods({ paymentBreakdown }: TodayReport) {
  if (paymentBreakdown.length === 0) return <Muted>Sin pagos registrados hoy.</Muted>;
  return (
    <Stack gap={20}>
      {paymentBreakdown.map((row) => (
        <PaymentShare key={row.method} {...row} />
      ))}
    </Stack>
  );
}

/**
 * The swatch and the bar share one colour, which ties them together by eye. pct is on a scale of 0
 * to 100 for the text, while the bar takes a fraction: 45 prints "45%" and fills 0.45.
 */
function PaymentShare({ method, amount, pct }: PaymentBreakdownRow) {
  const color = METHOD_COLORS[method];
  return (
    <Stack gap={8}>
      <Row gap={10}>
        <span className={styles.swatch} style={{ background: cssColor(color) }} />
        <Text grow weight={600}>
          {reportPaymentLabel(method)}
        </Text>
        <Muted>{`${pct}%`}</Muted>
        <Mono weight={700}>{MXN(amount)}</Mono>
      </Row>
      <ProgressBar value={pct / 100} color={color} />
    </Stack>
  );
}
