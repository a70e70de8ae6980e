import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import { YesNoField } from "#src/ui/fields/YesNoField.tsx";
import { type Form, useForm } from "#src/ui/hooks/useForm.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { createAdminCatalogProduct, updateAdminCatalogProduct } from "../../api/productsClient.ts";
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
  const { filter, categories } = menu;
  const { api, branches } = menu.admin;
  const form = useForm(
    () => (edited ? productToForm(edited) : newProductForm({ filter, branches, categories })),
    { changeClearsAll: true },
  );

  async function save(values: ProductForm): Promise<void> {
    const body = productFormToInput(values);
    const { name } = edited
      ? await updateAdminCatalogProduct(edited.product.id, body, api)
      : await createAdminCatalogProduct(body, api);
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
      <PlacementFields menu={menu} form={form} />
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

function PlacementFields({ menu, form }: { menu: MenuAdmin; form: Form<ProductForm> }) {
  const { values } = form;
  return (
    <>
      <Field label="Sucursal" error={form.errors.branchId}>
        <BranchSelector
          branches={menu.admin.branches}
          selectedBranchId={values.branchId}
          onChange={(branchId) => form.patch(moveProductFormToBranch(values, branchId, menu.categories))}
        />
      </Field>
      <ChoiceChips
        label="Categoría"
        emptyLabel="Sin categorías."
        options={optionsFromNamed(menu.categories.filter(({ branchId }) => branchId === values.branchId))}
        {...form.choice("categoryId")}
      />
    </>
  );
}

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
