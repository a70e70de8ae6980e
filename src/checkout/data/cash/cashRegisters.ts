/*
 * Creates, renames and deletes the cash registers of a branch. Each change runs as one cash write:
 * it confirms the local restaurant, loads the branch or register, checks the actor against that
 * branch, changes the row and adds an audit entry. An error at any point therefore leaves neither
 * a changed row nor an entry. Deleting has extra conditions, and its effect depends on whether the
 * register has ever been used.
 */
import { requireLocalRestaurant } from "#src/identity/data/localRestaurant.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, selectValue, updateById } from "#src/store/database/sql.ts";
import type { WorkspaceCashRegister } from "#src/store/rules/workspace.ts";
import { requireCashActor } from "./cashAccess.ts";
import { requireBranch, requireRegister } from "./cashPlaces.ts";
import { auditCash, writeCash } from "./cashWrite.ts";

/**
 * Creating and renaming share this permission, while deleting asks for one of its own. `as const`
 * keeps the action a literal type instead of a plain string.
 */
const configure = (branchId: string) => ({ action: "cash.register.configure", branchId }) as const;

export function createCashRegister(
  db: LocalDatabase,
  input: Authorized & { branchId: string; name: string },
): Promise<string> {
  return writeCash(db, async (tx, now) => {
    await requireLocalRestaurant(tx);
    const branch = await requireBranch(tx, input.branchId);
    // Permission is judged for the branch that was loaded, so the lookup has to come first.
    const actor = await requireCashActor(tx, input.authorizedByUserId, configure(branch.branchId));
    const id = createLocalId("cash");
    const name = input.name.trim();
    // A new register starts closed because it has no shift yet.
    await insertRow(tx, "cash_registers", {
      id,
      organization_id: branch.organizationId,
      branch_id: branch.branchId,
      name,
      status: "closed",
    });
    await auditCash(tx, branch, actor, {
      action: "cash.register.created",
      entityType: "cash_register",
      entityId: id,
      reason: "Alta de caja",
      metadata: { name },
      createdAt: now,
    });
    return id;
  });
}

export function updateCashRegister(
  db: LocalDatabase,
  registerId: string,
  input: Authorized & { name: string },
): Promise<void> {
  return writeCash(db, async (tx, now) => {
    await requireLocalRestaurant(tx);
    const register = await requireRegister(tx, registerId);
    const actor = await requireCashActor(tx, input.authorizedByUserId, configure(register.branchId));
    const name = input.name.trim();
    await updateById(tx, "cash_registers", register.id, { name });
    // `register` was read before the update, so it still holds the old name: renaming Terraza to
    // Patio records both.
    await auditCash(tx, register, actor, {
      action: "cash.register.updated",
      entityType: "cash_register",
      entityId: register.id,
      reason: "Actualizacion de caja",
      metadata: { previousName: register.name, name },
      createdAt: now,
    });
  });
}

/** A register with shifts or movements is only disabled, so that they keep its name. */
export function deleteCashRegister(
  db: LocalDatabase,
  registerId: string,
  input: Authorized & { reason?: string },
): Promise<void> {
  return writeCash(db, async (tx, now) => {
    await requireLocalRestaurant(tx);
    const register = await requireRegister(tx, registerId);
    // Runs before the permission check, so an open register is refused whoever authorizes the
    // deletion.
    await assertDeletable(tx, register);
    const actor = await requireCashActor(tx, input.authorizedByUserId, {
      action: "cash.register.delete",
      branchId: register.branchId,
    });
    // Movements are counted apart from shifts because a movement may name a register but no shift.
    // Either kind is enough to keep the row.
    const relatedShifts = await countOfRegister(tx, "cash_shifts", register.id);
    const relatedMovements = await countOfRegister(tx, "cash_movements", register.id);
    const historyPreserved = relatedShifts + relatedMovements > 0;
    // The counts go into the entry, which explains later why the register was kept or removed.
    await auditCash(tx, register, actor, {
      action: "cash.register.deleted",
      entityType: "cash_register",
      entityId: register.id,
      reason: input.reason?.trim() || "Eliminacion de caja",
      metadata: { name: register.name, historyPreserved, relatedShifts, relatedMovements },
      createdAt: now,
    });
    // A disabled register vanishes from the lists of registers in use, yet its old shifts can
    // still show its name.
    if (historyPreserved) await updateById(tx, "cash_registers", register.id, { status: "disabled" });
    else await tx.runAsync("DELETE FROM cash_registers WHERE id = ?", register.id);
  });
}

/**
 * A branch must keep at least one register that is not disabled. With main and bar in use, either
 * may go, but after that the other has to stay.
 */
async function assertDeletable(db: SqlHandle, register: WorkspaceCashRegister): Promise<void> {
  if (register.status === "open") throw new Error("Cierra la caja antes de eliminarla.");
  const another = await db.getFirstAsync(
    "SELECT 1 FROM cash_registers WHERE branch_id = ? AND status <> 'disabled' AND id <> ?",
    [register.branchId, register.id],
  );
  if (!another) throw new Error("No puedes eliminar la unica caja activa de la sucursal.");
}

/**
 * The table name is put into the SQL text, which its type limits to these two literals. The
 * register id is bound as a parameter.
 */
async function countOfRegister(db: SqlHandle, table: "cash_shifts" | "cash_movements", registerId: string) {
  const sql = `SELECT COUNT(*) FROM ${table} WHERE cash_register_id = ?`;
  return (await selectValue<number>(db, sql, registerId)) ?? 0;
}
