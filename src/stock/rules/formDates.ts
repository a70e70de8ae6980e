import { localDateKey } from "#src/lib/dates.ts";

const FORM_DATE = /^\d{4}-\d{2}-\d{2}$/;

/** The date that a form starts with. It is the device's: in UTC a Mexican evening is already tomorrow. */
export function formDateOf(instant?: string): string {
  return localDateKey(instant) || localDateKey(Date.now());
}

/** Noon in UTC falls on the same date all over Mexico. Other texts are left for the server to judge. */
export function formDateToInstant(text: string): string | undefined {
  const date = text.trim();
  return FORM_DATE.test(date) ? `${date}T12:00:00.000Z` : date || undefined;
}
