/*
 * Changes the product, quantity or modifiers of an order line within one transaction. A planning
 * step reads the line and the menu, applies the rules and returns the line's new columns, its
 * modifiers, any surplus to send and the descriptions before and after. The writing step stores
 * that plan, audits it, tells the kitchen what changed in the existing line, and sends the surplus
 * as a new line. The order is recalculated last, when both lines are in place.
 */
import { requireAuditActor } from "#src/identity/data/audit.ts";
import { assertSensitiveActionAuthorized } from "#src/identity/rules/sensitiveActions.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { MXN } from "#src/lib/money.ts";
import { joinNames, requiredText } from "#src/lib/text.ts";
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { updateById } from "#src/store/database/sql.ts";
import { IS_IN_KITCHEN } from "#src/store/database/statusSql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import {
  decidirCorreccionDeLinea,
  describirCorreccion,
  type LineCorrectionResult,
} from "../../rules/order/lineCorrectionRules.ts";
import type { OrderRow } from "../../rules/orderRecords.ts";
import type { OrderLineRow } from "../../rules/posRows.ts";
import { enqueueKitchenNotice } from "../kitchen/kitchenNotices.ts";
import { sendLines } from "../kitchen/sendToKitchen.ts";
import { IS_LINE_OF_TICKET } from "../kitchen/ticketLinesSql.ts";
import { auditOrderChange } from "../orderAudit.ts";
import { recalculateOrder } from "../orderState.ts";
import { type LineProduct, loadCarriedModifiers, loadLineToCorrect } from "./lineCorrectionOptions.ts";
import { loadLineComboComponentRows, loadOrderLineRow } from "./lineRows.ts";
import {
  type ConfiguredProduct,
  insertDraftLine,
  insertLineModifiers,
  productColumns,
} from "./lineSnapshots.ts";
import {
  findSellableItem,
  loadOfferedModifierGroups,
  type MenuModifier,
  requireSellableItem,
  requireValidModifiers,
  type SellableItemRow,
} from "./menuChoices.ts";

/** What is left out stays as the line has it. */
export type LineCorrection = {
  lineId: string;
  menuItemId?: string;
  /**
   * Fractions are dropped, so 3.9 counts as 3, and 0 leaves the line's quantity as it is.
   */
  quantity?: number;
  /**
   * An empty list takes every modifier off, while leaving it out keeps those the menu still
   * offers.
   */
  modifierIds?: readonly string[];
  reason: string;
  authorizedByUserId: string;
};

/** Edits a line in place, at today's price. More of a dish that is already out becomes a line of its own. */
export async function correctOrderLine(
  db: LocalDatabase,
  input: LineCorrection,
): Promise<LineCorrectionResult> {
  const reason = requiredText(input.reason, "Captura el motivo de la correccion.");
  return withLocalTransaction(db, async (tx) => {
    const { line, order, decision, dish, modifiers, more, before, after } = await planCorrection(tx, input);
    const { label, hasChanges } = describirCorreccion({ before, after });
    // This return comes before the actor is looked up, so saving an unchanged line needs no
    // authority and raises no revision.
    if (!hasChanges) return { revision: line.revision, summary: "", requiresKitchenReprint: false };

    const actor = await requireAuditActor(tx, input.authorizedByUserId);
    if (decision.requiresAuthorization) {
      // The amount covers the whole corrected quantity, including what goes into a new line: 3 at
      // 10000 are judged as 30000 although the line itself keeps 1.
      const amount = after.quantity * dish.unit_price;
      assertSensitiveActionAuthorized(actor.role, { action: "order.line.correct", amount });
    }

    const now = nowIso();
    // The server deducts the stock difference once per revision.
    const revision = line.revision + 1;
    await updateById(tx, "order_lines", line.id, { ...dish, revision });
    // The modifiers are replaced as a whole, so those that stay are also written anew, from the
    // menu's current data where the plan took them from there.
    await tx.runAsync("DELETE FROM order_line_modifiers WHERE order_line_id = ?", line.id);
    await insertLineModifiers(tx, line, modifiers, now);
    // `line` still holds the values read before the update, which is where the entry gets its old
    // product and price.
    await auditOrderChange(tx, line, actor, {
      action: "order.line.corrected",
      entityType: "order_line",
      entityId: line.id,
      reason,
      metadata: {
        orderId: order.id,
        revision,
        change: label,
        beforeMenuItemId: line.menu_item_id,
        beforeProduct: before.productName,
        beforeQuantity: before.quantity,
        beforeUnitPrice: line.unit_price,
        beforeModifiers: before.modifierNames.join(", "),
        afterMenuItemId: dish.menu_item_id,
        afterProduct: after.productName,
        afterQuantity: after.quantity,
        afterUnitPrice: dish.unit_price,
        afterModifiers: after.modifierNames.join(", "),
      },
      createdAt: now,
    });
    const { requiresKitchenReprint } = decision;
    // Here the line is compared with itself, without the surplus. From 1 to 3 of a dish that is
    // out, the line keeps 1, so the notice names changed modifiers at most, and without any there
    // is no notice.
    const ofLine = describirCorreccion({ before, after: { ...after, quantity: dish.quantity } });
    if (requiresKitchenReprint && line.requires_preparation !== 0 && ofLine.hasChanges) {
      await reopenKitchenTicketsForCorrection(tx, line, now);
      const correction = { orderLineId: line.id, summary: ofLine.label, reason };
      await enqueueKitchenNotice(tx, order, line, { correction }, now);
    }
    // The surplus goes out under the same timestamp as the correction, and after the notice about
    // the existing line.
    if (more) await sendMore(tx, order, line, more, now);
    await recalculateOrder(tx, order.id);
    return { revision, summary: label, requiresKitchenReprint };
  });
}

