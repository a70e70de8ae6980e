import { textOrNull } from "#src/lib/readers.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import { normalizeKitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import { DEFAULT_PREP_MINUTES, DEFAULT_TAX_RATE_BPS } from "#src/store/rules/orderVocabulary.ts";
import {
  createRestoreId,
  readFlag,
  readInteger,
  readObjects,
  readOptionalNumber,
  readText,
} from "../payloadFields.ts";
import type { SyncPayload } from "../wire.ts";
import { type ChildRows, linkTo, type ParentLink, readChildRow, readChildRows } from "./childRows.ts";
import {
  atLeastOne,
  type ColumnReaders,
  flag,
  int,
  optionalText,
  orOccurredAt,
  type RowValues,
  required,
  requiredText,
  requiredTrimmed,
  text,
} from "./columnReaders.ts";

const LINE_COLUMNS: ColumnReaders = {
  id: requiredText,
  menu_item_id: requiredText,
  name: requiredTrimmed,
  created_at: required(orOccurredAt),
  kitchen_name: text(),
  customer_name: text(),
  quantity: int(1),
  unit_price: int(0),
  tax_rate_bps: int(DEFAULT_TAX_RATE_BPS),
  station: text("kitchen"),
  course: (value) => normalizeKitchenCourse(value),
  expected_prep_minutes: atLeastOne(DEFAULT_PREP_MINUTES),
  status: text("sent"),
  notes: text(),
  sent_at: optionalText,
  fired_at: optionalText,
  ready_at: optionalText,
  served_at: optionalText,
  show_on_sales_ticket: flag(true),
};

const MODIFIER_COLUMNS: ColumnReaders = {
  id: requiredText,
  modifier_group_id: requiredText,
  modifier_id: requiredText,
  group_name: requiredTrimmed,
  name: requiredTrimmed,
  price_delta: int(0),
  created_at: orOccurredAt,
};

const COMBO_PART_COLUMNS: ColumnReaders = {
  id: requiredText,
  combo_group_id: requiredText,
  combo_option_id: requiredText,
  menu_item_id: requiredText,
  group_name: requiredTrimmed,
  name: requiredTrimmed,
  kitchen_name: optionalText,
  customer_name: optionalText,
  quantity: int(1),
  included_quantity: atLeastOne(1),
  extra_price: int(0),
  created_at: orOccurredAt,
};

export type RestoredLine = {
  row: RowValues;
  /** Null when the element carries no such list: the line then keeps the rows it has. */
  modifiers: ChildRows | null;
  comboParts: ChildRows | null;
  isComplete: boolean;
};

export type LineContext = {
  order: ParentLink;
  localLines: readonly { id: string; revision: number; sync_status: string }[];
};

/** Null when the element lacks a required field. */
export function readOrderLine(element: SyncPayload, context: LineContext): RestoredLine | null {
  const line = readChildRow(LINE_COLUMNS, element, context.order);
  if (!line) return null;
  const lineId = readText(line.id);
  const link = linkTo(line, "order_line_id", readText(line.created_at));
  const modifiers = Array.isArray(element.modifiers)
    ? readChildRows(MODIFIER_COLUMNS, readObjects(element.modifiers), link)
    : null;
  const comboParts = Array.isArray(element.comboComponents)
    ? readChildRows(COMBO_PART_COLUMNS, toStoredComboParts(element.comboComponents, lineId), link)
    : null;
  const local = context.localLines.find(({ id }) => id === lineId);
  return {
    row: {
      ...line,
      ...readPreparation(element),
      revision: readInteger(element.revision, local?.revision ?? 0),
      // Tells the drafts that were made here from those that came by sync.
      sync_status: line.status === "draft" && local ? local.sync_status : "synced",
    },
    modifiers,
    comboParts,
    isComplete: modifiers?.isComplete !== false && comboParts?.isComplete !== false,
  };
}

/** The area need not be known here: its id is what ties the line to its ticket, and it is pushed back. */
function readPreparation(element: SyncPayload): RowValues {
  const isRequired = readFlag(element.requiresPreparation, typeof element.preparationAreaId === "string");
  return {
    requires_preparation: Number(isRequired),
    preparation_area_id: (isRequired && readText(element.preparationAreaId)) || null,
    preparation_area_name: isRequired ? textOrNull(element.preparationAreaName) : null,
  };
}

/** A part arrives under the server's names, or, in a plain echo, under those that a device pushed. */
function toStoredComboParts(list: unknown, lineId: string): SyncPayload[] {
  const takenIds = new Set<string>();
  return readObjects(list).map((part, index) => {
    const comboGroupId = readText(part.groupId ?? part.comboGroupId);
    const comboOptionId = readText(part.optionId ?? part.comboOptionId);
    const id = createRestoreId("restore_combo", [lineId, comboGroupId, comboOptionId]);
    // An option chosen twice is two parts; under one id the second would replace the first.
    const isRepeated = takenIds.has(id);
    takenIds.add(id);
    return {
      ...part,
      id: isRepeated ? `${id}_${index}` : id,
      comboGroupId,
      comboOptionId,
      quantity: readUnits(part.includedQuantity) * readUnits(part.selectionQuantity ?? part.quantity),
      extraPrice: readOptionalNumber(part.extraPriceCents) ?? part.extraPrice,
    };
  });
}

function readUnits(value: unknown): number {
  return wholeUnits(readOptionalNumber(value));
}
