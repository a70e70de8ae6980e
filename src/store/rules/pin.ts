import { clampNumber } from "#src/lib/numbers.ts";
import { digitsOf } from "#src/lib/text.ts";

export const PIN_LENGTH = 6;
export const PIN_LENGTH_LABEL = `${PIN_LENGTH} digitos`;

const LARGEST_DRAW = 0.999999999999;

/** What a PIN field keeps of whatever was typed or pasted into it. */
export function normalizePinInput(text: string): string {
  return digitsOf(text).slice(0, PIN_LENGTH);
}

export function isValidPin(text: string): boolean {
  return text.length === PIN_LENGTH && !/\D/.test(text);
}

export function getPinValidationMessage(): string {
  return `El PIN debe tener ${PIN_LENGTH_LABEL}.`;
}

export function generateNumericPin(random: () => number = secureRandom): string {
  const draw = clampNumber(0, random(), LARGEST_DRAW);
  return String(Math.trunc(draw * 10 ** PIN_LENGTH)).padStart(PIN_LENGTH, "0");
}

/** Uniform in [0, 1). A PIN is a secret, so it must not be predictable from earlier draws. */
function secureRandom(): number {
  const [word = 0] = crypto.getRandomValues(new Uint32Array(1));
  return word / 2 ** 32;
}
