import { type Instant, localDayBounds, startOfLocalDay } from "#src/lib/dates.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";

const DAYS_IN_WEEK = 7;

export interface ReportOptions {
  branchId?: string | null;
}

/** Both ends included, as `BETWEEN ? AND ?` takes them. */
export type Period = [startIso: string, endIso: string];

/** A null branch stands for all of them. */
export interface ReportScope {
  period: Period;
  branchId: string | null;
}

/** Reports follow the calendar, not the business day that the cash close counts from 04:00. */
export function calendarDay(instant: Instant): Period {
  const { startIso, endIso } = localDayBounds(instant);
  return [startIso, endIso];
}

export function weekEndingOn(instant: Instant): Period {
  return [startOfLocalDay(instant, 1 - DAYS_IN_WEEK).toISOString(), localDayBounds(instant).endIso];
}

/** The branch asked for when the restaurant has it, else the one that this device sells for. */
export async function resolveReportBranchId(db: SqlHandle, options: ReportOptions): Promise<string | null> {
  if (!options.branchId) return loadOperatingBranchId(db);
  const known = await selectValue<string>(db, "SELECT id FROM branches WHERE id = ? AND deleted_at IS NULL", [
    options.branchId,
  ]);
  return known ?? loadOperatingBranchId(db);
}

/** Takes one parameter. No index can serve it, so SQLite never walks a branch's whole history. */
export function isOfBranch(table: string): string {
  return `${table}.branch_id = COALESCE(?, ${table}.branch_id)`;
}

/** Takes `scopeParams`. */
export function isInScope(table: string, timeColumn: string): string {
  return `${table}.${timeColumn} BETWEEN ? AND ? AND ${isOfBranch(table)}`;
}

export function scopeParams({ period, branchId }: ReportScope): (string | null)[] {
  return [...period, branchId];
}
