import { numberOrNull, textOrNull } from "#src/lib/readers.ts";
import { BAR_PREP_MINUTES, DEFAULT_PREP_MINUTES } from "#src/orders/rules/orderVocabulary.ts";
import { wholeUnits } from "#src/orders/rules/wholeUnits.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { readText } from "../../rules/payloadFields.ts";
import { offIfFalse, readJsonFlag } from "../../rules/restore/backOfficeColumns.ts";
import {
  type ColumnReaders,
  orKept,
  type RowValues,
  requiredText,
  text,
} from "../../rules/restore/columnReaders.ts";
import type { MaterializedRecord, SyncPayload } from "../../rules/wire.ts";
import {
  admitRow,
  deleteRow,
  identifiedPayload,
  outcomeOf,
  type RestoreOutcome,
  resolveKnownPreparationArea,
  saveRow,
} from "./restoreRow.ts";

/** The columns that a partial record can change; those it does not carry stay. */
const PARTIAL_COLUMNS: ColumnReaders = {
  id: requiredText,
  active: orKept(readJsonFlag, null),
  name: orKept(textOrNull, null),
  price: orKept(numberOrNull, null),
  category_id: orKept(textOrNull, null),
  sort_order: orKept(numberOrNull, null),
};

/** Kitchen and customer names and the two ticket flags are the device's own, so they are not listed. */
function fullColumns(isBar: boolean): ColumnReaders {
  return {
    id: requiredText,
    organization_id: text(),
    branch_id: requiredText,
    category_id: requiredText,
    name: requiredText,
    station: requiredText,
    price: numberOrNull,
    active: offIfFalse,
    public_name: text(),
    prep_time_minutes: orKept(readPrepMinutes, isBar ? BAR_PREP_MINUTES : DEFAULT_PREP_MINUTES),
    sort_order: orKept(numberOrNull, 0),
    default_course: () => ({ whenNew: isBar ? "beverage" : "main" }),
    variant_group_id: (value) => (value === undefined ? { whenNew: null } : textOrNull(value)),
    variant_label: orKept(textOrNull, ""),
    variant_sort_order: orKept(numberOrNull, 0),
  };
}

export async function restoreMenuItemRecord(
  tx: LocalTransaction,
  record: MaterializedRecord,
): Promise<RestoreOutcome> {
  const source = identifiedPayload(record);
  if (source.deleted === true) return deleteRow(tx, "menu_items", source.id);

  const isFull = describesWholeItem(source);
  const shape = {
    table: "menu_items",
    columns: isFull ? fullColumns(source.station === "bar") : PARTIAL_COLUMNS,
  };
  const item = await admitRow(tx, shape, source, record);
  if (!item) return "skipped";
  const area = await readAreaChange(tx, source);
  const values = { ...item.values, ...area };
  const changesOnlyId = Object.keys(values).length === 1;
  if (!isFull && (changesOnlyId || item.local?.organization_id !== record.organizationId)) return "skipped";
  await saveRow(tx, shape, { ...item, values });
  return outcomeOf(area !== null);
}

function describesWholeItem({ branchId, categoryId, name, station, price }: SyncPayload): boolean {
  return [branchId, categoryId, name, station].every((field) => readText(field)) && typeof price === "number";
}

function readPrepMinutes(value: unknown): number | null {
  return typeof value === "number" ? wholeUnits(value) : null;
}

/** No column when the record says nothing of the area; null when it names one that this device lacks. */
async function readAreaChange(tx: LocalTransaction, item: SyncPayload): Promise<RowValues | null> {
  if (!("preparationAreaId" in item)) return {};
  const areaId = await resolveKnownPreparationArea(tx, readText(item.preparationAreaId), undefined);
  return areaId === undefined ? null : { preparation_area_id: areaId };
}
