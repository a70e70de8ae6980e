/*
 * Draws one warning notice for each bill it is given, with the total, the opening time and a
 * button that hands the bill's order id to `onOpen`. It filters nothing, so the caller must leave
 * out the bill already on screen. An empty list draws nothing.
 */
import { formatDayMonthTime } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import type { TableBill } from "../../rules/floor/tableLayout.ts";

interface OtherBillsNoticeProps {
  bills: readonly TableBill[];
  onOpen(orderId: string): void;
}

/** Leads to each open bill of a table besides the one on screen. */
export function OtherBillsNotice({ bills, onOpen }: OtherBillsNoticeProps) {
  // The order id is also the React key, so no two bills may share one.
  return bills.map(({ orderId, total, openedAt }) => (
    <Notice
      key={orderId}
      tone="warning"
      title="Otra cuenta abierta"
      action={
        <Settling style={{ display: "contents" }}>
          <Button
            size="sm"
            variant="secondary"
            label="Ver"
            accessibilityLabel={`Ver la otra cuenta · ${MXN(total)}`}
            onPress={() => onOpen(orderId)}
          />
        </Settling>
      }
    >
      {`${MXN(total)} · desde ${formatDayMonthTime(openedAt)}`}
    </Notice>
  ));
}
