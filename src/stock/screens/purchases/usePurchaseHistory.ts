/*
 * Loads one supplier's detail and lets the user cancel its purchases after a confirmation. A
 * cancellation goes through the admin's row action under the purchase id, and the detail and the
 * surrounding screen are both refreshed afterwards.
 */
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { formatDayMonth } from "#src/lib/dates.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { cancelAdminSupplierPurchase, getAdminSupplierDetail } from "../../api/adminSuppliersClient.ts";
import type { AdminSupplierPurchase } from "../../rules/suppliers/adminSupplierRecords.ts";

export type PurchaseHistory = ReturnType<typeof usePurchaseHistory>;

export function purchaseNotice(
  { invoiceNumber, id }: AdminSupplierPurchase,
  outcome: "registrada" | "cancelada",
): string {
  // The id stands in when the invoice number is empty, so the notice still names one purchase.
  return `Compra ${invoiceNumber || id} ${outcome}.`;
}

/** A supplier with its purchases; nothing is asked while there is none. `changed` reloads the screen. */
export function usePurchaseHistory(
  admin: Admin,
  supplierId: string | undefined,
  changed: (notice: string) => Promise<void>,
) {
  const detail = useLoad(
    supplierId ? () => getAdminSupplierDetail(supplierId, admin.api) : null,
    [supplierId],
    { resetOnChange: true, onFocus: false },
  );

  const cancel = (purchase: AdminSupplierPurchase) =>
    admin.runRowAction({
      id: purchase.id,
      confirm: {
        title: "Cancelar compra",
        message: `Cancelar la compra "${purchase.invoiceNumber || formatDayMonth(purchase.occurredAt)}"? Se revertira inventario.`,
        cancelLabel: "Volver",
        confirmLabel: "Cancelar compra",
      },
      failureTitle: "No se pudo cancelar",
      async run() {
        await cancelAdminSupplierPurchase(purchase.id, admin.api);
        // Runs after the cancellation has succeeded; if that throws, nothing is reloaded and no
        // notice is given. The two refreshes don't depend on each other, so they run side by side.
        await Promise.all([detail.reload(), changed(purchaseNotice(purchase, "cancelada"))]);
      },
    });

  // Asks with the same purchase id that `cancel` passes to the row action, so the two must stay in
  // step.
  return { ...detail, cancel, isCancelling: (purchase: AdminSupplierPurchase) => admin.isBusy(purchase.id) };
}
