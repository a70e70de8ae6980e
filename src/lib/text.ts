export function digitsOf(text: string): string {
  return text.replace(/\D/g, "");
}

/** Trimmed, with each run of blanks and line breaks as one space. */
export function singleSpaced(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

/** The text, trimmed. A blank or absent one fails with the message. */
export function requiredText(text: string | null | undefined, messageWhenBlank: string): string {
  const value = text?.trim();
  if (!value) throw new Error(messageWhenBlank);
  return value;
}

export function withoutAccents(text: string): string {
  return text.normalize("NFD").replace(/[\u0300-\u036f]/g, "");
}

/** For comparing what people typed: accents, capitals and needless blanks make no difference. */
export function foldedText(text: string): string {
  return singleSpaced(withoutAccents(text)).toLowerCase();
}

/** A blank search matches everything. */
export function matchesSearch(text: string, search: string): boolean {
  const needle = foldedText(search);
  return needle === "" || foldedText(text).includes(needle);
}

/** Lower-case letters and digits; each run of anything else, accented letters too, is one hyphen. */
export function slug(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
}

/** At most `maxLength` characters, the last three of them dots when the text had to be cut. */
export function truncate(text: string, maxLength: number): string {
  return text.length > maxLength ? `${text.slice(0, maxLength - 3)}...` : text;
}

/** "1 mesa", "0 mesas": the noun is singular only for exactly one. */
export function countText(count: number, singular: string, plural = `${singular}s`): string {
  return `${count} ${count === 1 ? singular : plural}`;
}

/** "Barra", "Barra y Postres", "Barra, Parrilla y Postres". */
export function joinNames(names: readonly string[]): string {
  return names.length > 1 ? `${names.slice(0, -1).join(", ")} y ${names.at(-1)}` : names.join("");
}
