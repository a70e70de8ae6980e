/*
 * Shows an order's totals from the gross subtotal down to the balance due, formatting figures that
 * arrive already worked out.
 */
import { MXN } from "#src/lib/money.ts";
import type { OrderTotals } from "#src/orders/rules/orderTotals.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Divider } from "#src/ui/layout/Stack.tsx";
import { deduction } from "../billTexts.ts";

export function TotalsCard({ totals }: { totals: OrderTotals }) {
  // The tax row is labelled as included, so it is not a further amount to add to the net subtotal.
  // The discount alone is worded by `deduction`.
  return (
    <Card gap={8} accessibilityLabel="Totales">
      <KeyValueRow label="Subtotal bruto" value={MXN(totals.grossSubtotal)} />
      <KeyValueRow label="Descuentos" value={deduction(totals.discount)} />
      <KeyValueRow label="Subtotal neto" value={MXN(totals.subtotal)} />
      <KeyValueRow label="Impuesto incluido" value={MXN(totals.taxIncluded)} />
      <KeyValueRow label="Pagado" value={MXN(totals.paid)} />
      <Divider />
      <KeyValueRow strong label="Saldo" value={MXN(totals.balanceDue)} />
    </Card>
  );
}
