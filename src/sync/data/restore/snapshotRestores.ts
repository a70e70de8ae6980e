// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import type { LocalDatabase, LocalTransaction } from "#src/store/database/localDatabase.ts";
import { insertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { createRestoreId, readObjects, readText } from "../../rules/payloadFields.ts";
import { type FallbackInstants, readColumns } from "../../rules/restore/columnReaders.ts";
import type { SyncPayload, SyncWorkspaceSnapshot } from "../../rules/wire.ts";
import { restoreDeviceSettingsRow, restoreUserRow } from "./access.ts";
import { ENGAGEMENT_SHAPES } from "./engagementShapes.ts";
import { holdsRow, type RowShape, restoreRow } from "./restoreRow.ts";
import { SNAPSHOT_SHAPES } from "./snapshotShapes.ts";

type Snapshot = SyncWorkspaceSnapshot | null;

/** One snapshot being written inside one transaction. A row that misses a requirement is left out. */
type SnapshotWriter = { tx: LocalTransaction; payload: SyncPayload; instants: FallbackInstants };

/**
 * Maps each payload member to the shape that its rows are read with. The entries are written in
 * this order, so customers, gift cards and purchases come before the rows that refer to them. A
 * member that the payload lacks should simply bring no rows.
 */
const BACK_OFFICE_LISTS: Record<string, RowShape> = {
  customers: ENGAGEMENT_SHAPES.customer,
  customerMarketingConsents: ENGAGEMENT_SHAPES.customer_marketing_consent,
  customerTags: ENGAGEMENT_SHAPES.customer_tag,
  loyaltyPrograms: ENGAGEMENT_SHAPES.loyalty_program,
  customerLoyaltyAccounts: ENGAGEMENT_SHAPES.loyalty_account,
  loyaltyLedger: ENGAGEMENT_SHAPES.loyalty_ledger,
  giftCards: ENGAGEMENT_SHAPES.gift_card,
  giftCardMovements: ENGAGEMENT_SHAPES.gift_card_movement,
  promotions: ENGAGEMENT_SHAPES.promotion,
  promotionRedemptions: ENGAGEMENT_SHAPES.promotion_redemption,
  engagementCampaigns: ENGAGEMENT_SHAPES.engagement_campaign,
  engagementCampaignRecipients: ENGAGEMENT_SHAPES.engagement_campaign_recipient,
  suppliers: SNAPSHOT_SHAPES.supplier,
  supplierPurchases: SNAPSHOT_SHAPES.supplierPurchase,
  supplierPurchaseLines: SNAPSHOT_SHAPES.supplierPurchaseLine,
  expenses: SNAPSHOT_SHAPES.expense,
};

/** Restores stock and recipes. A link is written only when the same snapshot holds both its ends. */
export function restoreInventoryFromWorkspaceSnapshot(db: LocalDatabase, snapshot: Snapshot): Promise<void> {
  return writeSnapshot(db, snapshot, async (writer) => {
    const list = (member: string) => readObjects(writer.payload[member]);
    // Dishes and modifiers are not written here. They are read only to tell which links have an
    // owner and to lend recipe lines their organization and branch.
    const menuItems = scopedById(list("menuItems"));
    const modifiers = scopedById(list("modifiers"));
    // The ids come from the snapshot, not from the tables, so a link to an ingredient that only
    // this device holds is dropped.
    const hasIngredient = refersTo(list("ingredients"), "ingredientId");
    const hasAllergen = refersTo(list("allergens"), "allergenId");
    const hasMenuItem = refersTo([...menuItems.values()], "menuItemId");
    const ingredientAllergens = list("ingredientAllergens").filter(hasIngredient).filter(hasAllergen);
    const itemAllergens = list("menuItemAllergens").filter(hasMenuItem).filter(hasAllergen);
    // The owner is settled here and the ingredient when the rows are written, so a recipe line
    // needs both to survive.
    const itemRecipes = toRecipeLines(list("menuItemIngredients"), "menuItemId", menuItems, "recipe");
    const modifierRecipes = toRecipeLines(list("modifierIngredients"), "modifierId", modifiers, "modrecipe");

    // Ingredients and allergens go first, so the links and movements written after them find their
    // other end in place.
    await restoreRows(writer, SNAPSHOT_SHAPES.ingredient, list("ingredients"));
    await restoreRows(writer, SNAPSHOT_SHAPES.allergen, list("allergens"));
    await restoreLinks(writer, SNAPSHOT_SHAPES.ingredientAllergen, ingredientAllergens);
    await restoreRows(writer, SNAPSHOT_SHAPES.menuItemIngredient, itemRecipes.filter(hasIngredient));
    await restoreRows(writer, SNAPSHOT_SHAPES.modifierIngredient, modifierRecipes.filter(hasIngredient));
    await restoreLinks(writer, SNAPSHOT_SHAPES.menuItemAllergen, itemAllergens);
    // A movement is held to the same rule as a link: its ingredient must be in this snapshot.
    await restoreRows(
      writer,
      SNAPSHOT_SHAPES.inventoryMovement,
      list("inventoryMovements").filter(hasIngredient),
    );
  });
}

/** Restores customers, suppliers, expenses and the deliveries of orders that this device holds. */
export function restorePhase4FromWorkspaceSnapshot(db: LocalDatabase, snapshot: Snapshot): Promise<void> {
  return writeSnapshot(db, snapshot, async (writer) => {
    for (const [member, shape] of Object.entries(BACK_OFFICE_LISTS)) {
      const rows = readObjects(writer.payload[member]);
      // Tables keyed by customer have no id of their own to be found by, so their rows must carry
      // a customer id before the shape reads them.
      await restoreRows(writer, shape, shape.key === "customer_id" ? rows.map(withCustomerId) : rows);
    }
    for (const delivery of readObjects(writer.payload.deliveryDetails)) {
      // This asks the database and not the snapshot, because the snapshot's orders are not
      // restored here. A delivery without its order is passed over in silence.
      const holdsOrder = await holdsRow(writer.tx, "orders", delivery.orderId);
      if (holdsOrder) await restoreRows(writer, SNAPSHOT_SHAPES.deliveryDetail, [delivery]);
    }
  });
}

/** Restores the staff and the device list. */
export function restoreAccessFromWorkspaceSnapshot(db: LocalDatabase, snapshot: Snapshot): Promise<void> {
  return writeSnapshot(db, snapshot, async ({ tx, payload, instants }) => {
    // Staff and devices share one transaction, so an error on a device takes back the users
    // written before it.
    for (const user of readObjects(payload.users)) await restoreUserRow(tx, user, instants);
    for (const device of readObjects(payload.devices)) await restoreDeviceSettingsRow(tx, device, instants);
  });
}

/**
 * Gives the three restores their common frame: one transaction, one payload and one pair of
 * fallback times. An error thrown by `write` undoes everything that the call wrote, unlike the
 * restore of single records, where a failure costs only that record.
 */
async function writeSnapshot(
  db: LocalDatabase,
  snapshot: Snapshot,
  write: (writer: SnapshotWriter) => Promise<void>,
): Promise<void> {
  if (!snapshot) return;
  const receivedAt = readText(snapshot.receivedAt, nowIso());
  // A snapshot has one time for all its rows, so the same instant stands in for both a missing
  // creation time and a missing change time.
  const instants = { occurredAt: receivedAt, updatedAt: receivedAt };
  await withLocalTransaction(db, (tx) => write({ tx, payload: snapshot.payload, instants }));
}

/**
 * The outcome of each row is ignored: one that is refused, or whose local copy still waits to be
 * pushed, is passed over and the next follows. An error from the database is not caught and ends
 * the whole restore.
 */
async function restoreRows({ tx, instants }: SnapshotWriter, shape: RowShape, rows: SyncPayload[]) {
  for (const row of rows) await restoreRow(tx, shape, row, instants);
}

/**
 * Links skip the comparison with a local row that `restoreRow` makes. One that already exists is
 * ignored on insert, so repeating a snapshot adds nothing and changes nothing.
 */
async function restoreLinks({ tx, instants }: SnapshotWriter, shape: RowShape, links: SyncPayload[]) {
  // A link that its shape refuses has no values and is dropped before the insert.
  const rows = links
    .map((link) => readColumns(shape.columns, link, instants)?.values)
    .filter((row) => row !== undefined);
  await insertRows(tx, shape.table, rows, "ignore");
}

/**
 * Prefers the row's own customer id and falls back to its id, so { id: "ana" } is read as
 * belonging to customer "ana".
 */
function withCustomerId(row: SyncPayload): SyncPayload {
  return { ...row, customerId: readText(row.customerId, readText(row.id)) };
}

function refersTo(targets: SyncPayload[], member: string): (row: SyncPayload) => boolean {
  // Targets without an id are removed first. Otherwise a row that also lacks the member would
  // match them and pass as linked.
  const ids = new Set(targets.map((target) => readText(target.id)).filter((id) => id !== ""));
  return (row) => ids.has(readText(row[member]));
}

/**
 * Leaves out owners without id, organization or branch, because `toRecipeLines` copies those
 * values onto each line. When an id occurs twice, the later row wins.
 */
function scopedById(rows: SyncPayload[]): Map<unknown, SyncPayload> {
  const scoped = rows.filter(
    (row) => readText(row.id) && readText(row.organizationId) && readText(row.branchId),
  );
  return new Map(scoped.map((row) => [row.id, row]));
}

/** A recipe line belongs to its owner's branch; without an id of its own it is named after its two ends. */
function toRecipeLines(
  lines: SyncPayload[],
  ownerMember: string,
  owners: Map<unknown, SyncPayload>,
  idPrefix: string,
): SyncPayload[] {
  return lines.flatMap((line) => {
    const owner = owners.get(line[ownerMember]);
    if (!owner) return [];
    // The built id depends only on the two ends, for instance "modrecipe_extra_corn", so restoring
    // again finds the same row instead of adding a second one.
    const id = readText(
      line.id,
      createRestoreId(idPrefix, [readText(owner.id), readText(line.ingredientId)]),
    );
    // The owner's organization and branch come last in the spread and so override whatever the
    // line itself says.
    return [{ ...line, id, organizationId: owner.organizationId, branchId: owner.branchId }];
  });
}
