import { isRecord } from "./readers.ts";

/**
 * What an edit saves: whatever its user changed since the form was filled, over the record as it is now. A
 * save replaces the whole record, and somebody else may have changed the rest of it meanwhile.
 */
export function mergeEdit<Values extends object>(shown: Values, edited: Values, current: Values): Values {
  const merged = new Map<string, unknown>(Object.entries(current));
  for (const name of Object.keys({ ...shown, ...edited })) {
    const [before, after]: unknown[] = [Reflect.get(shown, name), Reflect.get(edited, name)];
    if (JSON.stringify(before) === JSON.stringify(after)) continue;
    const now = merged.get(name);
    const nested = isRecord(before) && isRecord(after) && isRecord(now);
    if (after === undefined) merged.delete(name);
    else merged.set(name, nested ? mergeEdit(before, after, now) : after);
  }
  return Object.fromEntries(merged) as Values;
}
