/*
 * Gathers a line's modifiers, combo parts, discount and cancellation reasons and notes into one
 * muted text, one item per row.
 */
import { MXN } from "#src/lib/money.ts";
import { comboSurcharge } from "#src/orders/rules/menu/comboRules.ts";
import type { OrderLine } from "#src/orders/rules/orderRecords.ts";
import { describeComboComponent } from "#src/printing/rules/escPos/ticketContent.ts";
import { Muted } from "#src/ui/display/Text.tsx";

/** What tells a line from another of the same product. */
export function LineDetails({ line }: { line: OrderLine }) {
  // Without details the joined text is empty and React renders nothing. The pre-line style is what
  // turns each newline into a visible break.
  const details = detailsOf(line).join("\n");
  return details && <Muted style={{ whiteSpace: "pre-line" }}>{details}</Muted>;
}

function detailsOf(line: OrderLine): string[] {
  // A price appears only when it is above zero, so an extra without a surcharge shows its name
  // alone.
  const extra = (name: string, price: number) => (price > 0 ? `+ ${name} (${MXN(price)})` : `+ ${name}`);
  return [
    ...line.modifiers.map(({ name, priceDelta }) => extra(name, priceDelta)),
    ...line.comboComponents.map((part) =>
      extra(describeComboComponent({ ...part, name: part.customerName }), comboSurcharge(part)),
    ),
    ...[line.discountReason, line.cancelReason, line.notes].flatMap((text) => text || []),
  ];
}
