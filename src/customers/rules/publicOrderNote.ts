import { centsToDecimalText } from "#src/lib/money.ts";
import { singleSpaced } from "#src/lib/text.ts";

// A marker in a local order's note is all that links it to the order its customer placed online.
const MARKER = "Pedido publico";
const MARKED_ID = /Pedido publico:\s*([\w-]+)/;
const MARKED_NAME = /Pedido publico:\s*[\w-]+ · ([^\r\n]*)/;
const MARKED_CUSTOMER_NOTE = /Pedido publico:[^\r\n]*\nCliente: (.*)/s;
const PART_SEPARATOR = " - ";
const MARKER_WITH_COLONS = /Pedido publico:+/g;

/** What the customer wrote for all his dishes, such as an allergy, stands on a line of its own. */
export function buildPublicOrderNote(
  publicOrderId: string,
  customerName?: string | null,
  customerNote?: string | null,
): string {
  const name = singleSpaced(customerName ?? "");
  const marked = name ? `${MARKER}: ${publicOrderId} · ${name}` : `${MARKER}: ${publicOrderId}`;
  const forAll = customerNote?.trim();
  return forAll ? `${marked}\nCliente: ${forAll}` : marked;
}

/** The id after the first marker in the note, or null. */
export function readPublicOrderIdFromNote(note: string | null | undefined): string | null {
  return note?.match(MARKED_ID)?.[1] ?? null;
}

export function readCustomerNameFromPublicOrderNote(note: string | null | undefined): string {
  return note?.match(MARKED_NAME)?.[1]?.trim() ?? "";
}

export function readCustomerNoteFromPublicOrderNote(note: string | null | undefined): string {
  return note?.match(MARKED_CUSTOMER_NOTE)?.[1] ?? "";
}

/** The notes of an imported delivery: reference, marker, customer's note and fee. */
export function buildPublicDeliveryNotes(order: {
  id: string;
  deliveryReference: string | null;
  customerNote: string | null;
  deliveryFeeCents: number;
}): string {
  // The customer types the reference, and it comes first: it must not pass for the marker.
  const reference = order.deliveryReference?.replace(MARKER_WITH_COLONS, MARKER);
  return joinParts([
    reference && `Referencia: ${reference}`,
    buildPublicOrderNote(order.id),
    order.customerNote,
    order.deliveryFeeCents > 0 && `Cuota de entrega: $${centsToDecimalText(order.deliveryFeeCents)}`,
  ]);
}

/** A delivery's notes as the staff reads them: without the marker. */
export function readDeliveryNotes(notes: string | null): string {
  const id = readPublicOrderIdFromNote(notes);
  const parts = (notes ?? "").split(PART_SEPARATOR);
  return joinParts(parts.filter((part) => id === null || part !== buildPublicOrderNote(id)));
}

/** Empty without a street: a neighbourhood alone is no address. */
export function buildDeliveryAddress(order: {
  deliveryAddress: string | null;
  deliveryNeighborhood: string | null;
}): string {
  if (!order.deliveryAddress) return "";
  return [order.deliveryAddress, order.deliveryNeighborhood].filter(Boolean).join(", ");
}

/** The notes of the customer record made for an imported delivery. */
export function buildPublicCustomerNotes(customerNote: string | null): string {
  return joinParts([MARKER, customerNote]);
}

function joinParts(parts: (string | false | null | undefined)[]): string {
  return parts.filter(Boolean).join(PART_SEPARATOR);
}
