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
import type { AdminCatalogBranchPrice, AdminCatalogProduct } from "../../rules/catalogRecords.ts";
import {
  type BranchPriceRow,
  type BranchPricesForm,
  branchPricesFormToInput,
  branchPricesToForm,
  validateAdminCatalogBranchPricesForm,
} from "../../rules/forms/priceForms.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";

const TITLE = "Precios por sucursal";

interface BranchPricesSheetProps {
  menu: MenuAdmin;
  product: AdminCatalogProduct;
}

export function BranchPricesSheet({ menu, product }: BranchPricesSheetProps) {
  const { state } = useLoad(() => getAdminCatalogProductDetail(product.id, menu.admin.api), [product.id], {
    onFocus: false,
  });
  const sheet = { dismissable: false, onClose: menu.closeSheet };

  if (state.status === "loading") {
    return (
      <AdaptiveSheet {...sheet} accessibilityLabel={TITLE}>
        <LoadingPanel compact title={`Cargando precios de ${product.name}`} />
      </AdaptiveSheet>
    );
  }
  if (state.status === "error") {
    // A save replaces every stored price, so nothing may be saved without having seen them.
    return (
      <FormSheet
        {...sheet}
        title={TITLE}
        subtitle={product.name}
        error={state.error}
        submitDisabled
        onSubmit={() => {}}
      />
    );
  }
  return <PricesForm menu={menu} product={product} stored={state.data.branchPrices} />;
}

function PricesForm({
  menu,
  product,
  stored,
}: BranchPricesSheetProps & { stored: AdminCatalogBranchPrice[] }) {
  const { api, branches } = menu.admin;
  const form = useForm(() => branchPricesToForm({ product, branchPrices: stored }, branches), {
    changeClearsAll: true,
  });
  const { prices } = form.values;

  async function save(values: BranchPricesForm): Promise<void> {
    await replaceAdminCatalogBranchPrices(product.id, branchPricesFormToInput(values, stored), api);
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
