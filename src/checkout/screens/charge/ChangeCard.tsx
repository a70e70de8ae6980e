/*
 * Shows an amount in cents as a highlighted row; it draws zero too, so whether to show it is the
 * caller's choice.
 */
import { MXN } from "#src/lib/money.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";

/** The cash that the customer gets back. */
export function ChangeCard({ cents }: { cents: number }) {
  return (
    <Card tone="success" accessibilityLabel="Cambio a entregar">
      <KeyValueRow strong label="Cambio a entregar" value={MXN(cents)} color="success" />
    </Card>
  );
}
