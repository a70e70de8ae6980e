/*
 * Reads and writes the loyalty program of an organization. A reader that needs a program can have
 * the default one stored on demand, and an authorized edit replaces it. Both writes use the same
 * fixed id and the same row mapping, so an edit lands on the default's row instead of beside it.
 * Only the edit runs in a transaction of its own and leaves an audit event.
 */
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import { requiredText } from "#src/lib/text.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, upsertRows } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { type Stored, withActiveFlag } from "#src/store/rules/storedRow.ts";
import { oldestLiveBranchId } from "#src/store/workspace/deviceSettings.ts";
import { readPositiveNumber } from "../../rules/engagement/engagementInput.ts";
import type { LoyaltyProgram } from "../../rules/engagement/engagementRecords.ts";
import { DEFAULT_LOYALTY_PROGRAM } from "../../rules/engagement/loyalty.ts";
import { auditEngagement, requireConfigurer } from "./engagementAudit.ts";

/**
 * The numeric fields that may arrive as typed text. Each name is also a key of the default
 * program, which is what lets one helper read the input and find its fallback.
 */
type ProgramNumber = "spendAmountPerPoint" | "redemptionValuePerPoint" | "minRedeemPoints";

type ProgramInput = Authorized &
  Record<ProgramNumber, number | string> & { organizationId: string; name: string; active: boolean };

/** The organization's newest program; null until one is stored. */
export async function findLoyaltyProgram(
  db: SqlHandle,
  organizationId: string,
): Promise<LoyaltyProgram | null> {
  const row = await db.getFirstAsync<Stored<LoyaltyProgram>>(
    `SELECT id, organization_id AS organizationId, name, active, spend_amount_per_point AS spendAmountPerPoint,
       redemption_value_per_point AS redemptionValuePerPoint, min_redeem_points AS minRedeemPoints,
       updated_at AS updatedAt
     FROM loyalty_programs WHERE organization_id = ? ORDER BY updated_at DESC LIMIT 1`,
    organizationId,
  );
  // Passes null through untouched, so a caller can tell a missing program from an inactive one.
  return row && withActiveFlag(row);
}

/** Stores the default program when there is none. Without a branch no event could carry it, so it stays local. */
export async function ensureLoyaltyProgram(
  db: SqlHandle,
  organizationId: string,
  branchId: string | undefined,
): Promise<LoyaltyProgram> {
  const stored = await findLoyaltyProgram(db, organizationId);
  if (stored) return stored;
  // The default is built in memory and returned as built, not read back after the insert.
  const program = { ...programIdentity(organizationId), name: "Programa base", ...DEFAULT_LOYALTY_PROGRAM };
  // The lookup and this insert share no transaction here, so "ignore" covers a program stored
  // under the same id in between: the insert must neither fail nor overwrite it.
  await insertRow(db, "loyalty_programs", programRow(program, branchId ? "pending" : "local"), "ignore");
  return program;
}

/**
 * Creates the organization's program or replaces it whole, and answers its id. The actor and the
 * branch are settled before the input is read, and the audit event shares the transaction, so no
 * change is stored without its event.
 */
export function upsertLoyaltyProgram(db: LocalDatabase, input: ProgramInput): Promise<string> {
  return withLocalTransaction(db, async (tx) => {
    const actor = await requireConfigurer(tx, input);
    // The program belongs to no branch; this one exists only to carry the audit event.
    const branchId = await oldestLiveBranchId(tx);
    if (!branchId) throw new Error("Configura una sucursal antes del programa de lealtad.");

    const name = requiredText(input.name, "Captura el nombre del programa.");
    // A field that gives no usable positive number takes the value of the default program, not the
    // one stored before.
    const number = (field: ProgramNumber) => readPositiveNumber(input[field], DEFAULT_LOYALTY_PROGRAM[field]);
    // The same object goes into the row and into the event's metadata, so the audit shows the
    // numbers as they were stored, fallbacks included, rather than as they were typed.
    const rules = {
      spendAmountPerPoint: number("spendAmountPerPoint"),
      redemptionValuePerPoint: number("redemptionValuePerPoint"),
      minRedeemPoints: number("minRedeemPoints"),
      active: input.active,
    };
    const program = { ...programIdentity(input.organizationId), name, ...rules };
    // Matching on the fixed id, this also takes over a default that was stored as local and marks
    // it pending.
    await upsertRows(tx, "loyalty_programs", [programRow(program, "pending")]);
    await auditEngagement(tx, actor, {
      organizationId: input.organizationId,
      branchId,
      action: "engagement.loyalty.updated",
      entityType: "loyalty_program",
      entityId: program.id,
      reason: "Programa de lealtad actualizado",
      metadata: rules,
    });
    return program.id;
  });
}

/** The id is fixed, so that devices that each store a program end up with the same one. */
function programIdentity(organizationId: string) {
  // Organization "org_1" gets the id "loyalty_org_1". The time is taken anew on each call, so a
  // saved edit becomes the newest program, which is the one that the lookup picks.
  return { id: `loyalty_${organizationId}`, organizationId, updatedAt: nowIso() };
}

function programRow(program: LoyaltyProgram, syncStatus: "pending" | "local") {
  return {
    id: program.id,
    organization_id: program.organizationId,
    name: program.name,
    spend_amount_per_point: program.spendAmountPerPoint,
    redemption_value_per_point: program.redemptionValuePerPoint,
    min_redeem_points: program.minRedeemPoints,
    active: program.active,
    updated_at: program.updatedAt,
    sync_status: syncStatus,
  };
}
