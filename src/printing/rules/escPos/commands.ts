/*
 * Holds the ESC/POS commands that the tickets are made of, and the helpers that put bytes
 * together. The constants are plain byte arrays, to be joined with text and images into one
 * Uint8Array. joinBytes does that joining, and both the raster command and repeatBytes are built
 * on it.
 */
import { bytesPerRasterRow } from "#src/store/rules/printLogo.ts";

const ESC = 0x1b;
const GS = 0x1d;

export const LINE_FEED = 0x0a;

export const INITIALISE = [ESC, 0x40];
export const ALIGN_LEFT = [ESC, 0x61, 0];
export const ALIGN_CENTRE = [ESC, 0x61, 1];
export const BOLD_ON = [ESC, 0x45, 1];
export const BOLD_OFF = [ESC, 0x45, 0];
/**
 * The low half of the last byte sets the extra height and the high half the extra width, so 0x01
 * is only taller while 0x11 doubles both.
 */
export const NORMAL_SIZE = [GS, 0x21, 0x00];
export const TALL_SIZE = [GS, 0x21, 0x01];
export const DOUBLE_SIZE = [GS, 0x21, 0x11];
export const BUZZER = [ESC, 0x42, 2, 2];
/**
 * The empty entry lets a ticket without a cut add its bytes like the others.
 */
export const CUTS = { full: [GS, 0x56, 0], partial: [GS, 0x56, 1], none: [] };

/** On for 25 and off for 250 of the printer's 2 ms units. */
export function buildCashDrawerPulseEscPos(drawerPin: "2" | "5" = "2"): Uint8Array {
  return Uint8Array.of(ESC, 0x70, drawerPin === "5" ? 1 : 0, 25, 250);
}

/** A raster image at normal density. */
export function buildGsV0Command(widthDots: number, heightDots: number, data: ArrayLike<number>): Uint8Array {
  // The header gives the width in bytes but the height in dots. The data must fill exactly that
  // many rows, or the printer takes what follows for pixels, or leftover pixels for text.
  return joinBytes([[GS, 0x76, 0x30, 0], lowHigh(bytesPerRasterRow(widthDots)), lowHigh(heightDots), data]);
}

export function joinBytes(parts: readonly ArrayLike<number>[]): Uint8Array {
  // A typed array can't grow, so the full length is summed before copying.
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let offset = 0;
  for (const part of parts) {
    joined.set(part, offset);
    offset += part.length;
  }
  return joined;
}

export function repeatBytes(bytes: Uint8Array, copies: number): Uint8Array {
  return joinBytes(Array.from({ length: copies }, () => bytes));
}

/** A rough preview of a ticket: its printable bytes and line feeds, the letters of commands included. */
export function decodeEscPosBytes(bytes: Uint8Array): string {
  const printable = bytes.filter((byte) => byte >= 32 || byte === LINE_FEED);
  // Array.from is needed here because map on a Uint8Array would turn the characters back into
  // numbers.
  return Array.from(printable, (byte) => String.fromCharCode(byte)).join("");
}

/**
 * Low byte first, as the printer reads it: 300 becomes 44 and 1, since 300 is 1 × 256 + 44.
 * Anything above 65535 loses its upper bits.
 */
function lowHigh(value: number): number[] {
  return [value & 0xff, (value >> 8) & 0xff];
}
