import { withQuery } from "./http.ts";

type QueryValue = string | number | boolean | null | undefined;

/**
 * The path of a back-office list, its keys in the given order and only those that have a value.
 * `search` travels trimmed, and `page` and `offset` only when they are above zero.
 */
export function withListQuery(path: string, query: Record<string, QueryValue>): string {
  const entries = Object.entries(query).map(([key, value]) => [key, sentValue(key, value)]);
  return withQuery(path, Object.fromEntries(entries));
}

function sentValue(key: string, value: QueryValue): QueryValue {
  if (key === "search" && typeof value === "string") return value.trim();
  if (key === "page" || key === "offset") return Number(value) > 0 ? value : null;
  return value;
}
