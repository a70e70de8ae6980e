/*
 * Turns the untyped payload of a print job into typed instructions, with one reader for each
 * field. The small readers check and trim single values, and the two record readers combine them
 * into a correction or a cancellation. The exported reader gives both a fallback of null, so a bad
 * correction doesn't cost the job its other fields.
 */
import * as read from "#src/lib/readers.ts";
import { normalizeKitchenCourse } from "#src/store/rules/kitchenCourses.ts";

const filledText = read.satisfying((value): value is string => read.textOrEmpty(value).trim() !== "");
const trimmedText = read.map(filledText, (text) => text.trim());
/**
 * A value that reads as no number counts as 0 here, so it is refused together with zero and
 * negative numbers.
 */
const positiveNumber = read.satisfying((value): value is number => (read.numberOrNull(value) ?? 0) > 0);

const correction = read.record({
  orderLineId: trimmedText,
  summary: trimmedText,
  reason: read.textOrEmpty,
});

const cancellation = read.record({
  orderLineId: trimmedText,
  quantity: positiveNumber,
  name: trimmedText,
  reason: read.textOrEmpty,
  notes: read.filledTextOrNull,
  modifiers: read.map(read.list(read.filledTextOrNull), (names) => names.filter((name) => name !== null)),
});

/** What a job's payload asks for. Whatever is missing or malformed is simply not asked for. */
export const readPrintJobInstructions = read.lenientRecord({
  station: read.oneOfOr(["kitchen", "bar", "cashier"], undefined),
  preparationAreaId: read.filledTextOrNull,
  preparationAreaName: read.filledTextOrNull,
  // The normalizer takes text only, so other values become null before they reach it.
  course: (value: unknown) => (typeof value === "string" ? normalizeKitchenCourse(value) : null),
  selfInvoiceUrl: read.filledTextOrNull,
  kitchenSample: read.isTrue,
  receiptSample: read.isTrue,
  dishSentAt: read.filledTextOrNull,
  correction: read.or(correction, null),
  cancellation: read.or(cancellation, null),
});

export type PrintJobInstructions = ReturnType<typeof readPrintJobInstructions>;
