export const PAIRING_CODE_LENGTH = 6;

/** Without I, O, 0 and 1, which are mistaken for one another. */
const PAIRING_CODE_ALPHABET = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
const PAIRING_LINK = "tolmar://device-pair";

export function normalizePairingCode(text: string): string {
  const usable = [...text.toUpperCase()].filter((character) => PAIRING_CODE_ALPHABET.includes(character));
  return usable.slice(0, PAIRING_CODE_LENGTH).join("");
}

/** The code in a scanned QR, which holds either the pairing link or the bare code. */
export function readPairingQr(scanned: string): string | null {
  const text = scanned.trim();
  const linkedCode = text.startsWith(PAIRING_LINK) ? URL.parse(text)?.searchParams.get("code") : null;
  const code = normalizePairingCode(linkedCode || text);
  return code.length === PAIRING_CODE_LENGTH ? code : null;
}
