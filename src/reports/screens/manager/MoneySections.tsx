/*
 * Draws the money part of the manager panel: the cash of the shift, the payment methods, and the
 * discounts and cancellations. Each section receives its slice of the dashboard view by spread and
 * only formats it. Severities decided in the rules pick the colours, so no threshold is set here.
 */
import { countedText } from "#src/checkout/rules/cash/cashSummary.ts";
import { MXN } from "#src/lib/money.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow, MetricTile, ProgressBar } from "#src/ui/display/Figures.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Divider, Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { ManagerDashboardView } from "../../rules/manager/managerDashboardModel.ts";
import { KpiRow } from "../figures/SalesFigures.tsx";
import { SEVERITY_TONES } from "./severityTones.ts";

/**
 * Null means that there is no difference to tell, and it gets the same text as uncounted cash.
 * Otherwise the word carries the sign and the amount is shown without it: -50 gives "Falta" with
 * 50, and 50 gives "Sobra" with 50.
 */
function differenceText(difference: number | null): string {
  if (difference === null) return countedText(null);
  if (difference === 0) return "Cuadrada";
  return `${difference < 0 ? "Falta" : "Sobra"} ${MXN(Math.abs(difference))}`;
}

/**
 * The press handler is split off so that the rest is exactly the cash slice of the view. The whole
 * card is pressable, not just a button in it.
 */
export function CashSection({ onOpen, ...cash }: ManagerDashboardView["cash"] & { onOpen(): void }) {
  const shiftState = cash.hasOpenShift ? "turno abierto" : "sin turno abierto";
  return (
    <Section title="Caja del turno">
      <Card onPress={onOpen}>
        <Row justify="between">
          <Text weight={600}>{`${cash.registerCount} caja(s) · ${shiftState}`}</Text>
          <Pill tone={SEVERITY_TONES[cash.severity]}>{differenceText(cash.difference)}</Pill>
        </Row>
        <KpiRow>
          <MetricTile label="Esperado" value={MXN(cash.expectedCash)} />
          <MetricTile label="Contado" value={countedText(cash.countedCash)} />
        </KpiRow>
      </Card>
    </Section>
  );
}

/**
 * A day without payments still shows the tips row below the divider. Percentages come as
 * whole-scale numbers while the bar takes a fraction, so 35 is printed as "35%" and drawn as 0.35.
 */
export function PaymentsSection({ rows, tipAmount, tipPct }: ManagerDashboardView["payments"]) {
  return (
    <Section title="Métodos de pago">
      <Card gap={16}>
        {rows.length === 0 && <Muted>Sin pagos registrados hoy.</Muted>}
        {rows.map(({ method, label, amount, pct }) => (
          <Stack key={method} gap={6}>
            <KeyValueRow label={label} value={`${MXN(amount)} · ${pct}%`} />
            <ProgressBar value={pct / 100} />
          </Stack>
        ))}
        <Divider />
        <KeyValueRow label="Propinas" value={`${MXN(tipAmount)} · ${tipPct}%`} />
      </Card>
    </Section>
  );
}

/**
 * Only the cancellations tile is coloured by severity. "info" maps to the normal ink, and any
 * other severity is passed on as the colour's own name.
 */
export function AdjustmentsSection(adjustments: ManagerDashboardView["adjustments"]) {
  const { discountCount, discountAmount, cancellationCount, cancellationAmount, severity } = adjustments;
  return (
    <Section title="Descuentos y cancelaciones">
      <KpiRow>
        <MetricTile size="lg" label={`Descuentos (${discountCount})`} value={MXN(discountAmount)} />
        <MetricTile
          size="lg"
          label={`Cancelaciones (${cancellationCount})`}
          value={MXN(cancellationAmount)}
          color={severity === "info" ? "ink1" : severity}
        />
      </KpiRow>
    </Section>
  );
}