/** Reads and checks everything, and writes nothing. */
async function planCorrection(tx: LocalTransaction, input: LineCorrection) {
  const { line, order, product, state } = await loadLineToCorrect(tx, input.lineId);
  const menuItemId = input.menuItemId ?? line.menu_item_id;
  const quantity = wholeUnits(input.quantity, line.quantity);
  // Of a dish that is sold out, the bill can still come down to what the kitchen had left.
  const isOnlyQuantity = menuItemId === line.menu_item_id && !input.modifierIds;
  const isOnlyLess = isOnlyQuantity && quantity < line.quantity;
  // A mere reduction tolerates a missing product and goes on with null. Anything else has to name
  // a dish that is on sale, or it throws.
  const item = await (isOnlyLess ? findSellableItem : requireSellableItem)(tx, menuItemId);
  // Both sides are described as the menu has them now, not as the line stored them. Two sizes that
  // moved to the bar together therefore still match, even if the line was sent to the kitchen.
  const decision = decidirCorreccionDeLinea({
    ...state,
    from: onMenu(line.menu_item_id, product),
    to: onMenu(menuItemId, item),
  });
  if (decision.action !== "edit") throw new Error(decision.reason);
  if ((await loadLineComboComponentRows(tx, [line.id])).length > 0) {
    throw new Error("Un combo no se corrige: cancela la linea y captura el nuevo.");
  }

  const carried = await loadCarriedModifiers(tx, line.id);
  const withdrawn = await findWithdrawn(tx, carried, product);
  // A higher quantity would ask for modifiers that are gone. A reduction passes, and so does
  // another size or an explicit choice of modifiers.
  if (isOnlyQuantity && !isOnlyLess && withdrawn.length > 0) {
    const names = joinNames(withdrawn.map((modifier) => modifier.name));
    throw new Error(`Ya no está en el menú: ${names}. Agrega aparte el platillo nuevo.`);
  }
  const kept = carried.filter((modifier) => !withdrawn.includes(modifier));
  const chosenIds = input.modifierIds ?? kept.map((modifier) => modifier.modifierId);
  // A reduction keeps the carried modifiers unchecked, because those that have run out would be
  // refused. Otherwise the choices are validated against the new product, not the old one.
  const modifiers = item && !isOnlyLess ? await requireValidModifiers(tx, item, chosenIds) : carried;
  // The components can be empty because a line that has some was refused above.
  const target = item && { item, quantity, modifiers, components: [] };
  const { menu_item_id, name, unit_price } = line;
  const isOut = line.status === "ready" || line.status === "served";
  // Only a dish that has left the kitchen is split. One that is still being made takes the higher
  // quantity in place, and so does a product that nobody prepares.
  const hasMore = isOut && line.requires_preparation !== 0 && quantity > line.quantity;
  // The order of the spreads matters: the stored place has to overwrite the one that comes with
  // the product. Without a product, the line keeps its own name and price. The quantity stays at
  // the old value when the surplus becomes a line.
  const dish = {
    ...(target ? productColumns(target) : { menu_item_id, name, unit_price }),
    ...(line.status !== "draft" && placeOf(line)),
    quantity: hasMore ? line.quantity : quantity,
  };
  const [nameBefore, nameAfter] = productNames(line, product, item);
  return {
    line,
    order,
    decision,
    /** The line's new columns. */
    dish,
    modifiers,
    more: hasMore && target ? { ...target, quantity: quantity - line.quantity } : null,
    before: {
      productName: nameBefore,
      quantity: line.quantity,
      modifierNames: choiceNames(carried, modifiers),
    },
    after: { productName: nameAfter, quantity, modifierNames: choiceNames(modifiers, carried) },
  };
}

