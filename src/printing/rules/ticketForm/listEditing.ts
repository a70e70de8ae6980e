/*
 * Reads a typed percentage and edits lists without changing the originals: adding and removing
 * both return a new array.
 */
import { TICKET_SETTINGS_LIMITS as LIMITS } from "#src/store/rules/ticketSettings.ts";

const TYPED_PERCENT = /^\s*(\d{1,3})\s*%?\s*$/;

export function parsePercentInput(
  text: string,
  min: number = LIMITS.tipPercentMin,
  max: number = LIMITS.tipPercentMax,
): number | undefined {
  // Text that doesn't match becomes NaN, which fails both comparisons and so gives undefined. "15
  // %" is read as 15, while "12.5" is refused.
  const percent = Number(TYPED_PERCENT.exec(text)?.[1]);
  return percent >= min && percent <= max ? percent : undefined;
}

/** Ascending and without repeats; a full list stays as it is. */
export function addPercent(
  percents: readonly number[],
  percent: number,
  maxItems: number = LIMITS.suggestedTipPercents,
): number[] {
  if (percents.includes(percent) || percents.length >= maxItems) return [...percents];
  // Without the comparison function, numbers would be sorted as text, with 10 before 5.
  return [...percents, percent].sort((left, right) => left - right);
}

/**
 * An index outside the list removes nothing.
 */
export function removeAt<Item>(items: readonly Item[], index: number): Item[] {
  return items.filter((_, position) => position !== index);
}
