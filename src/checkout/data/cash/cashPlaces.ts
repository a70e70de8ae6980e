/*
 * Looks up the branches and registers that the cash code works on. The `find` variant hands back
 * whatever row exists, while the `require` variants throw a message for the user, so writes call
 * them first and can rely on the result.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { WorkspaceCashRegister } from "#src/store/rules/workspace.ts";
import type { BranchScope } from "./cashWrite.ts";

const REGISTERS = `
  SELECT r.id, r.organization_id AS organizationId, r.branch_id AS branchId, r.name, r.status
  FROM cash_registers r`;

/**
 * Expects the register table under the alias `r`. A register drops out when it is disabled or when
 * its branch is deleted.
 */
const IN_USE = `r.status <> 'disabled' AND r.branch_id IN (SELECT id FROM branches WHERE deleted_at IS NULL)`;

type Branch = BranchScope & { name: string; deletedAt: string | null };

/**
 * Deleted branches are returned as well, with `deletedAt` set, so a caller that needs a live one
 * should use `requireBranch`.
 */
export function findBranch(db: SqlHandle, branchId: string): Promise<Branch | null> {
  return db.getFirstAsync(
    `SELECT id AS branchId, organization_id AS organizationId, name, deleted_at AS deletedAt
     FROM branches WHERE id = ?`,
    branchId,
  );
}

export async function requireBranch(db: SqlHandle, branchId: string): Promise<Branch> {
  const branch = await findBranch(db, branchId);
  if (!branch || branch.deletedAt) throw new Error("La sucursal no existe.");
  return branch;
}

export function listRegistersInUse(db: SqlHandle): Promise<WorkspaceCashRegister[]> {
  // Names need not be unique, so the rowid keeps registers with equal names in a stable order.
  return db.getAllAsync(`${REGISTERS} WHERE ${IN_USE} ORDER BY r.name, r.rowid`);
}

/** A deleted register that was kept for its history counts as missing. */
export async function requireRegister(db: SqlHandle, registerId: string): Promise<WorkspaceCashRegister> {
  const register = await db.getFirstAsync<WorkspaceCashRegister>(
    `${REGISTERS} WHERE r.id = ? AND ${IN_USE}`,
    registerId,
  );
  if (!register) throw new Error("La caja no existe.");
  return register;
}
