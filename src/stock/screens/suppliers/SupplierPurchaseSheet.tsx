/*
 * Registers a purchase received from one supplier, by filling the shared purchase sheet with this
 * screen's wording, articles and branch choice. The articles come from the directory's load; if
 * they are missing or failed, the sheet gets a `blocked` sentence. A successful save closes the
 * sheet and then refreshes the directory with a notice.
 */
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { receiveAdminSupplierPurchase } from "../../api/adminSuppliersClient.ts";
import { branchLabel } from "../../rules/stockTexts.ts";
import type { AdminSupplier } from "../../rules/suppliers/adminSupplierRecords.ts";
import {
  atBranch,
  newPurchaseForm,
  purchaseFormToInput,
  type SupplierPurchaseForm,
} from "../../rules/suppliers/purchaseForm.ts";
import type { PurchaseWording } from "../purchases/PurchaseFields.tsx";
import { PurchaseSheet } from "../purchases/PurchaseSheet.tsx";
import { purchaseNotice } from "../purchases/usePurchaseHistory.ts";
import type { Suppliers } from "./useSuppliers.ts";

const WORDING: PurchaseWording = {
  invoicePlaceholder: "Folio",
  lineTitle: "Ingrediente",
  // An article named "Tomate" with the unit code "kg" reads "Tomate (kg)".
  articleLabel: ({ name, unit_code }) => `${name} (${unit_code})`,
  quantity: { label: "Cantidad", placeholder: "0" },
  unitCost: { label: "Costo unit." },
  removeLabel: "Quitar partida",
  hidesLastRemove: true,
  keepsTypedCost: true,
};

/**
 * Used while the directory has no loaded data. It has the shape of a loaded list, so the code
 * below reads `items` and `error` the same way in both cases.
 */
const NO_ARTICLES = { items: [], error: "No se pudo cargar el inventario." };

interface SupplierPurchaseSheetProps {
  directory: Suppliers;
  supplier: AdminSupplier;
  onClose(): void;
}

export function SupplierPurchaseSheet({ directory, supplier, onClose }: SupplierPurchaseSheetProps) {
  const { api, branches, session } = directory.admin;
  // The form starts at the branch of the session, or at "" when there is none.
  const form = useForm(() => newPurchaseForm(session?.branchId ?? "", supplier));
  const { branchId } = form.values;
  const articles = directory.load.data?.articles ?? NO_ARTICLES;
  // Without an error this stays null. Otherwise the reason comes first, then the consequence.
  const blocked = articles.error && `${articles.error} No puedes registrar la compra hasta recargarlo.`;
  // Both conditions are needed: a supplier tied to a branch fixes the purchase there, even for
  // someone who may choose.
  const choosesBranch = directory.choosesBranch && supplier.branchId === null;

  // A refused request throws before `onClose`, which leaves the sheet and what was typed in place.
  async function save(values: SupplierPurchaseForm): Promise<void> {
    const purchase = await receiveAdminSupplierPurchase(purchaseFormToInput(values), api);
    onClose();
    void directory.changed(purchaseNotice(purchase, "registrada"));
  }

  function close(): void {
    onClose();
    // What failed may have been booked all the same, and the history must show it.
    if (form.error) void directory.history.reload();
  }

  // The chips' `onChange` must come after the spread, because it replaces the one from
  // `form.choice`. It patches the form with what `atBranch` makes of the chosen branch and the
  // article list, not just the id.
  return (
    <PurchaseSheet
      icon="bag"
      title="Registrar compra"
      subtitle={supplier.name}
      submitLabel="Registrar"
      form={form}
      articles={articles.items}
      wording={WORDING}
      blocked={blocked}
      save={save}
      onClose={close}
    >
      <ChoiceChips
        label="Sucursal"
        options={
          choosesBranch
            ? optionsFromNamed(branches)
            : [{ value: branchId, label: branchLabel(branches, branchId) }]
        }
        {...form.choice("branchId")}
        disabled={!choosesBranch}
        onChange={(chosen) => form.patch(atBranch(form.values, chosen, articles.items))}
      />
    </PurchaseSheet>
  );
}
