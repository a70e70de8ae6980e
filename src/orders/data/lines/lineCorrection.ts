import { requireAuditActor } from "#src/identity/data/audit.ts";
import { assertSensitiveActionAuthorized } from "#src/identity/rules/sensitiveActions.ts";
import { nowIso } from "#src/lib/dates.ts";
import { MXN } from "#src/lib/money.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { requiredText } from "#src/lib/text.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { IS_IN_KITCHEN } from "#src/store/database/statusSql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import {
  asksForMore,
  countToMake,
  decidirCorreccionDeLinea,
  describirCorreccion,
  type LineCorrectionResult,
  nameWithChange,
  nameWithoutChanges,
} from "../../rules/order/lineCorrectionRules.ts";
import { mapNames } from "../../rules/posRowMappers.ts";
import type { OrderLineRow } from "../../rules/posRows.ts";
import { enqueuePrintJob } from "../enqueuePrintJob.ts";
import { IS_LINE_OF_TICKET } from "../kitchen/ticketLinesSql.ts";
import { auditOrderChange } from "../orderAudit.ts";
import { recalculateOrder, takeBackFromPayment } from "../orderState.ts";
import {
  type LineProduct,
  loadCarriedModifiers,
  loadChoicesOfLine,
  loadLineToCorrect,
} from "./lineCorrectionOptions.ts";
import { loadLineComboComponentRows } from "./lineRows.ts";
import { type ConfiguredProduct, insertLineModifiers, productColumns, unitPriceOf } from "./lineSnapshots.ts";
import {
  loadOfferedModifierGroups,
  type MenuModifier,
  requireSellableItem,
  requireValidChoice,
  type SellableItemRow,
} from "./menuChoices.ts";

/** What is left out stays as the line has it. */
export type LineCorrection = {
  lineId: string;
  menuItemId?: string;
  quantity?: number;
  modifierIds?: readonly string[];
  reason: string;
  authorizedByUserId: string;
};

type CorrectionPlan = Awaited<ReturnType<typeof planCorrection>>;

/** Edits a line in place. Another size has today's menu price; the same product keeps the one it was ordered at. */
export async function correctOrderLine(
  db: LocalDatabase,
  input: LineCorrection,
): Promise<LineCorrectionResult> {
  const reason = requiredText(input.reason, "Captura el motivo de la correccion.");
  return withLocalTransaction(db, async (tx) => {
    const plan = await planCorrection(tx, input);
    const { line, target, decision, change } = plan;
    if (!change.hasChanges) return { revision: line.revision, summary: "", requiresKitchenReprint: false };

    const actor = await requireAuditActor(tx, input.authorizedByUserId);
    if (decision.requiresAuthorization) {
      const amount = target.quantity * unitPriceOf(target);
      assertSensitiveActionAuthorized(actor.role, { action: "order.line.correct", amount });
    }

    const now = nowIso();
    // The server deducts the stock difference once per revision.
    const revision = line.revision + 1;
    await updateById(tx, "order_lines", line.id, { ...productColumns(target), revision });
    await tx.runAsync("DELETE FROM order_line_modifiers WHERE order_line_id = ?", line.id);
    await insertLineModifiers(tx, line, target.modifiers, now);
    await auditOrderChange(tx, line, actor, {
      action: "order.line.corrected",
      entityType: "order_line",
      entityId: line.id,
      reason,
      metadata: { orderId: line.order_id, revision, ...beforeAndAfter(plan) },
      createdAt: now,
    });
    const { requiresKitchenReprint } = decision;
    if (requiresKitchenReprint && target.item.requires_preparation !== 0) {
      await showOnKitchenDisplay(tx, plan);
      await reopenKitchenTicketsForCorrection(tx, plan, now);
      await noticeToKitchen(tx, plan, reason, now);
    }
    await recalculateOrder(tx, line.order_id);
    return { revision, summary: change.label, requiresKitchenReprint };
  });
}

