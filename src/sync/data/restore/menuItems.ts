/*
 * Applies a pulled menu item record, which may delete the item, describe it whole or change a few
 * columns. The record's kind picks the column readers, admitRow turns them into values, and two
 * later steps add what depends on the stored row: whether the item needs preparation, and which
 * area prepares it. The area comes last because it needs the final station and branch.
 */
import { numberOrNull, textOrNull } from "#src/lib/readers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { LocalTransaction } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { BAR_PREP_MINUTES, DEFAULT_PREP_MINUTES } from "#src/store/rules/orderVocabulary.ts";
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
  type IncomingRow,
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

/** Kitchen and customer names and the sales-ticket flag are the device's own, so they are not listed. */
function fullColumns(station: unknown): ColumnReaders {
  const isBar = station === "bar";
  return {
    id: requiredText,
    organization_id: text(),
    branch_id: requiredText,
    category_id: requiredText,
    name: requiredText,
    station: requiredText,
    // Applies to a new item only: 0 for the station "cashier", 1 for the others. For a stored
    // item, readPreparationChange decides.
    requires_preparation: () => ({ whenNew: Number(!isTill(station)) }),
    price: numberOrNull,
    active: offIfFalse,
    public_name: text(),
    prep_time_minutes: orKept(readPrepMinutes, isBar ? BAR_PREP_MINUTES : DEFAULT_PREP_MINUTES),
    sort_order: orKept(numberOrNull, 0),
    default_course: () => ({ whenNew: isBar ? "beverage" : "main" }),
    // A missing key and an explicit null differ. Without the key a stored item keeps its group and
    // a new one gets null; with a null the item leaves its group.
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
  // Checked before the columns are read, so a removal needs no name, price or station.
  if (source.deleted === true) return deleteRow(tx, "menu_items", source.id);

  const isFull = describesWholeItem(source);
  const shape = {
    table: "menu_items",
    columns: isFull ? fullColumns(source.station) : PARTIAL_COLUMNS,
  };
  const item = await admitRow(tx, shape, source, record);
  if (!item) return "skipped";
  // The id is itself among the values, so a count of one means that no other column could be read.
  // A record that names an area still has something to change.
  const changesOnlyId = Object.keys(item.values).length === 1 && !("preparationAreaId" in source);
  // A partial record cannot create an item: with no local row the organization is undefined and
  // does not match. Nor does it touch another organization's item.
  if (!isFull && (changesOnlyId || item.local?.organization_id !== record.organizationId)) return "skipped";
  const values = { ...item.values, ...readPreparationChange(item) };
  // Later layers win: defaults for a new row, then the stored row, then the record. A record with
  // only a price thus takes station and branch from the stored item.
  const { areaId, isAwaited } = await chooseArea(tx, source, { ...item.whenNew, ...item.local, ...values });
  await saveRow(tx, shape, { ...item, values: { ...values, preparation_area_id: areaId } });
  // The item is saved even when its named area is not here yet. The outcome carries that the area
  // is still awaited.
  return outcomeOf(!isAwaited);
}

function isTill(station: unknown): boolean {
  return station === "cashier";
}

/** Whether a dish is prepared is the device's own, until the dish moves to the till or away from it. */
function readPreparationChange({ local, values }: IncomingRow): RowValues {
  // Compares till against not till, not the stations themselves: kitchen to bar changes nothing,
  // kitchen to cashier gives 0, and cashier to bar gives 1.
  const hasMoved = local && "station" in values && isTill(local.station) !== isTill(values.station);
  return hasMoved ? { requires_preparation: Number(!isTill(values.station)) } : {};
}

function describesWholeItem({ branchId, categoryId, name, station, price }: SyncPayload): boolean {
  // The texts must not be empty, but the price need only be a number, so an item priced 0 is still
  // whole.
  return [branchId, categoryId, name, station].every((field) => readText(field)) && typeof price === "number";
}

function readPrepMinutes(value: unknown): number | null {
  return typeof value === "number" ? wholeUnits(value) : null;
}

/**
 * Without an area a dish would reach no station, and areas arrive only with the workspace. Until its own does, the
 * item keeps its previous one, or else takes the branch's default.
 */
async function chooseArea(tx: LocalTransaction, source: SyncPayload, item: RowValues) {
  if (isTill(item.station)) return { areaId: null, isAwaited: false };
  const findKnown = (areaId: string) => resolveKnownPreparationArea(tx, areaId, null);
  const previousId = readText(item.preparation_area_id);
  const namedId = "preparationAreaId" in source ? readText(source.preparationAreaId) : previousId;
  // If the record names A9, which is unknown here, and the item had A2, it stays in A2 and A9 is
  // awaited. If it names an empty area, the previous one is not tried and the branch's default
  // applies.
  const areaId =
    (await findKnown(namedId)) ??
    (namedId ? await findKnown(previousId) : null) ??
    (await findDefaultArea(tx, item.branch_id));
  return { areaId, isAwaited: namedId !== "" && areaId !== namedId };
}

function findDefaultArea(tx: LocalTransaction, branchId: unknown): Promise<string | null> {
  // Active areas come first, yet an inactive one is taken when the branch has no other. The rowid
  // settles equal sort orders, so the choice stays the same between runs.
  return selectValue<string>(
    tx,
    "SELECT id FROM preparation_areas WHERE branch_id = ? ORDER BY active DESC, sort_order, rowid LIMIT 1",
    readText(branchId),
  );
}
