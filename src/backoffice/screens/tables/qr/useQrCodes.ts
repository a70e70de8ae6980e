/*
 * Holds which QR sheet is open and runs the requests behind it. A table's code is shown from its
 * known link or generated first; a branch's links are generated or exported as one batch. Requests
 * run through `admin.runRowAction`, and a sheet opens only once its data has arrived.
 */
import { useState } from "react";
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import type { AdminBranchQrBatch, AdminTable } from "../../../api/adminTableReplies.ts";
import {
  exportAdminBranchQrLinks,
  generateAdminBranchQrBatch,
  generateAdminTableQr,
} from "../../../api/adminTablesClient.ts";
import type { TableSetup } from "../useTableSetup.ts";

export interface TableQr {
  table: AdminTable;
  branchName: string;
  url: string;
}

export interface BranchQr {
  branchName: string;
  batch: AdminBranchQrBatch;
  /**
   * The first line the sheet shows, until a copy or share replaces it.
   */
  notice: string;
}

export type QrCodes = ReturnType<typeof useQrCodes>;

export function useQrCodes({ admin, load, branches, branchId }: TableSetup) {
  const [tableQr, setTableQr] = useState<TableQr | null>(null);
  const [branchQr, setBranchQr] = useState<BranchQr | null>(null);
  // The prefixes keep the two branch actions apart from each other and from table actions, which
  // use the bare table id, so each button shows its own busy state.
  const generateId = `branch:${branchId}`;
  const exportId = `export:${branchId}`;

  async function showTable(table: AdminTable): Promise<void> {
    const branchName = branchNameOf(branches, table.branchId) ?? "";
    // A table that already has a link opens at once, with no request and no reload.
    if (table.qrUrl) return setTableQr({ table, branchName, url: table.qrUrl });
    await admin.runRowAction({
      id: table.id,
      failureTitle: "No se pudo generar QR",
      async run() {
        const { url } = await generateAdminTableQr(table.id, admin.api);
        // The sheet opens before the reload, so the code does not wait for the list. `url` is
        // passed separately because this `table` object still lacks it.
        setTableQr({ table, branchName, url });
        await load.reload();
      },
    });
  }

  // An undefined result means the user has already been alerted, so callers just return.
  function chosenBranchName(whenMissing: string): string | undefined {
    const name = branchNameOf(branches, branchId);
    if (name === undefined) void showAlert("Selecciona una sucursal", whenMissing);
    return name;
  }

  async function generateBranch(): Promise<void> {
    const branchName = chosenBranchName("Elige una sucursal especifica para generar su lote de QR.");
    if (branchName === undefined) return;
    await admin.runRowAction({
      id: generateId,
      failureTitle: "No se pudo generar lote QR",
      async run() {
        const batch = await generateAdminBranchQrBatch(branchId, admin.api);
        setBranchQr({ branchName, batch, notice: `${batch.links.length} QR generados.` });
        // Generating is followed by a refresh of the loaded tables; `exportBranch` has no such
        // step.
        await load.changed(`QR de ${branchName} generados.`);
      },
    });
  }

  async function exportBranch(): Promise<void> {
    const branchName = chosenBranchName("Elige una sucursal especifica para exportar sus QR.");
    if (branchName === undefined) return;
    await admin.runRowAction({
      id: exportId,
      failureTitle: "No se pudo exportar QR",
      async run() {
        const batch = await exportAdminBranchQrLinks(branchId, admin.api);
        // An empty export is not a failure: the sheet still opens, and this text explains why it
        // has no links.
        const notice =
          batch.links.length > 0 ? "CSV listo para copiar." : "Aun no hay QR generados para esta sucursal.";
        setBranchQr({ branchName, batch, notice });
      },
    });
  }

  return {
    tableQr,
    branchQr,
    showTable,
    generateBranch,
    exportBranch,
    generating: admin.isBusy(generateId),
    exporting: admin.isBusy(exportId),
    // Clears both, so either sheet can use it without knowing which one is open.
    close() {
      setTableQr(null);
      setBranchQr(null);
    },
  };
}
