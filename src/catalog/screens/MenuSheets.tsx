import { AdvancedProductSheet } from "./advanced/AdvancedProductSheet.tsx";
import { CategorySheet } from "./categories/CategorySheet.tsx";
import { BranchPricesSheet } from "./products/BranchPricesSheet.tsx";
import { BulkEditSheet } from "./products/BulkEditSheet.tsx";
import { ProductSheet } from "./products/ProductSheet.tsx";
import type { MenuAdmin } from "./useMenuAdmin.ts";

export function MenuSheets({ menu }: { menu: MenuAdmin }) {
  const { sheet } = menu;
  return (
    <>
      {sheet?.kind === "category" && <CategorySheet menu={menu} category={sheet.category} />}
      {sheet?.kind === "product" && <ProductSheet menu={menu} edited={sheet.edited} />}
      {sheet?.kind === "prices" && <BranchPricesSheet menu={menu} product={sheet.product} />}
      {sheet?.kind === "bulk" && <BulkEditSheet menu={menu} />}
      <AdvancedProductSheet
        visible={sheet?.kind === "advanced"}
        product={sheet?.kind === "advanced" ? sheet.product : null}
        catalogProducts={menu.products}
        requestPinSession={menu.admin.api.requestPinSession}
        onClose={menu.closeSheet}
        onUpdated={menu.saved}
      />
    </>
  );
}
