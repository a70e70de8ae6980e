/*
 * Turns stored codes, amounts and dates into the short Spanish texts that the reports show. The
 * code labels share one lookup that answers an unknown code with a fixed text.
 */
import { PAYMENT_METHOD_LABELS } from "#src/checkout/rules/payments/paymentRecords.ts";
import { localDateKey } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import type { ConfigurationRow } from "./reportRecords.ts";

function labelling(labels: Readonly<Record<string, string>>, otherwise: string): (value: string) => string {
  // A map finds only the listed codes, whereas indexing the object would also find inherited names
  // such as "constructor".
  const known = new Map(Object.entries(labels));
  return (value) => known.get(value) ?? otherwise;
}

/** For the reports and their exports. The owner panel names the methods in its own way. */
export const reportPaymentLabel = labelling(PAYMENT_METHOD_LABELS, PAYMENT_METHOD_LABELS.transfer);

export const serviceLabel = labelling(
  { table: "Mesa", takeout: "Para llevar", delivery: "Delivery" },
  "Mostrador",
);

export const kitchenStatusLabel = labelling(
  { new: "Nuevas", cooking: "En preparación", ready: "Listas" },
  "Servidas",
);

/**
 * Anything that is not a modifier reads as a combo.
 */
export function configurationLabel({ type }: ConfigurationRow): string {
  return type === "modifier" ? "Modificador" : "Combo";
}

/** "+$5", "-$12.50", "$0". */
export function signedAmount(cents: number): string {
  // Zero takes no sign. Below, the sign is written by hand and the amount made positive, so -1250
  // gives "-$12.50" with one minus.
  if (cents === 0) return MXN(0);
  return `${cents > 0 ? "+" : "-"}${MXN(Math.abs(cents))}`;
}

/** "07/03", on the device's calendar. */
export function dayAndMonth(instant: string): string {
  // "2026-03-07" loses its year, and the rest is turned around.
  return localDateKey(instant).split("-").slice(1).toReversed().join("/");
}
