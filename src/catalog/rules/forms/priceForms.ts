import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { mergeEdit } from "#src/lib/mergeEdit.ts";
import {
  centsToMenuPriceInput,
  isMenuItemPriceValid,
  menuPriceToCents,
  taxRateToBps,
} from "../menuNumbers.ts";

export interface BranchPriceRow {
  branchId: string;
  branchName: string;
  price: string;
  active: boolean;
}

export interface BranchPricesForm {
  prices: BranchPriceRow[];
}

interface Priced {
  priceCents: number;
  active: boolean;
}

/** One row per branch. A branch without a price of its own starts from the product's. */
export function branchPricesToForm(
  detail: { product: Priced; branchPrices: readonly (Priced & { branchId: string; branchName: string })[] },
  workspaceBranches: readonly { id: string; name: string }[],
): BranchPricesForm {
  const { product, branchPrices } = detail;
  const branches =
    workspaceBranches.length > 0
      ? workspaceBranches
      : branchPrices.map((price) => ({ id: price.branchId, name: price.branchName }));
  return {
    prices: branches.map((branch) => {
      const { priceCents, active } = branchPrices.find((price) => price.branchId === branch.id) ?? product;
      return {
        branchId: branch.id,
        branchName: branch.name,
        price: centsToMenuPriceInput(priceCents),
        active,
      };
    }),
  };
}

export function validateAdminCatalogBranchPricesForm({ prices }: BranchPricesForm) {
  const hasInvalidRow = prices.some((row) => isBlank(row.branchId) || !isMenuItemPriceValid(row.price));
  return formValidation({ prices: hasInvalidRow && "Captura precios por sucursal validos." });
}

/** What the user changed in each row, over the product's prices as they are now. */
export function mergeBranchPrices(
  shown: BranchPricesForm,
  edited: BranchPricesForm,
  current: BranchPricesForm,
): BranchPricesForm {
  const versionOf = ({ prices }: BranchPricesForm, row: BranchPriceRow) =>
    prices.find(({ branchId }) => branchId === row.branchId) ?? row;
  const prices = edited.prices.map((row) => mergeEdit(versionOf(shown, row), row, versionOf(current, row)));
  return { prices };
}

/** A save replaces the whole set, so the `stored` prices that have no row in the form travel back unchanged. */
export function branchPricesFormToInput(
  form: BranchPricesForm,
  stored: readonly (Priced & { branchId: string })[] = [],
) {
  const rows = form.prices.map((row) => ({ ...row, priceCents: menuPriceToCents(row.price) }));
  const withoutRow = stored.filter(({ branchId }) => !rows.some((row) => row.branchId === branchId));
  return {
    prices: [...rows, ...withoutRow].map(({ branchId, priceCents, active }) => ({
      branchId,
      priceCents,
      active,
    })),
  };
}

/** A blank field leaves that property of the selected products as it is. */
export interface BulkChangeForm {
  categoryId: string;
  price: string;
  taxRate: string;
}

export const EMPTY_BULK_CHANGE_FORM: BulkChangeForm = { categoryId: "", price: "", taxRate: "" };

/** Throws the message to show when a number is refused or nothing would change. */
export function bulkChangeFormToInput(form: BulkChangeForm, productIds: readonly string[]) {
  const changes = {
    ...(!isBlank(form.categoryId) && { categoryId: form.categoryId }),
    ...(!isBlank(form.price) && { priceCents: menuPriceToCents(form.price) }),
    ...(!isBlank(form.taxRate) && { taxRateBps: taxRateToBps(form.taxRate) }),
  };
  if (Object.keys(changes).length === 0)
    throw new Error("Captura al menos un cambio (categoría, precio o tasa).");
  return { productIds: [...productIds], ...changes };
}
