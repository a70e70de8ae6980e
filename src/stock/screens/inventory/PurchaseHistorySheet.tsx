/*
 * Shows the purchases of one supplier at a time, with a button to cancel those that were received.
 * The chosen supplier drives usePurchaseHistory, which supplies the purchases, their load state
 * and the cancelling; it is handed load.changed so that the inventory behind the sheet can follow.
 * What it returns is narrowed to the user's branches before it is drawn.
 */
import { useState } from "react";
import { formatDayMonth } from "#src/lib/dates.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { AdminSupplierPurchase } from "../../rules/suppliers/adminSupplierRecords.ts";
import { EntryList } from "../Entry.tsx";
import { PurchaseEntry } from "../purchases/PurchaseEntry.tsx";
import { type PurchaseHistory, usePurchaseHistory } from "../purchases/usePurchaseHistory.ts";
import type { Inventory } from "./useInventory.ts";

export function PurchaseHistorySheet({ inventory, onClose }: { inventory: Inventory; onClose(): void }) {
  const { admin, load, suppliers, isReachable } = inventory;
  // Undefined when there are no suppliers. useState reads its argument on the first render only,
  // so a supplier list renewed later does not move the choice.
  const [supplierId, setSupplierId] = useState(suppliers[0]?.id);
  const history = usePurchaseHistory(admin, supplierId, load.changed);
  const { state } = history;
  // Purchases without a branch are dropped along with those of other branches, because isReachable
  // answers false for null. Until data arrives the list is empty.
  const purchases = history.data?.purchases.filter(isReachable) ?? [];

  function content() {
    if (supplierId === "") return <Notice tone="danger">Selecciona un proveedor.</Notice>;
    // The panel needs a chosen supplier: with none there are no purchases to wait for, so a
    // loading state falls through to the empty list.
    if (supplierId && state.status === "loading") return <LoadingPanel compact title="Cargando compras" />;
    if (state.status === "error") return <Notice tone="danger">{state.error}</Notice>;
    return (
      <EntryList empty="Sin compras recientes para este proveedor.">
        {purchases.map((purchase) => (
          <CancellablePurchase key={purchase.id} purchase={purchase} history={history} />
        ))}
      </EntryList>
    );
  }

  return (
    <AdaptiveSheet
      title="Compras por proveedor"
      dismissable={false}
      maxWidth={620}
      minHeight="60vh"
      footer={<Button full variant="secondary" label="Cerrar" onPress={onClose} />}
      onClose={onClose}
    >
      <ChoiceChips
        label="Proveedor"
        options={optionsFromNamed(suppliers)}
        value={supplierId}
        onChange={setSupplierId}
      />
      {content()}
    </AdaptiveSheet>
  );
}

function CancellablePurchase({
  purchase,
  history,
}: {
  purchase: AdminSupplierPurchase;
  history: PurchaseHistory;
}) {
  // Asked per purchase, so that progress shows on the button concerned and not on the whole list.
  const busy = history.isCancelling(purchase);
  // A purchase in a status other than "received" keeps its button, but disabled.
  const cancel = (
    <Button
      variant="dangerSoft"
      size="sm"
      label={busy ? "Cancelando..." : "Cancelar compra"}
      busy={busy}
      disabled={purchase.status !== "received"}
      onPress={() => history.cancel(purchase)}
    />
  );
  // The invoice number is optional when a purchase is entered, so the id stands in for an empty
  // one.
  return (
    <PurchaseEntry
      purchase={purchase}
      title={purchase.invoiceNumber || purchase.id}
      context={formatDayMonth(purchase.occurredAt)}
      action={cancel}
    />
  );
}
