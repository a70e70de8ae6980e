/** The guard of a closed type, made from its list: `const isRole = isOneOf(ROLES)`. */
export function isOneOf<T>(list: readonly T[]) {
  return (value: unknown): value is T => list.includes(value as T);
}
