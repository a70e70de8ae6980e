import { EDITED_COLUMNS } from "#src/orders/rules/orderRecords.ts";
import type { RowValues } from "./columnReaders.ts";
import { isNewerLine } from "./newerState.ts";

/** An order's row with its lines and adjustments, as a record lists them or as this device holds them. */
export type OrderCopy = { order: RowValues; lines: RowValues[]; adjustments: RowValues[] };

/**
 * Joins what was done to an order here and elsewhere since both had the copy `known`. Whoever alone changed a part of it
 * prevails. Where both did, the later state does (see `newerState.ts`), and else what was done here. The result consists
 * of the very rows of `mine` and `theirs`, but for those that hold something of both: never a `{ ...row }` of one alone,
 * since callers tell by identity what was changed.
 */
export function mergeOrders(known: OrderCopy, mine: OrderCopy, theirs: OrderCopy): OrderCopy {
  const lines = mergeLines(known, mine, theirs);
  return {
    order: mergeColumns(known, mine, theirs),
    lines,
    adjustments: mergeAdjustments(known, mine, theirs).filter(
      ({ order_line_id }) => !order_line_id || lines.some(({ id }) => id === order_line_id),
    ),
  };
}

/** Whether the merged copy is just what the record says. */
export function holdsNoMore(merged: OrderCopy, theirs: OrderCopy): boolean {
  const hasSame = (rows: RowValues[], others: RowValues[]) =>
    rows.length === others.length && rows.every((row) => others.includes(row));
  return (
    hasSame(merged.lines, theirs.lines) &&
    hasSame(merged.adjustments, theirs.adjustments) &&
    Object.entries(theirs.order).every(([column, value]) => merged.order[column] === value)
  );
}

/** Whether the copies agree in all that the staff decides about an order. */
export function areAlike(copy: OrderCopy, other: OrderCopy): boolean {
  return describeCopy(copy) === describeCopy(other);
}

function describeCopy({ order, lines, adjustments }: OrderCopy): string {
  const columns = [...EDITED_COLUMNS, "status", "merged_into_order_id"].map((column) => order[column]);
  return JSON.stringify([columns, lines.map(describeLine).sort(), adjustments.map(({ id }) => id).sort()]);
}

function describeLine({ id, status, quantity, revision, sent_at }: RowValues): string {
  return `${id} ${status} ${quantity} ${revision} ${sent_at}`;
}

function mergeColumns(known: OrderCopy, mine: OrderCopy, theirs: OrderCopy): RowValues {
  if (missedClosing(known, mine, theirs)) return mine.order;
  if (theirs.order.merged_into_order_id || wasPaid(known, theirs)) return theirs.order;
  const isEdited = (column: string) => mine.order[column] !== known.order[column];
  const edits = EDITED_COLUMNS.filter(isEdited).map((column) => [column, mine.order[column]]);
  const keepsStatus =
    missedDelivery(theirs.order, mine.order) ||
    (isEdited("status") && theirs.order.status === known.order.status);
  const { status } = keepsStatus ? mine.order : theirs.order;
  return { ...theirs.order, ...Object.fromEntries(edits), status };
}

/** Whether the bill was charged in full since. */
function wasPaid(known: OrderCopy, copy: OrderCopy): boolean {
  return copy.order.status === "paid" && known.order.status !== "paid";
}

function mergeLines(known: OrderCopy, mine: OrderCopy, theirs: OrderCopy): RowValues[] {
  const linesOf = ({ lines }: OrderCopy) => new Map(lines.map((line) => [line.id, line]));
  const [before, own, other] = [linesOf(known), linesOf(mine), linesOf(theirs)];
  // Only the delivery company changes the dishes of its order, also to fewer or none.
  if (mine.order.source) {
    for (const [id, line] of own) {
      const quantity = other.get(id)?.quantity;
      if (before.has(id) && !other.has(id)) own.delete(id);
      // More of a dish that is out already is still to be cooked, as the company's copy says.
      const isOut = line.status === "ready" || line.status === "served";
      if (isOut && Number(quantity) > Number(line.quantity)) continue;
      if (quantity !== undefined && quantity !== line.quantity) own.set(id, { ...line, quantity });
    }
  }
  splitAlike(other, [before, own]);
  splitAlike(own, [before, other]);
  const merged = [...new Set([...other.keys(), ...own.keys()])].flatMap((id) =>
    mergeLine(before.get(id), own.get(id), other.get(id)),
  );
  // Of an order that was joined to another here, the dishes stay with the one that received them.
  if (!mine.order.merged_into_order_id || !missedClosing(known, mine, theirs)) return merged;
  return merged.map((line) => {
    const held = own.get(line.id);
    return held && held !== line ? { ...line, order_id: held.order_id ?? null } : line;
  });
}

function mergeLine(
  before: RowValues | undefined,
  own: RowValues | undefined,
  other: RowValues | undefined,
): RowValues[] {
  if (!own || !other) return afterDeletion(before, own ?? other);
  const wasChanged =
    describeLine(own) !== describeLine(other) && !(before && describeLine(own) === describeLine(before));
  const line = isNewerLine(own, other) || (wasChanged && !isNewerLine(other, own)) ? own : other;
  return [
    withProgress(line, line === own ? other : own),
    ...restOf(before, own, other),
    ...restOf(before, other, own),
  ];
}

