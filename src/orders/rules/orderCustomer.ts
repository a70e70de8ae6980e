import { readCustomerNameFromPublicOrderNote } from "#src/customers/rules/publicOrderNote.ts";

/** The records that may name an order's customer, as a query reads them. */
export interface OrderCustomerRow {
  source: string | null;
  note: string | null;
  /** From the delivery's details, which only the device that took it has. */
  deliveryName?: string | null;
  /** From the customer's own record. */
  recordName: string | null;
}

/**
 * Whom an order to go is for, or "". Paper, kitchen display and lists all say it, so that two bags on the
 * counter can be told apart. A platform's order keeps the name in its note.
 */
export function orderCustomerName({ source, note, deliveryName, recordName }: OrderCustomerRow): string {
  if (source) return note?.trim() ?? "";
  return deliveryName?.trim() || recordName?.trim() || readCustomerNameFromPublicOrderNote(note);
}
