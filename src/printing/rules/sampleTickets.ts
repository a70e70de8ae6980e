/*
 * Provides the contents of a sample kitchen ticket and a sample receipt. Both build on the same
 * order and dishes; only the receipt adds unit prices and the amounts computed from them.
 */
import { sumBy } from "#src/lib/numbers.ts";
import type { KitchenTicketInput, SalesTicketInput } from "./escPos/ticketContent.ts";

const SAMPLE_ORDER = {
  tableLabel: "PRUEBA - Mesa 12",
  orderId: "PRUEBA",
  folio: "PRUEBA",
  waiterName: "Mesero Demo",
  guestCount: 4,
};

const TACOS = { quantity: 2, name: "Tacos al pastor", notes: "Sin cebolla" };
const LEMONADE = { quantity: 1, name: "Limonada mineral" };

const PRICED_LINES = [
  { ...TACOS, unitPrice: 6500 },
  { ...LEMONADE, unitPrice: 4500 },
];
/**
 * 2 × 6500 + 1 × 4500 = 17500. Being computed, the receipt's totals follow any change to its
 * lines.
 */
const AMOUNT = sumBy(PRICED_LINES, (line) => line.quantity * line.unitPrice);

/**
 * `satisfies` checks the fields but keeps their exact types, so the code using the sample can tell
 * which fields it still has to add.
 */
export const KITCHEN_SAMPLE = {
  ...SAMPLE_ORDER,
  orderType: "dine_in",
  lines: [{ ...TACOS, modifiers: [{ name: "Salsa roja", priceDelta: 0 }] }, LEMONADE],
} satisfies Partial<KitchenTicketInput>;

export const RECEIPT_SAMPLE = {
  ...SAMPLE_ORDER,
  paymentMethod: "cash",
  lines: PRICED_LINES,
  subtotal: AMOUNT,
  tip: 0,
  total: AMOUNT,
} satisfies Partial<SalesTicketInput>;
