/*
 * Draws one closed bill as a list row that opens its charge screen. Whether the order has a table
 * decides the title, the avatar and whether the bill number appears.
 */
import { formatDayMonthTime } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { countText } from "#src/lib/text.ts";
import { billNumber, formatOrderFolio } from "#src/orders/rules/orderFolio.ts";
import type { ClosedTableOrderSummary } from "#src/orders/rules/orderSummaries.ts";
import { SERVICE_TYPE_LABELS } from "#src/store/rules/orderVocabulary.ts";
import { Avatar } from "#src/ui/display/Avatar.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { tableMonogram } from "../../rules/tableMonogram.ts";

export function ClosedOrderRow({ order }: { order: ClosedTableOrderSummary }) {
  const { tableNumber, pendingAmount, overpaidAmount } = order;
  const folio = formatOrderFolio(order.folio, order.id);
  // Without a table, the service type and the folio name the order instead.
  const place = tableNumber ? `Mesa ${tableNumber}` : `${SERVICE_TYPE_LABELS[order.serviceType]} #${folio}`;
  // A falsy entry is dropped before joining, so a table order without a customer reads "Sin
  // cliente - " and the time. The opening time stands in when closedAt is null or undefined.
  const customerAndTime = [
    order.customerName || "Sin cliente",
    !tableNumber && `Cuenta ${billNumber(order.id)}`,
    formatDayMonthTime(order.closedAt ?? order.openedAt),
  ];
  // The pending and overpaid pills are tested separately, so a bill can show both, one or neither.
  // An amount of zero adds no line.
  const subtitle = (
    <>
      {customerAndTime.filter(Boolean).join(" - ")}
      <br />
      {`${countText(order.paymentCount, "cobro")} - ${order.openedByDisplayName || "Sin mesero"}`}
      {pendingAmount > 0 && (
        <>
          <br />
          <Pill size="sm" tone="warning">{`Terminal pendiente ${MXN(pendingAmount)}`}</Pill>
        </>
      )}
      {overpaidAmount > 0 && (
        <>
          <br />
          <Pill size="sm" tone="danger">{`Recibió ${MXN(overpaidAmount)} de más`}</Pill>
        </>
      )}
    </>
  );
  // The upper figure is the total and the lower one what was paid.
  const amounts = (
    <Stack as="span" gap={0} align="end">
      <Mono size={15} weight={700}>
        {MXN(order.total)}
      </Mono>
      <Mono size={12} color="ink3">
        {MXN(order.paidAmount)}
      </Mono>
    </Stack>
  );
  // The title leaves out a missing room name, and the cancelled mark appears for that status only.
  return (
    <ListRow
      left={<Avatar initials={tableNumber ? tableMonogram(tableNumber) : folio} size={44} />}
      title={[place, order.roomName, order.status === "cancelled" && "Cancelada"].filter(Boolean).join(" - ")}
      subtitle={subtitle}
      right={amounts}
      onPress={() => router.push({ pathname: "/charge", params: { orderId: order.id } })}
    />
  );
}
