/*
 * Lists, creates, changes and disables the payment terminals of a restaurant's branches in the
 * local database. Creating and updating share admitForm, which refuses a bad form, branch or user
 * and returns the columns and the audit event; deleting works from the stored row instead. Each
 * change and its audit entry are written in one transaction, so neither exists without the other.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import { requireLocalRestaurant } from "#src/identity/data/localRestaurant.ts";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase, LocalTransaction, SqlHandle } from "#src/store/database/localDatabase.ts";
import { insertRow, updateById } from "#src/store/database/sql.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { WorkspaceBranch } from "#src/store/rules/workspace.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import {
  getPaymentTerminalIntegrationType,
  getPaymentTerminalProviderLabel,
  type PaymentTerminal,
  type PaymentTerminalForm,
  validatePaymentTerminalForm,
} from "../../rules/paymentTerminals.ts";
import { requireBranch } from "../cash/cashPlaces.ts";
import { auditCash } from "../cash/cashWrite.ts";

// Terminals come with the workspace. What is changed here stays on this device: it is never pushed.

const TERMINALS = `
  SELECT t.id, t.organization_id AS organizationId, t.branch_id AS branchId,
    COALESCE(b.name, 'Sucursal') AS branchName, t.name, t.provider, t.integration_type AS integrationType,
    t.provider_label AS providerLabel, t.terminal_reference AS terminalReference, t.notes, t.status
  FROM payment_terminals t JOIN branches b ON b.id = t.branch_id`;

const NO_SUCH_TERMINAL = "La terminal no existe.";

/**
 * Offers the terminals that can be used at one branch. Those of a deleted branch are left out,
 * even if they are still active themselves.
 */
export function loadActivePaymentTerminalsForBranch(
  db: SqlHandle,
  branchId: string,
): Promise<PaymentTerminal[]> {
  return db.getAllAsync(
    `${TERMINALS} WHERE t.branch_id = ? AND t.status = 'active' AND b.deleted_at IS NULL
     ORDER BY t.integration_type, t.provider_label, t.name`,
    branchId,
  );
}

interface PaymentTerminalAdminState {
  branches: WorkspaceBranch[];
  terminals: PaymentTerminal[];
}

/**
 * Unlike the list for one branch, this one leaves out just the disabled terminals, so any other
 * status still shows up. Null means that no workspace is stored locally.
 */
export async function loadPaymentTerminalAdminState(
  db: LocalDatabase,
): Promise<PaymentTerminalAdminState | null> {
  const workspace = await loadLocalWorkspace(db);
  if (!workspace) return null;
  const terminals = await db.getAllAsync<PaymentTerminal>(
    `${TERMINALS} WHERE t.status <> 'disabled' AND b.deleted_at IS NULL ORDER BY b.created_at, t.name`,
  );
  return { branches: workspace.branches, terminals };
}

export function createPaymentTerminal(
  db: LocalDatabase,
  form: PaymentTerminalForm & { id?: string },
): Promise<string> {
  // A blank id counts as none and gets a fresh one, while " bank " is stored as "bank". The id is
  // returned so the caller learns which was used.
  const id = form.id?.trim() || createLocalId("terminal");
  return withLocalTransaction(db, async (tx) => {
    const { branch, actor, columns, event } = await admitForm(tx, id, form);
    // The status is set here and not in the shared columns, so a later update leaves it as it is,
    // along with the creation time.
    await insertRow(tx, "payment_terminals", {
      ...columns,
      id,
      organization_id: branch.organizationId,
      status: "active",
      created_at: event.createdAt,
    });
    await auditCash(tx, branch, actor, {
      ...event,
      action: "payment.terminal.created",
      reason: "Alta de terminal",
    });
    return id;
  });
}

