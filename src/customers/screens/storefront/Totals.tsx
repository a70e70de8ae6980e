/*
 * Shows subtotal, delivery fee and total as given, without adding them up.
 */
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import {
  formatPublicOrderingMoney,
  type PublicOrderingCheckout,
} from "../../rules/storefront/publicOrderingCheckout.ts";

/**
 * Just the three amounts, so a checkout in progress and an order already placed both fit.
 */
type Amounts = Pick<PublicOrderingCheckout, "subtotalCents" | "deliveryFeeCents" | "totalCents">;

export function Totals({ amounts }: { amounts: Amounts }) {
  return (
    <Stack gap={6}>
      <KeyValueRow label="Productos" value={formatPublicOrderingMoney(amounts.subtotalCents)} />
      <KeyValueRow label="Envio" value={formatPublicOrderingMoney(amounts.deliveryFeeCents)} />
      <KeyValueRow label="Total" value={formatPublicOrderingMoney(amounts.totalCents)} strong />
    </Stack>
  );
}
