/*
 * Reads and writes what the drawer needs from the local database: whether this device opens it,
 * through which printer, on which pin, and the audit records of its use. The device flag lives in
 * the schema metadata and governs the rest, because with the flag off the context is returned
 * without looking at settings or printers. Changing the flag and recording a manual opening both
 * demand an authorized actor and an existing branch before they write. Payment and manual openings
 * share the same context, so they reach the same printer.
 */
import { requireAuthorizedActor } from "#src/identity/data/audit.ts";
import type { Authorized } from "#src/identity/rules/authorization.ts";
import { nowIso } from "#src/lib/dates.ts";
import { IN_ROUTING_ORDER } from "#src/printing/data/printerRouting.ts";
import { loadTicketSettingsSources } from "#src/printing/data/ticketSettingsStore.ts";
import { printerHasUsableAddress, readPrinterConnection } from "#src/printing/rules/printers/printerRules.ts";
import { resolveTicketSettings } from "#src/printing/rules/ticketSettingsDocuments.ts";
import type { LocalDatabase, SqlHandle } from "#src/store/database/localDatabase.ts";
import { getSchemaMeta, setSchemaMeta } from "#src/store/database/schemaMeta.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import type { TicketSettingsSources } from "#src/store/rules/ticketSettings.ts";
import { loadLocalDeviceSettings, loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";
import {
  CASH_DRAWER_SWITCH_LABEL,
  type CashDrawerContext,
  type CashierPrinter,
} from "../../rules/cash/cashDrawerRules.ts";
import { findOwnShiftId } from "./cashGate.ts";
import { findBranch, requireBranch } from "./cashPlaces.ts";
import { auditCash } from "./cashWrite.ts";

/** Never synchronised: only the device beside the drawer should open it. */
const CASH_DRAWER_DEVICE_FLAG_KEY = "cash_drawer_device_enabled";

/**
 * A key that was never written reads as off, since just the exact text "1" switches the device on.
 */
export async function loadCashDrawerDeviceFlag(db: SqlHandle): Promise<boolean> {
  return (await getSchemaMeta(db, CASH_DRAWER_DEVICE_FLAG_KEY)) === "1";
}

export async function loadCashDrawerDeviceBranch(
  db: SqlHandle,
): Promise<{ id: string; name: string } | null> {
  const id = await loadOperatingBranchId(db);
  const branch = id ? await findBranch(db, id) : null;
  return branch && { id: branch.branchId, name: branch.name };
}

/** @public */
export async function loadCashierPrinterForBranch(
  db: SqlHandle,
  branchId: string,
): Promise<CashierPrinter | null> {
  // Sorted with the order that ticket routing exports, so that the drawer opens at the printer
  // where the tickets come out.
  const rows = await db.getAllAsync<Record<keyof CashierPrinter, string>>(
    `SELECT id, name, connection, address FROM printers
     WHERE branch_id = ? AND station = 'cashier' ${IN_ROUTING_ORDER}`,
    branchId,
  );
  const printers = rows.map((row) => ({ ...row, connection: readPrinterConnection(row.connection) }));
  // Rows without a usable address are skipped and not treated as an error. With none left the
  // result is null, and the callers decide how to report it.
  return printers.find(printerHasUsableAddress) ?? null;
}

export async function loadCashDrawerContext(db: SqlHandle, branchId: string): Promise<CashDrawerContext> {
  // With the flag off, the other values are neutral fillers. A manual opening stops at the flag
  // before it looks at the pin or the printer.
  if (!(await loadCashDrawerDeviceFlag(db))) {
    return { deviceFlagEnabled: false, openDrawerOnCash: false, drawerPin: "2", printer: null };
  }
  const { organization, branch } = await loadSettingsOrNone(db, branchId);
  // Branch settings are laid over the organization's: if the organization opens on cash and the
  // branch says false, the result is false.
  const { openDrawerOnCash, drawerPin } = resolveTicketSettings(organization, branch).receipt;
  const printer = await loadCashierPrinterForBranch(db, branchId);
  return { deviceFlagEnabled: true, openDrawerOnCash, drawerPin, printer };
}

/**
 * An unknown branch or unreadable settings yield no sources, so resolving falls back to its
 * defaults. A failure of the branch lookup itself is not caught here and reaches the caller.
 */
async function loadSettingsOrNone(db: SqlHandle, branchId: string): Promise<TicketSettingsSources> {
  const branch = await findBranch(db, branchId);
  return branch ? loadTicketSettingsSources(db, branch).catch(() => ({})) : {};
}

export function setCashDrawerDeviceFlag(
  db: LocalDatabase,
  input: Authorized & { enabled: boolean; branchId: string; requestedByUserId?: string },
): Promise<void> {
  // When nobody else is named, whoever authorizes the change is also recorded as having asked for
  // it.
  const { enabled, authorizedByUserId, requestedByUserId = authorizedByUserId } = input;
  // Flag and audit entry share one transaction, so the switch cannot change without its record.
  return withLocalTransaction(db, async (tx) => {
    const actor = await requireAuthorizedActor(tx, authorizedByUserId, { action: "cash.drawer.configure" });
    const branch = await requireBranch(tx, input.branchId);
    const device = await loadLocalDeviceSettings(tx);
    await setSchemaMeta(tx, CASH_DRAWER_DEVICE_FLAG_KEY, enabled ? "1" : "0");
    // The entry points at the device, or at the branch when this device has no settings stored
    // yet.
    await auditCash(tx, branch, actor, {
      action: "cash.drawer.configured",
      entityType: "device",
      entityId: device?.id ?? branch.branchId,
      reason: enabled ? CASH_DRAWER_SWITCH_LABEL : "Este equipo ya no abre el cajón",
      metadata: { enabled, requestedByUserId, authorizedByUserId },
      createdAt: nowIso(),
    });
  });
}

/**
 * Two people may be involved: `requestedByUserId` is who wants the drawer open, and the inherited
 * `authorizedByUserId` is who answers for it and becomes the audit's actor.
 */
export interface ManualDrawerOpening extends Authorized {
  branchId: string;
  reason: string;
  requestedByUserId: string;
}

export async function recordManualCashDrawerOpen(
  db: SqlHandle,
  input: ManualDrawerOpening & { printerId: string },
): Promise<string> {
  const { branchId, printerId, reason, requestedByUserId, authorizedByUserId } = input;
  // Permission and branch are checked before the entry is written, so a refused opening leaves no
  // record.
  const actor = await requireAuthorizedActor(db, authorizedByUserId, { action: "cash.drawer.open" });
  const branch = await requireBranch(db, branchId);
  // An opening without an open shift is allowed. The key is then left out of the metadata instead
  // of being stored as null.
  const cashShiftId = await findOwnShiftId(db, branchId);
  const metadata = { reason, trigger: "manual", printerId, requestedByUserId, authorizedByUserId };
  return auditCash(db, branch, actor, {
    action: "cash.drawer.opened",
    entityType: "printer",
    entityId: printerId,
    reason,
    metadata: cashShiftId ? { ...metadata, cashShiftId } : metadata,
    createdAt: nowIso(),
  });
}