/** No waiter can take these off, since only what is on the menu is offered: another size goes without them. */
async function findWithdrawn(
  tx: LocalTransaction,
  carried: readonly MenuModifier[],
  product: LineProduct | null,
): Promise<MenuModifier[]> {
  // With the product gone from the menu there are no groups, so every carried modifier counts as
  // withdrawn.
  const groups = product ? await loadOfferedModifierGroups(tx, product) : [];
  const offeredIds = groups.flatMap((group) => group.options.map((option) => option.modifierId));
  return carried.filter((modifier) => !offeredIds.includes(modifier.modifierId));
}

/**
 * The area is null for a product that needs no preparation, so an area left on its menu row plays
 * no part in the comparison.
 */
function onMenu(menuItemId: string, product: LineProduct | null) {
  return {
    menuItemId,
    variantGroupId: product?.variant_group_id ?? null,
    preparationAreaId: product?.requires_preparation ? product.preparation_area_id : null,
  };
}

/** The menu may have moved the product since, but a sent line must stay on its ticket. */
function placeOf({ station, preparation_area_id, preparation_area_name }: OrderLineRow) {
  return { station, preparation_area_id, preparation_area_name };
}

/** Sizes may share one name, and even one label. Then only what follows the name tells that something has changed. */
function productNames(
  { name }: OrderLineRow,
  from: LineProduct | null,
  to: SellableItemRow | null,
): [before: string, after: string] {
  // Plain names do when the product is the same or missing, or when the names differ, as in "Sopa
  // chica" and "Sopa grande".
  if (!from || !to || from.id === to.id || name !== to.name) return [name, to?.name ?? name];
  // Labels serve if they differ. Otherwise both names take the price, as in "Sopa $80" and "Sopa
  // $60".
  const hasLabels = from.variant_label !== to.variant_label;
  const withSize = (size: LineProduct) =>
    `${name} ${hasLabels ? size.variant_label : MXN(size.price)}`.trim();
  return [withSize(from), withSize(to)];
}

/** Two groups may offer choices of one name. Then their groups tell which of them has changed. */
function choiceNames(modifiers: readonly MenuModifier[], others: readonly MenuModifier[]): string[] {
  // Both lists are searched, so a name gets the same prefix before and after the change. With
  // "Queso" in two groups, the one that stays reads alike on both sides, and the one taken off is
  // the sole difference.
  const all = [...modifiers, ...others];
  return modifiers.map(({ name, groupName }) => {
    const isShared = all.some((other) => other.name === name && other.groupName !== groupName);
    return isShared ? `${groupName}: ${name}` : name;
  });
}

/** Those on which nothing is left to make stay served, and can still be recalled. */
async function reopenKitchenTicketsForCorrection(
  tx: LocalTransaction,
  line: OrderLineRow,
  at: string,
): Promise<void> {
  // The ticket is found by the line's stored area, or by its station when the ticket has no area.
  // The line's own status is not touched: a ready dish stays ready while its ticket goes back to
  // cooking.
  await tx.runAsync(
    `UPDATE kitchen_tickets AS ticket
     SET status = 'cooking', ready_at = NULL, served_at = NULL, recalled_at = ?, sync_status = 'pending'
     WHERE order_id = ? AND status IN ('ready', 'served')
       AND (preparation_area_id = ? OR (preparation_area_id IS NULL AND station = ?))
       AND EXISTS (SELECT 1 FROM order_lines line WHERE ${IS_LINE_OF_TICKET} AND line.status ${IS_IN_KITCHEN})`,
    [at, line.order_id, line.preparation_area_id, line.station],
  );
}

/** So the kitchen makes exactly what is missing, and what is out can be charged as it is. */
async function sendMore(
  tx: LocalTransaction,
  order: OrderRow,
  { notes }: OrderLineRow,
  more: ConfiguredProduct,
  sentAt: string,
): Promise<void> {
  // The id is made here so that the new line can be read back right after it is inserted.
  const id = createLocalId("line");
  await insertDraftLine(tx, order.id, more, notes, id);
  // `sendLines` takes a stored row, hence the reading back. It gets this one line, so other drafts
  // of the order stay unsent.
  await sendLines(tx, order, [await loadOrderLineRow(tx, id)], sentAt);
}
