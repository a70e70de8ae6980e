import type { ComponentProps, ReactNode } from "react";
import type { AdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { listAdminSupplierPurchaseIngredients } from "../../api/adminSuppliersClient.ts";
import {
  findRepackagedArticle,
  purchaseUnitOf,
  type SupplierPurchaseForm,
  validateSupplierPurchaseForm,
} from "../../rules/suppliers/purchaseForm.ts";
import { PurchaseFields, type PurchaseFieldsProps } from "./PurchaseFields.tsx";

interface PurchaseSheetProps extends PurchaseFieldsProps, Omit<ComponentProps<typeof FormSheet>, "onSubmit"> {
  /** Where the articles come from. */
  screen: { admin: Admin; load: Pick<AdminLoad<unknown>, "reload"> };
  /** Why no purchase can be received until the screen has been reloaded. */
  blocked: string | null;
  /** The choices that come before the invoice. */
  children: ReactNode;
  save(values: SupplierPurchaseForm): Promise<void>;
}

export function PurchaseSheet({
  screen: { admin, load },
  form,
  articles,
  wording,
  blocked,
  save,
  children,
  ...sheet
}: PurchaseSheetProps) {
  async function receive(values: SupplierPurchaseForm): Promise<void> {
    const current = await listAdminSupplierPurchaseIngredients(admin.api);
    const repackaged = findRepackagedArticle(values.items, articles, current.items);
    if (!repackaged) return save(values);
    void load.reload();
    const unit = purchaseUnitOf(repackaged);
    throw new Error(`${repackaged.name} ahora se compra por ${unit}. Revisa su cantidad y su costo.`);
  }

  const submit = () =>
    blocked ? form.setError(blocked) : form.submit({ validate: validateSupplierPurchaseForm, save: receive });

  return (
    <FormSheet
      {...sheet}
      maxWidth={680}
      submitDisabled={Boolean(blocked)}
      saving={form.saving}
      error={form.error}
      onSubmit={submit}
    >
      {children}
      <PurchaseFields form={form} articles={articles} wording={wording} />
      <Notice tone="danger">{blocked}</Notice>
    </FormSheet>
  );
}
