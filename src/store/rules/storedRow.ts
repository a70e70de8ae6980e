/** A record as SQLite returns it, with its flags as 0 or 1. */
export type Stored<Record> = {
  [Field in keyof Record]: Record[Field] extends boolean ? number : Record[Field];
};

export function withActiveFlag<Row extends { active: number | null }>(row: Row) {
  const { active, ...fields } = row;
  return { ...fields, active: active === 1 };
}