/** Reads and checks everything, and writes nothing. */
async function planCorrection(tx: LocalTransaction, input: LineCorrection) {
  const { line, order, product, state } = await loadLineToCorrect(tx, input.lineId);
  const menuItemId = input.menuItemId ?? line.menu_item_id;
  const keepsProduct = menuItemId === line.menu_item_id;
  const carried = await loadCarriedModifiers(tx, line.id);
  const ordered = asOrdered(line, product, carried);
  const item = keepsProduct ? ordered : await requireSellableItem(tx, menuItemId);
  const decision = decidirCorreccionDeLinea({
    ...state,
    from: {
      menuItemId: line.menu_item_id,
      variantGroupId: product?.variant_group_id ?? null,
      preparationAreaId: product && areaOf(product),
    },
    to: { menuItemId: item.id, variantGroupId: item.variant_group_id, preparationAreaId: areaOf(item) },
  });
  if (decision.action !== "edit") throw new Error(decision.reason);
  if ((await loadLineComboComponentRows(tx, [line.id])).length > 0) {
    throw new Error("Un combo no se corrige: cancela la linea y captura el nuevo.");
  }

  const modifierIds = input.modifierIds ?? carried.map((modifier) => modifier.modifierId);
  const target: ConfiguredProduct = {
    item: line.status === "draft" ? item : { ...item, ...placeOf(line) },
    quantity: wholeUnits(input.quantity, line.quantity),
    modifiers: keepsProduct
      ? await changeModifiers(tx, item, carried, modifierIds)
      : await takeChoicesAlong(tx, { id: line.menu_item_id, ...product }, item, carried, modifierIds),
    components: [],
  };
  const before = {
    productName: sizeName(ordered, item),
    quantity: line.quantity,
    modifierNames: choiceNames(carried, target.modifiers),
  };
  const after = {
    productName: sizeName(item, ordered),
    quantity: target.quantity,
    modifierNames: choiceNames(target.modifiers, carried),
  };
  // Of a dish that is sold out, the bill can still come down to what the kitchen had left.
  if (asksForMore(before, after)) await requireSellableItem(tx, menuItemId);
  return { line, order, target, decision, before, after, change: describirCorreccion({ before, after }) };
}

/** The product as the bill has it, whatever the menu has made of it since. */
function asOrdered(
  line: OrderLineRow,
  product: LineProduct | null,
  carried: readonly MenuModifier[],
): SellableItemRow {
  const { name, kitchenName, customerName } = mapNames(line);
  return {
    ...line,
    ...placeOf(line),
    id: line.menu_item_id,
    category_id: product?.category_id ?? "",
    variant_group_id: product?.variant_group_id ?? null,
    variant_label: product?.variant_label ?? "",
    name,
    kitchen_name: nameWithoutChanges(kitchenName),
    customer_name: customerName,
    price: line.unit_price - sumBy(carried, (modifier) => modifier.priceDelta),
    show_on_sales_ticket: line.show_on_sales_ticket ?? 1,
    default_course: line.course ?? "",
    prep_time_minutes: line.expected_prep_minutes ?? 0,
  };
}

/** A choice that is left as it was stands, whatever the menu now demands. */
async function changeModifiers(
  tx: LocalTransaction,
  item: SellableItemRow,
  carried: readonly MenuModifier[],
  modifierIds: readonly string[],
): Promise<readonly MenuModifier[]> {
  const isUnchanged =
    modifierIds.length === carried.length &&
    carried.every(({ modifierId }) => modifierIds.includes(modifierId));
  if (isUnchanged) return carried;
  return requireValidChoice(await loadChoicesOfLine(tx, item, carried), modifierIds);
}

/** Each size may have choices of its own: the new one's of the same names take the place of those chosen. */
async function takeChoicesAlong(
  tx: LocalTransaction,
  from: { id: string; category_id?: string },
  to: SellableItemRow,
  carried: readonly MenuModifier[],
  modifierIds: readonly string[],
): Promise<readonly MenuModifier[]> {
  const known = (await loadChoicesOfLine(tx, from, carried)).flatMap((group) => group.options);
  const groups = await loadOfferedModifierGroups(tx, to);
  const offered = groups.flatMap((group) => group.options);
  const sameChoice = (id: string) => {
    const chosen = known.find(({ modifierId }) => modifierId === id);
    return offered.find(({ groupName, name }) => groupName === chosen?.groupName && name === chosen.name);
  };
  return requireValidChoice(
    groups,
    modifierIds.map((id) => sameChoice(id)?.modifierId ?? id),
  );
}

function areaOf(product: { requires_preparation: number; preparation_area_id: string | null }) {
  return product.requires_preparation === 0 ? null : product.preparation_area_id;
}

/** The menu may have moved the product since, but a sent line must stay on its ticket. */
function placeOf(line: OrderLineRow) {
  const { station, preparation_area_id, preparation_area_name } = line;
  return {
    station,
    preparation_area_id,
    preparation_area_name,
    requires_preparation: line.requires_preparation ?? 1,
  };
}

