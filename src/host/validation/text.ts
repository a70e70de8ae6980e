// biome-ignore lint/suspicious/noControlCharactersInRegex: finding them is the point
const CONTROL_CHARACTERS = /[\u0000-\u001f]/g;

export function isFilledText(value: unknown): value is string {
  return typeof value === "string" && value.trim() !== "";
}

/**
 * Both bounds are inclusive and count UTF-16 units; blanks count, unlike in isFilledText.
 */
export function isTextOfLength(value: unknown, min: number, max: number): value is string {
  return typeof value === "string" && value.length >= min && value.length <= max;
}

export function hasControlCharacter(text: string): boolean {
  // search ignores lastIndex; test on this shared global pattern would remember its position and
  // could miss a match on the next call.
  return text.search(CONTROL_CHARACTERS) !== -1;
}

export function replaceControlCharacters(text: string, replacement: string): string {
  return text.replace(CONTROL_CHARACTERS, replacement);
}
