/*
 * Wraps the purchase fields in a form sheet that validates and saves, or refuses to submit while a
 * blocking reason is given. The caller owns the form and the saving; other sheet props pass
 * straight through.
 */
import type { ComponentProps, ReactNode } from "react";
import { Notice } from "#src/ui/display/Notice.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import {
  type SupplierPurchaseForm,
  validateSupplierPurchaseForm,
} from "../../rules/suppliers/purchaseForm.ts";
import { PurchaseFields, type PurchaseFieldsProps } from "./PurchaseFields.tsx";

/**
 * `onSubmit` is left out of the sheet's props because this component builds its own from
 * `blocked`, the validation and `save`.
 */
interface PurchaseSheetProps extends PurchaseFieldsProps, Omit<ComponentProps<typeof FormSheet>, "onSubmit"> {
  /** Why no purchase can be received until the screen has been reloaded. */
  blocked: string | null;
  /** The choices that come before the invoice. */
  children: ReactNode;
  save(values: SupplierPurchaseForm): Promise<void>;
}

export function PurchaseSheet({
  form,
  articles,
  wording,
  blocked,
  save,
  children,
  ...sheet
}: PurchaseSheetProps) {
  // The block is tested first, so neither validation nor `save` is reached while there is a
  // reason. The submit button is disabled as well, but this handler doesn't rely on that.
  const submit = () =>
    blocked ? form.setError(blocked) : form.submit({ validate: validateSupplierPurchaseForm, save });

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
