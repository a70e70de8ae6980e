import { clampNumber } from "#src/lib/numbers.ts";
import { countText } from "#src/lib/text.ts";

export function clampGuestCount(value: number, min: number, max: number): number {
  return clampNumber(min, Math.floor(Number.isFinite(value) ? value : min), max);
}

/** The guests that a route announces for a table without an order; null when it names none. */
export function readGuestsParam(text: string | undefined): number | null {
  const guests = Math.floor(Number(text));
  return Number.isFinite(guests) && guests > 0 ? guests : null;
}

export function guestCountText(guests: number): string {
  return countText(guests, "comensal", "comensales");
}
