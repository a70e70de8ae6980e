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
    const versions = [before, after, merged.get(name)];
    if (versions.every((version) => version === undefined || isRecord(version))) {
      const [was = {}, is = {}, now = {}] = versions;
      merged.set(name, mergeEdit(was, is, now));
    } else {
      merged.set(name, after);
    }
  }
  return Object.fromEntries(merged) as Values;
}

interface RowVersions<Row> {
  shown: readonly Row[];
  edited: readonly Row[];
  current: readonly Row[];
}

/** The same for a list that is saved as a whole. Rows of one name stand or go together. */
export function mergeRows<Row>(nameOf: (row: Row) => string, versions: RowVersions<Row>): Row[] {
  const named = (rows: readonly Row[]) => Object.groupBy(rows, nameOf);
  const merged = mergeEdit(named(versions.shown), named(versions.edited), named(versions.current));
  return Object.values(merged).flatMap((rows) => rows ?? []);
}
