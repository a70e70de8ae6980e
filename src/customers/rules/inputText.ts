export type OptionalText = string | null | undefined;

/** An optional field as it is stored: trimmed, and empty when absent. */
export function trimmed(text: OptionalText): string {
  return text?.trim() ?? "";
}

export function trimmedOrNull(text: OptionalText): string | null {
  return trimmed(text) || null;
}

export function normalizeEmail(email: OptionalText): string {
  return trimmed(email).toLowerCase();
}

/** Distinct lower-case tags in their first order, from a list or a comma-separated text. */
export function normalizeTags(tags: readonly string[] | OptionalText): string[] {
  const list = typeof tags === "string" ? tags.split(",") : (tags ?? []);
  return [...new Set(list.map((tag) => tag.trim().toLowerCase()).filter(Boolean))];
}
