/*
 * Creates a product, or edits one when `edited` is given, with the same form for both. The
 * starting values come from the edited product, or from the current filter, branches and
 * categories. On save, a new product is sent straight from the form's values, while an existing
 * one is read again first and the form is applied to that fresh copy. PlacementFields keeps branch
 * and category in step, and SizeFields holds the two texts that tie sizes of one dish together.
 */
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import { YesNoField } from "#src/ui/fields/YesNoField.tsx";
import { type Form, useForm } from "#src/ui/hooks/useForm.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { listAdminCategories } from "../../api/catalogListing.ts";
import {
  createAdminCatalogProduct,
  getAdminCatalogProductDetail,
  updateAdminCatalogProduct,
} from "../../api/productsClient.ts";
import type { AdminCatalogCategory, AdminCatalogProduct } from "../../rules/catalogRecords.ts";
import {
  moveProductFormToBranch,
  newProductForm,
  type ProductForm,
  productFormToInput,
  productToForm,
  validateAdminCatalogProductForm,
} from "../../rules/forms/productForm.ts";
import type { EditedProduct, MenuAdmin } from "../useMenuAdmin.ts";
import { StationField } from "./StationField.tsx";

export function ProductSheet({ menu, edited }: { menu: MenuAdmin; edited?: EditedProduct }) {
  const { api, branches } = menu.admin;
  // The view lists one branch's alone, and the product may go to another.
  const every = useLoad(() => listAdminCategories(api), [], { onFocus: false }).data;
  // The view's own categories serve as long as the full list has not arrived, so the sheet can
  // open at once.
  const categories = every ?? menu.categories;
  // The starting values are passed as a function, which picks between the two modes.
  const form = useForm(
    () => (edited ? productToForm(edited) : newProductForm({ filter: menu.filter, branches, categories })),
    { changeClearsAll: true },
  );

  // Works on a fresh reading because the product may have changed since the sheet opened. If that
  // read fails, it throws and no update is sent.
  async function update(productId: string): Promise<AdminCatalogProduct> {
    const current = productToForm(await getAdminCatalogProductDetail(productId, api));
    // Takes the edits from the form itself, not from the values handed to save.
    return updateAdminCatalogProduct(productId, productFormToInput(form.appliedTo(current)), api);
  }

  async function save(values: ProductForm): Promise<void> {
    // Both branches return the stored product, so the message names it as the server has it:
    // "Producto Taco al pastor actualizado." after an edit, "creado" after a creation.
    const { name } = edited
      ? await update(edited.product.id)
      : await createAdminCatalogProduct(productFormToInput(values), api);
    menu.sheetSaved(`Producto ${name} ${edited ? "actualizado" : "creado"}.`);
  }

  return (
    <FormSheet
      title={edited ? "Editar producto" : "Nuevo producto"}
      maxWidth={560}
      dismissable={false}
      {...form.sheet({ validate: validateAdminCatalogProductForm, save })}
      onClose={menu.closeSheet}
    >
      <PlacementFields branches={branches} categories={categories} form={form} />
      <TextField label="Nombre POS" placeholder="Taco al pastor" autoFocus {...form.text("name")} />
      <TextField label="Nombre publico" placeholder="Opcional" {...form.text("publicName")} />
      <Row equal align="start">
        <AmountField label="Precio" placeholder="145.00" {...form.text("price")} />
        <TextField label="IVA %" inputMode="decimal" placeholder="16" {...form.text("taxRate")} />
      </Row>
      <StationField branchId={form.values.branchId} api={api} {...form.choice("stationRef")} />
      <TextField
        label="Descripción publica"
        placeholder="Se muestra en la tienda en línea y plataformas"
        multiline
        maxLength={500}
        {...form.text("description")}
      />
      <TextField
        label="Preparación min."
        inputMode="numeric"
        placeholder="12"
        {...form.text("prepTimeMinutes")}
      />
      <SizeFields form={form} />
      <YesNoField label="Disponible" {...form.choice("active")} />
    </FormSheet>
  );
}

interface PlacementFieldsProps {
  branches: MenuAdmin["admin"]["branches"];
  /**
   * May span several branches; the chips filter it down to the branch chosen in the form. With
   * "centro" chosen, a category whose branchId is "roma" is not offered.
   */
  categories: readonly AdminCatalogCategory[];
  form: Form<ProductForm>;
}

/**
 * A change of branch goes through moveProductFormToBranch and is applied as one patch, because the
 * category choices depend on the branch and the old one may not exist there.
 */
function PlacementFields({ branches, categories, form }: PlacementFieldsProps) {
  const { values } = form;
  return (
    <>
      <Field label="Sucursal" error={form.errors.branchId}>
        <BranchSelector
          branches={branches}
          selectedBranchId={values.branchId}
          onChange={(branchId) => form.patch(moveProductFormToBranch(values, branchId, categories))}
        />
      </Field>
      <ChoiceChips
        label="Categoría"
        emptyLabel="Sin categorías."
        options={optionsFromNamed(categories.filter(({ branchId }) => branchId === values.branchId))}
        {...form.choice("categoryId")}
      />
    </>
  );
}

/**
 * Products become sizes of one dish by sharing the group text exactly. Two products with the group
 * "pozole" and the labels "Chico" and "Grande" are two sizes of it; with no group, a product has
 * no variants.
 */
function SizeFields({ form }: { form: Form<ProductForm> }) {
  return (
    <>
      <TextField
        label="Grupo de tamaños"
        placeholder="pozole"
        hint="Mismo identificador en los productos que son tamaños del mismo platillo. Vacío = sin variantes."
        autoCapitalize="none"
        maxLength={120}
        {...form.text("variantGroupId")}
      />
      <TextField
        label="Etiqueta del tamaño"
        placeholder="Grande"
        maxLength={60}
        {...form.text("variantLabel")}
      />
    </>
  );
}
