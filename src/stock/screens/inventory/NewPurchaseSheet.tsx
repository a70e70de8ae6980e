/*
 * Registers a purchase received from a supplier by giving the shared PurchaseSheet this screen's
 * wording, articles and choices. The form starts from the default branch and the first supplier.
 * Supplier and branch are tied: a supplier may fix the branch, and a change of either passes the
 * form through atBranch together with the purchasable articles. A successful save reports through
 * onSaved, which closes the sheet and reloads the lists.
 */
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { receiveAdminSupplierPurchase } from "../../api/adminSuppliersClient.ts";
import { getSupplierPurchaseBranchId } from "../../rules/suppliers/adminSupplierRules.ts";
import {
  atBranch,
  newPurchaseForm,
  purchaseFormToInput,
  type SupplierPurchaseForm,
} from "../../rules/suppliers/purchaseForm.ts";
import type { PurchaseWording } from "../purchases/PurchaseFields.tsx";
import { PurchaseSheet } from "../purchases/PurchaseSheet.tsx";
import { purchaseNotice } from "../purchases/usePurchaseHistory.ts";
import type { Inventory } from "./useInventory.ts";

const WORDING: PurchaseWording = {
  invoicePlaceholder: "Opcional",
  lineTitle: "Partida",
  articleLabel: ({ name }) => name,
  quantity: { placeholder: "Cantidad" },
  unitCost: { placeholder: "Costo" },
  removeLabel: "Quitar",
};

interface NewPurchaseSheetProps {
  inventory: Inventory;
  onSaved(notice: string): void;
  onClose(): void;
}

export function NewPurchaseSheet({ inventory, onSaved, onClose }: NewPurchaseSheetProps) {
  const { admin, branches, suppliers, purchaseArticles: articles } = inventory;
  const form = useForm(() => newPurchaseForm(inventory.defaultBranchId, suppliers[0]));
  const supplierOf = (supplierId: string) => suppliers.find(({ id }) => id === supplierId);
  // Null errors are filtered out, so the text is empty when both lists loaded, and blocked is then
  // empty too. Otherwise the errors are joined by a space and followed by the advice to reload.
  const loadErrors = [inventory.suppliersError, inventory.purchaseArticlesError].filter(Boolean).join(" ");
  const blocked = loadErrors && `${loadErrors} Recarga antes de registrar compras.`;

  // Say the default branch is A and the current supplier forces B. Changing to a supplier whose
  // branchId is null then starts from A, not B; had the earlier supplier forced nothing, the
  // branch in the form would be the starting point. form.values still holds the earlier supplier
  // here, so it has to be read before the patch.
  function chooseSupplier(supplierId: string): void {
    // A branch that only the supplier before had asked for is nobody's choice.
    const wasForced = Boolean(supplierOf(form.values.supplierId)?.branchId);
    const branchId = getSupplierPurchaseBranchId(
      wasForced ? inventory.defaultBranchId : form.values.branchId,
      supplierOf(supplierId)?.branchId ?? null,
    );
    form.patch({ supplierId, ...atBranch(form.values, branchId, articles) });
  }

  // The invoice number is optional: an empty one is sent as undefined, not as an empty string.
  async function save(values: SupplierPurchaseForm): Promise<void> {
    const input = purchaseFormToInput(values);
    const body = { ...input, invoiceNumber: input.invoiceNumber || undefined };
    onSaved(purchaseNotice(await receiveAdminSupplierPurchase(body, admin.api), "registrada"));
  }

  // The branch can be changed only if the chosen supplier is found and its branchId is null; with
  // no supplier the ?. gives undefined, which locks it too. Both onChange props must follow the
  // spread of form.choice, or a handler from the spread would win and atBranch would be skipped.
  return (
    <PurchaseSheet
      title="Nueva compra"
      dismissable={false}
      cancelLabel="Cerrar"
      submitLabel="Recibir compra"
      savingLabel="Guardando..."
      form={form}
      articles={articles}
      wording={WORDING}
      blocked={blocked}
      save={save}
      // What failed may have been booked all the same, and the list must show it.
      onClose={() => (form.error ? onSaved("") : onClose())}
    >
      <ChoiceChips
        label="Proveedor"
        options={optionsFromNamed(suppliers)}
        {...form.choice("supplierId")}
        onChange={chooseSupplier}
      />
      <ChoiceChips
        label="Sucursal"
        options={optionsFromNamed(branches)}
        {...form.choice("branchId")}
        disabled={supplierOf(form.values.supplierId)?.branchId !== null}
        onChange={(branchId) => form.patch(atBranch(form.values, branchId, articles))}
      />
    </PurchaseSheet>
  );
}
