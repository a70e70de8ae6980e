/*
 * Writes a deduction with its minus: 5000 cents becomes -$50.
 */
import { MXN } from "#src/lib/money.ts";

export function deduction(cents: number): string {
  return `-${MXN(cents)}`;
}
