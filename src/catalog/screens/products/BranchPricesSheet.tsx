/*
 * Edits one product's price and active flag in each branch. BranchPricesSheet first reads the
 * product's detail and shows a loading panel until that read ends, well or badly; then PricesForm
 * mounts, with its starting rows built from the result. An edit travels from a PriceRow back into
 * the form as a whole new row. Saving reads the detail a second time, merges the edits with it and
 * sends the outcome, so the rows first shown have to be kept until then.
 */
import { useEffect, useState } from "react";
import { requestErrorText } from "#src/store/api/errors.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { AmountField } from "#src/ui/fields/TextField.tsx";
import { YesNoField } from "#src/ui/fields/YesNoField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { replaceAdminCatalogBranchPrices } from "../../api/productSetsClient.ts";
import { getAdminCatalogProductDetail } from "../../api/productsClient.ts";
import type { AdminCatalogProduct, AdminCatalogProductDetail } from "../../rules/catalogRecords.ts";
import {
  type BranchPriceRow,
  type BranchPricesForm,
  branchPricesFormToInput,
  branchPricesToForm,
  mergeBranchPrices,
  validateAdminCatalogBranchPricesForm,
} from "../../rules/forms/priceForms.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";

const TITLE = "Precios por sucursal";

interface ShownPrices extends Pick<AdminCatalogProductDetail, "product" | "branchPrices"> {
  /**
   * Set when the detail could not be read; branchPrices is then empty, and the form still opens.
   */
  readError?: string;
}

interface BranchPricesSheetProps {
  menu: MenuAdmin;
  product: AdminCatalogProduct;
}

export function BranchPricesSheet({ menu, product }: BranchPricesSheetProps) {
  /** Without its stored prices, the product's own stands in every row: a save reads them anyway. */
  const load = (): Promise<ShownPrices> =>
    getAdminCatalogProductDetail(product.id, menu.admin.api).catch((error) => ({
      product,
      branchPrices: [],
      readError: requestErrorText(error),
    }));
  const { data } = useLoad(load, [product.id], { onFocus: false });
  // PricesForm fixes its starting rows as it mounts, so it must not mount before there is data.
  if (data) return <PricesForm menu={menu} detail={data} />;
  return (
    <AdaptiveSheet dismissable={false} accessibilityLabel={TITLE} onClose={menu.closeSheet}>
      <LoadingPanel compact title={`Cargando precios de ${product.name}`} />
    </AdaptiveSheet>
  );
}

function PricesForm({ menu, detail }: { menu: MenuAdmin; detail: ShownPrices }) {
  const { product, readError } = detail;
  const { api, branches } = menu.admin;
  // Kept in state so that later renders do not rebuild it: save passes these rows to the merge as
  // what the user started from.
  const [shown] = useState(() => branchPricesToForm(detail, branches));
  const form = useForm(shown, { changeClearsAll: true });
  const { setError } = form;
  useEffect(() => setError(readError ?? null), [setError, readError]);
  const { prices } = form.values;

  async function save(values: BranchPricesForm): Promise<void> {
    // The stored prices may have changed since the sheet opened, or may never have been read. If
    // this read fails, it throws here and nothing is written.
    const current = await getAdminCatalogProductDetail(product.id, api);
    const merged = mergeBranchPrices(shown, values, branchPricesToForm(current, branches));
    const body = branchPricesFormToInput(merged, current.branchPrices);
    await replaceAdminCatalogBranchPrices(product.id, body, api);
    menu.sheetSaved("Precios por sucursal actualizados.");
  }

  return (
    <FormSheet
      title={TITLE}
      subtitle={product.name}
      dismissable={false}
      {...form.sheet({ validate: validateAdminCatalogBranchPricesForm, save })}
      onClose={menu.closeSheet}
    >
      {form.errors.prices && (
        <Text role="alert" size={12} weight={600} color="danger">
          {form.errors.prices}
        </Text>
      )}
      {prices.map((row, position) => (
        <PriceRow
          key={row.branchId}
          row={row}
          onChange={(next) => form.set("prices", prices.with(position, next))}
        />
      ))}
    </FormSheet>
  );
}

/**
 * Keeps no state: an edit hands back a copy of the row with one field replaced, and the parent
 * puts it in place with prices.with, which copies the array. With three rows, editing the second
 * gives a new array whose first and third rows are the same objects as before.
 */
function PriceRow({ row, onChange }: { row: BranchPriceRow; onChange(row: BranchPriceRow): void }) {
  return (
    <Card>
      <Row equal gap={16} align="end">
        <AmountField
          label={row.branchName}
          placeholder="145.00"
          value={row.price}
          onChangeText={(price) => onChange({ ...row, price })}
        />
        <YesNoField label="Activo" value={row.active} onChange={(active) => onChange({ ...row, active })} />
      </Row>
    </Card>
  );
}
