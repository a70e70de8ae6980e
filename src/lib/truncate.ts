/** At most `maxLength` characters, the last three of them dots when the text had to be cut. */
export function truncate(text: string, maxLength: number): string {
  return text.length > maxLength ? `${text.slice(0, maxLength - 3)}...` : text;
}