export function updatePaymentTerminal(
  db: LocalDatabase,
  id: string,
  form: PaymentTerminalForm,
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    const { branch, actor, columns, event } = await admitForm(tx, id, form);
    // A falsy result means that no row had this id. Throwing here, ahead of the audit call, keeps
    // a change that did not happen out of the trail.
    if (!(await updateById(tx, "payment_terminals", id, columns))) throw new Error(NO_SUCH_TERMINAL);
    const reason = "Actualizacion de terminal";
    await auditCash(tx, branch, actor, { ...event, action: "payment.terminal.updated", reason });
  });
}

/** The row stays, disabled, for the payments that name it. */
export function deletePaymentTerminal(
  db: LocalDatabase,
  id: string,
  input: { authorizedByUserId: string; reason?: string },
): Promise<void> {
  return withLocalTransaction(db, async (tx) => {
    // A disabled terminal counts as missing, so deleting it twice is refused and adds no second
    // audit entry.
    const terminal = await tx.getFirstAsync<PaymentTerminal>(
      `${TERMINALS} WHERE t.id = ? AND t.status <> 'disabled'`,
      id,
    );
    if (!terminal) throw new Error(NO_SUCH_TERMINAL);
    const actor = await requireAuthorizedActor(tx, input.authorizedByUserId, {
      action: "payment.terminal.delete",
    });
    // Built from the row as it was read, so the entry still tells the name and provider of what
    // was removed.
    const event = terminalEvent(terminal);
    const reason = input.reason?.trim() || "Eliminacion de terminal";
    // The terminal row can stand in for a branch here, as the query gives it the ids of its
    // organization and branch.
    await auditCash(tx, terminal, actor, { ...event, action: "payment.terminal.deleted", reason });
    await updateById(tx, "payment_terminals", id, { status: "disabled", updated_at: event.createdAt });
  });
}

/**
 * The checks run from the form to the branch to the user, and the first failure decides the
 * message. Nothing is written here, so both callers can rely on a fully checked form before they
 * touch the table.
 */
async function admitForm(tx: LocalTransaction, id: string, form: PaymentTerminalForm) {
  // Just the first error is reported: a form with neither branch nor name names the branch alone.
  const [refusal] = Object.values(validatePaymentTerminalForm(form).errors);
  if (refusal) throw new Error(refusal);
  // Called for its refusal; the result is not used.
  await requireLocalRestaurant(tx);
  const branch = await requireBranch(tx, form.branchId);
  const actor = await requireAuthorizedActor(tx, form.authorizedByUserId, {
    action: "payment.terminal.configure",
  });
  // Integration type and label are derived from the provider, not taken as typed. For "clip" with
  // the label " Mi banco " they become "integrated" and "Clip"; for "external" the trimmed "Mi
  // banco" stays.
  const event = terminalEvent({
    id,
    name: form.name.trim(),
    provider: form.provider,
    integrationType: getPaymentTerminalIntegrationType(form.provider),
    providerLabel: getPaymentTerminalProviderLabel(form),
    terminalReference: form.terminalReference.trim(),
  });
  // The columns are read back from the audit metadata, so the row and its entry cannot disagree.
  // The notes go to the row alone.
  const terminal = event.metadata;
  const columns = {
    branch_id: branch.branchId,
    name: terminal.name,
    provider: terminal.provider,
    integration_type: terminal.integrationType,
    provider_label: terminal.providerLabel,
    terminal_reference: terminal.terminalReference,
    notes: form.notes.trim(),
    updated_at: event.createdAt,
  };
  return { branch, actor, columns, event };
}

/**
 * Picks its fields by name because deletePaymentTerminal passes a whole row, whose notes and
 * status would otherwise end up in the metadata. The time is taken once here, and callers reuse it
 * for the row, so the row and its audit entry bear the same moment.
 */
function terminalEvent(
  terminal: Pick<
    PaymentTerminal,
    "id" | "name" | "provider" | "integrationType" | "providerLabel" | "terminalReference"
  >,
) {
  const { name, provider, integrationType, providerLabel, terminalReference } = terminal;
  return {
    entityType: "payment_terminal",
    entityId: terminal.id,
    metadata: { name, provider, integrationType, providerLabel, terminalReference },
    createdAt: nowIso(),
  };
}
