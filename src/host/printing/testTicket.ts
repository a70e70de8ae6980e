/**
 * Builds a short test ticket: a printer reset, centred text with a bold title and the time, then a
 * paper feed and a cut.
 */
const INITIALIZE = "\x1b\x40";
const CENTER = "\x1b\x61\x01";
const BOLD_ON = "\x1b\x45\x01";
const BOLD_OFF = "\x1b\x45\x00";
const FEED_FOUR_LINES = "\x1b\x64\x04";
const PARTIAL_CUT = "\x1d\x56\x42\x00";

export function buildTestTicket(at: Date = new Date()): Buffer {
  // NFD splits an accented letter into letter and mark, and the filter then drops the mark, so "á"
  // prints as "a".
  const stamp = at
    .toLocaleString("es-MX", { dateStyle: "short", timeStyle: "medium" })
    .normalize("NFD")
    .replace(/[^\x20-\x7e]/g, "");
  const ticket = [
    INITIALIZE,
    CENTER,
    `${BOLD_ON}TOLMAR - PRUEBA\n${BOLD_OFF}`,
    `${stamp}\n`,
    "Impresion RAW desde Tolmar Escritorio\n",
    FEED_FOUR_LINES,
    PARTIAL_CUT,
  ];
  return Buffer.from(ticket.join(""), "ascii");
}