/** Whichever row prevails, the dish is as far as the kitchen has got with it, unless more is wanted than was made. */
function withProgress(line: RowValues, other: RowValues): RowValues {
  if (line.status === "cancelled" || Number(line.quantity) > Number(other.quantity)) return line;
  const { quantity = null, revision = null } = line;
  const { status = null, ready_at = null, served_at = null } = other;
  if (isNewerLine({ ...other, quantity, revision }, line)) {
    return { ...line, status, ready_at: ready_at ?? line.ready_at ?? null, served_at };
  }
  return line.ready_at || !ready_at ? line : { ...line, ready_at };
}

/** Where one copy has split the rest off a dish that was sent, the others are split alike. */
function splitAlike(split: Map<unknown, RowValues>, copies: Map<unknown, RowValues>[]): void {
  for (const [id, whole] of split) {
    const restId = restOfLineId(String(id));
    if (!split.has(restId)) continue;
    for (const copy of copies) {
      const line = copy.get(id);
      const quantity = Number(line?.quantity) - Number(whole.quantity);
      if (!line || copy.has(restId) || line.revision !== whole.revision || !(quantity > 0)) continue;
      copy
        .set(id, { ...line, quantity: whole.quantity ?? null })
        .set(restId, { ...line, id: restId, quantity });
    }
  }
}

/** Only an unsent dish can be deleted, and of that the units that were added meanwhile stay. */
function afterDeletion(before: RowValues | undefined, line: RowValues | undefined): RowValues[] {
  if (!line || !before || line.status !== "draft") return line ? [line] : [];
  const quantity = Number(line.quantity) - Number(before.quantity);
  return quantity > 0 ? [{ ...line, quantity }] : [];
}

/** Units added to an unsent dish while somebody else sent it go on unsent, as a line of their own. */
function restOf(before: RowValues | undefined, draft: RowValues, sent: RowValues): RowValues[] {
  if (draft.status !== "draft" || sent.status === "draft" || (before?.status ?? "draft") !== "draft")
    return [];
  const quantity = Number(draft.quantity) - Math.max(Number(before?.quantity ?? 0), Number(sent.quantity));
  return quantity > 0 ? [{ ...draft, id: restOfLineId(String(draft.id)), quantity }] : [];
}

export function restOfLineId(lineId: string): string {
  return `rest_${lineId}`;
}

/** A cancellation stays. An order, and each of its lines, has one discount, whose every change is another row. */
function mergeAdjustments(known: OrderCopy, mine: OrderCopy, theirs: OrderCopy): RowValues[] {
  const isKept = (row: RowValues) => {
    if (row.type !== "discount") return true;
    const idsOf = ({ adjustments }: OrderCopy) =>
      adjustments
        .filter(({ type, order_line_id }) => type === "discount" && order_line_id === row.order_line_id)
        .map(({ id }) => id)
        .sort();
    // A copy without the line says nothing of its discount.
    const hasPlace = ({ lines }: OrderCopy) =>
      row.order_line_id === null || lines.some(({ id }) => id === row.order_line_id);
    const isEdited = wasPaid(known, mine) || String(idsOf(mine)) !== String(idsOf(known));
    const isOwn = hasPlace(mine) && isEdited && !wasPaid(known, theirs);
    return idsOf(isOwn || !hasPlace(theirs) ? mine : theirs).includes(row.id ?? null);
  };
  const listed = theirs.adjustments.filter(isKept);
  const own = mine.adjustments.filter(isKept);
  return [...listed, ...own.filter(({ id }) => !listed.some((each) => each.id === id))];
}

/**
 * Whether the record's sender had missed the merge or the payment that closed the order here. A paid bill that
 * comes as `ready_for_payment` was reopened, unless it was paid here since both had the copy `known`.
 */
function missedClosing(known: OrderCopy, mine: OrderCopy, theirs: OrderCopy): boolean {
  if (theirs.order.merged_into_order_id) return false;
  if (mine.order.merged_into_order_id) return true;
  if (mine.order.status !== "paid") return false;
  if (theirs.order.status === "paid") return hasOtherDish(mine, theirs);
  return known.order.status !== "paid" || isBeingServed(theirs.order) || missedServing(theirs, mine);
}

/** Whoever pays a takeout in full serves what is still cooking, so a copy that is cooking it was not reopened. */
function missedServing(pulled: OrderCopy, held: OrderCopy): boolean {
  return pulled.lines.some((line) => held.lines.some((own) => own.id === line.id && isNewerLine(own, line)));
}

/** Only the step to "delivered" lets a delivery be charged, and it cannot be taken twice. */
function missedDelivery(pulled: RowValues, held: RowValues): boolean {
  return held.service_type === "delivery" && held.status === "ready_for_payment" && isBeingServed(pulled);
}

function isBeingServed({ status }: RowValues): boolean {
  return status === "open" || status === "sent";
}

function hasOtherDish(copy: OrderCopy, other: OrderCopy): boolean {
  return copy.lines.some((line) => line.status !== "draft" && !other.lines.some(({ id }) => id === line.id));
}
