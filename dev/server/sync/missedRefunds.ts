import { paymentMovementId } from "#src/checkout/rules/cash/cashRecords.ts";
import type { Organization } from "../organization/organization.ts";
import { findRecord, listRecords, putRecord } from "./records.ts";

/**
 * Annulling a card payment that is still pending books no refund, but another device may just have approved
 * it and booked the sale. The refund is then booked here, as if the annulment had come second. Should a
 * device's own refund be on its way, it has the same id and replaces this one.
 */
export function bookMissedRefunds(organization: Organization): void {
  for (const { aggregateId: paymentId, payload: payment } of listRecords(organization, "payment")) {
    if (payment.method !== "integrated_card" || payment.status !== "cancelled") continue;
    const sale = findRecord(organization, "cash_movement", paymentMovementId(paymentId, "sale"));
    const id = paymentMovementId(paymentId, "refund");
    if (!sale || findRecord(organization, "cash_movement", id)) continue;
    const payload = { ...sale.payload, id, type: "refund" };
    putRecord(organization, { type: "cash_movement", id, branchId: sale.branchId, payload });
  }
}