/** Sizes may share one name, and even one label. Then only what follows the name tells that something has changed. */
function sizeName(item: SellableItemRow, other: SellableItemRow): string {
  if (item.id === other.id || item.name !== other.name) return item.name;
  const size = item.variant_label === other.variant_label ? MXN(item.price) : item.variant_label;
  return `${item.name} ${size}`.trim();
}

/** Two groups may offer choices of one name. Then their groups tell which of them has changed. */
function choiceNames(modifiers: readonly MenuModifier[], others: readonly MenuModifier[]): string[] {
  const all = [...modifiers, ...others];
  return modifiers.map(({ name, groupName }) => {
    const isShared = all.some((other) => other.name === name && other.groupName !== groupName);
    return isShared ? `${groupName}: ${name}` : name;
  });
}

function beforeAndAfter({ line, target, before, after, change }: CorrectionPlan) {
  return {
    change: change.label,
    beforeMenuItemId: line.menu_item_id,
    beforeProduct: before.productName,
    beforeQuantity: before.quantity,
    beforeUnitPrice: line.unit_price,
    beforeModifiers: before.modifierNames.join(", "),
    afterMenuItemId: target.item.id,
    afterProduct: after.productName,
    afterQuantity: after.quantity,
    afterUnitPrice: unitPriceOf(target),
    afterModifiers: after.modifierNames.join(", "),
  };
}

const TO_MAKE = ", prepara ";

/**
 * A dish that is already out is cooked again when it lacks something. What changed goes with the kitchen's name of
 * it, which reaches every display and no customer; until the dish is out, an earlier change still stands.
 */
async function showOnKitchenDisplay(
  tx: LocalTransaction,
  { line, target, before, after, change }: CorrectionPlan,
): Promise<void> {
  const keepsName = !isOut(line) && line.menu_item_id === target.item.id;
  const name = mapNames(keepsName ? line : target.item).kitchenName;
  const toMake = countToMake(before, after, isOut(line));
  // Of a dish that is partly out the display shows the whole number, until the rest is out too.
  const isPartlyOut = (isOut(line) || name.includes(TO_MAKE)) && toMake > 0 && toMake < after.quantity;
  const shown = isPartlyOut ? `${change.label}${TO_MAKE}${toMake} más` : change.label;
  await updateById(tx, "order_lines", line.id, { kitchen_name: nameWithChange(name, shown) });
  if (!isOut(line) || !asksForMore(before, after)) return;
  await updateById(tx, "order_lines", line.id, { status: "in_preparation", ready_at: null, served_at: null });
  await takeBackFromPayment(tx, line.order_id);
}

function isOut({ status }: OrderLineRow): boolean {
  return status === "ready" || status === "served";
}

/** Those on which nothing is left to make stay served, and can still be recalled. */
async function reopenKitchenTicketsForCorrection(
  tx: LocalTransaction,
  { order, target: { item } }: CorrectionPlan,
  at: string,
): Promise<void> {
  await tx.runAsync(
    `UPDATE kitchen_tickets AS ticket
     SET status = 'cooking', ready_at = NULL, served_at = NULL, recalled_at = ?, sync_status = 'pending'
     WHERE order_id = ? AND status IN ('ready', 'served')
       AND (preparation_area_id = ? OR (preparation_area_id IS NULL AND station = ?))
       AND EXISTS (SELECT 1 FROM order_lines line WHERE ${IS_LINE_OF_TICKET} AND line.status ${IS_IN_KITCHEN})`,
    [at, order.id, item.preparation_area_id, item.station],
  );
}

async function noticeToKitchen(
  tx: LocalTransaction,
  { line, order, target: { item }, before, after, change }: CorrectionPlan,
  reason: string,
  createdAt: string,
): Promise<void> {
  const payload = {
    station: item.station,
    preparationAreaId: item.preparation_area_id,
    preparationAreaName: item.preparation_area_name,
    dishSentAt: line.sent_at,
    correction: {
      orderLineId: line.id,
      formerName: nameWithoutChanges(mapNames(line).kitchenName),
      summary: change.label,
      reason,
      addedQuantity: countToMake(before, after, isOut(line)),
      changesChoices: String(before.modifierNames) !== String(after.modifierNames),
    },
  };
  await enqueuePrintJob(tx, order, { type: "kitchen_ticket", payload, createdAt });
}
