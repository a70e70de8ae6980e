// No screen leads here.

import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, type SqlRow, updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { parseInteger, parseMoneyAmount } from "../../rules/profiles/lenientParsers.ts";
import {
  assertValid,
  type ModifierGroupForm,
  type ModifierOptionForm,
  validateModifierGroupForm,
  validateModifierOptionForm,
} from "../../rules/profiles/profileForms.ts";
import { placeLast, requireOwner } from "./profileRows.ts";

/**
 * The parent table is where insertUnder checks that the parent exists and finds the owner of the
 * new row.
 */
const GROUPS = { table: "modifier_groups", parentTable: "menu_items", idPrefix: "modgrp" } as const;
const OPTIONS = { table: "modifiers", parentTable: "modifier_groups", idPrefix: "mod" } as const;

/**
 * The two kinds differ only in these names, which lets groups and options share insertUnder and
 * updateExisting.
 */
type Kind = typeof GROUPS | typeof OPTIONS;

/** Gives the new group's id. */
export async function addModifierGroup(
  db: LocalDatabase,
  menuItemId: string,
  form: ModifierGroupForm,
): Promise<string> {
  // groupColumns runs before insertUnder is called, so a bad form is refused before a transaction
  // is opened.
  return insertUnder(db, GROUPS, menuItemId, groupColumns(form));
}

export async function updateModifierGroup(
  db: SqlHandle,
  groupId: string,
  form: ModifierGroupForm,
): Promise<void> {
  await updateExisting(db, GROUPS, groupId, groupColumns(form));
}

export async function setModifierGroupActive(db: SqlHandle, groupId: string, active: boolean): Promise<void> {
  // Only the flag and the time change, so the group's name, limits and place are still there when
  // it is switched on again.
  await updateById(db, GROUPS.table, groupId, { active, updated_at: nowIso() });
}

/** Not in a transaction, where foreign keys are off: the cascade takes the options and their recipe lines. */
export async function removeModifierGroup(db: LocalDatabase, groupId: string): Promise<void> {
  await db.runAsync("DELETE FROM modifier_groups WHERE id = ?", groupId);
}

/** Gives the new option's id. */
export async function addModifierOption(
  db: LocalDatabase,
  groupId: string,
  form: ModifierOptionForm,
): Promise<string> {
  return insertUnder(db, OPTIONS, groupId, optionColumns(form));
}

export async function updateModifierOption(
  db: SqlHandle,
  optionId: string,
  form: ModifierOptionForm,
): Promise<void> {
  // The form is checked first: with both a bad form and an unknown id, the form's message is the
  // one reported.
  await updateExisting(db, OPTIONS, optionId, optionColumns(form));
}

export async function setModifierOptionActive(
  db: SqlHandle,
  optionId: string,
  active: boolean,
): Promise<void> {
  await updateById(db, OPTIONS.table, optionId, { active, updated_at: nowIso() });
}

/**
 * Takes the database and not a transaction for the same reason as removeModifierGroup: the
 * option's recipe lines go by cascade.
 */
export async function removeModifierOption(db: LocalDatabase, optionId: string): Promise<void> {
  await db.runAsync("DELETE FROM modifiers WHERE id = ?", optionId);
}

/**
 * Validation comes before parsing, and throws for a minimum of 3 with a maximum of 2, so the
 * numbers returned keep minimum at or below maximum.
 */
function groupColumns(form: ModifierGroupForm): SqlRow {
  assertValid(validateModifierGroupForm(form), "Grupo de modificadores invalido.");
  return {
    name: form.name.trim(),
    min_selected: parseInteger(form.minSelected),
    max_selected: parseInteger(form.maxSelected),
  };
}

/**
 * The extra charge becomes cents, "12.50" giving 1250; a negative one is refused.
 */
function optionColumns(form: ModifierOptionForm): SqlRow {
  assertValid(validateModifierOptionForm(form), "Opción de modificador invalida.");
  return { name: form.name.trim(), price_delta: parseMoneyAmount(form.priceDelta) };
}

function insertUnder(db: LocalDatabase, kind: Kind, parentId: string, columns: SqlRow): Promise<string> {
  // Reading the last place and inserting the row share a transaction, so no other write can take
  // that place in between.
  return withLocalTransaction(db, async (tx) => {
    const id = createLocalId(kind.idPrefix);
    const now = nowIso();
    // The owner is taken from the parent's row, which also makes a missing parent an error. The
    // new row goes after its siblings: with 7 as the highest order, it gets 8.
    await insertRow(tx, kind.table, {
      id,
      ...(await requireOwner(tx, kind.parentTable, parentId)),
      ...(await placeLast(tx, kind.table, parentId)),
      ...columns,
      active: true,
      created_at: now,
      updated_at: now,
    });
    return id;
  });
}

async function updateExisting(db: SqlHandle, { table }: Kind, id: string, columns: SqlRow): Promise<void> {
  // Called only for its error when the row does not exist; the owner it returns is not needed. The
  // update then leaves the active flag and the order as they were.
  await requireOwner(db, table, id);
  await updateById(db, table, id, { ...columns, updated_at: nowIso() });
}
