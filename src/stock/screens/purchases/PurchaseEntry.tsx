/*
 * Draws one supplier purchase as a list entry, with the formatted total and a status pill on its
 * right. The title, the lead text of the subtitle and the action all come from the caller, so what
 * can be done with a purchase is decided outside.
 */
import type { ReactNode } from "react";
import { formatCurrency } from "#src/lib/money.ts";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import {
  ADMIN_SUPPLIER_PURCHASE_STATUS_LABELS,
  type AdminSupplierPurchase,
} from "../../rules/suppliers/adminSupplierRecords.ts";
import { Entry } from "../Entry.tsx";

interface PurchaseEntryProps {
  purchase: AdminSupplierPurchase;
  title: string;
  /** Stands before the number of lines. */
  context: string;
  action: ReactNode;
}

export function PurchaseEntry({ purchase, title, context, action }: PurchaseEntryProps) {
  const { status, itemCount, totalCents } = purchase;
  // Any status other than "received" takes the warning tone; the wording comes from the label map.
  const right = (
    <>
      <Mono size={15} weight={700} color="ink1">
        {formatCurrency(totalCents)}
      </Mono>
      <Pill tone={status === "received" ? "success" : "warning"}>
        {ADMIN_SUPPLIER_PURCHASE_STATUS_LABELS[status]}
      </Pill>
    </>
  );
  // A falsy action drops its row entirely. With 3 lines the subtitle ends in "· 3 partidas".
  return (
    <Entry title={title} subtitle={`${context} · ${itemCount} partidas`} right={right}>
      {action && <Row justify="end">{action}</Row>}
    </Entry>
  );
}
