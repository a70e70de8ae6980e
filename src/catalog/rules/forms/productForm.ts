/*
 * Turns a stored product into a form of text fields, and a form into the body that saves it. A
 * form starts in newProductForm or productToForm, may be moved to another branch, and has to pass
 * validation before productFormToInput, which copies the branch, category and station without
 * checking them. Cents become pesos and tax basis points become a percentage on the way in, and
 * the reverse on the way out, so both directions must change together. The station and the
 * preparation area share one field, which is split again on sending.
 */
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { DEFAULT_PREP_MINUTES, DEFAULT_TAX_RATE_BPS } from "#src/store/rules/orderVocabulary.ts";
import type { AdminCatalogStation } from "../catalogStations.ts";
import {
  centsToMenuPriceInput,
  INVALID_PREP_TIME_MESSAGE,
  INVALID_TAX_RATE_MESSAGE,
  isMenuItemPriceValid,
  isPrepTimeValid,
  isTaxRateValid,
  menuPriceToCents,
  prepTimeMinutesToNumber,
  taxRateToBps,
} from "../menuNumbers.ts";
import { branchForNewRecord, type NewRecordContext } from "./categoryForm.ts";

/**
 * Numbers stay as typed text, so an unfinished or wrong entry survives until validation can report
 * it.
 */
export interface ProductForm {
  branchId: string;
  categoryId: string;
  name: string;
  publicName: string;
  price: string;
  /** The id of the preparation area, or "cashier" for a product that is not prepared. */
  stationRef: string;
  taxRate: string;
  prepTimeMinutes: string;
  /**
   * Empty when the product is in no variant group; it is sent as null.
   */
  variantGroupId: string;
  variantLabel: string;
  description: string;
  active: boolean;
}

/**
 * What is read and what is sent have these fields in common. Money is in cents and tax in
 * hundredths of a percent, so 850 is 8.5%.
 */
interface ProductFields {
  branchId: string;
  categoryId: string;
  name: string;
  publicName: string;
  priceCents: number;
  active: boolean;
  taxRateBps: number;
  prepTimeMinutes: number;
  variantGroupId: string | null;
  variantLabel: string;
}

/** The body that creates or replaces a product. */
export type AdminCatalogProductInput = ProductFields & { description: string } & (
    | { station: "cashier" }
    | { preparationAreaId: string }
  );

/**
 * The name, price and station start empty, so a new form cannot be valid until they are filled in.
 */
export function newProductForm(
  context: NewRecordContext & { categories: readonly { id: string; branchId: string }[] },
): ProductForm {
  const branchId = branchForNewRecord(context);
  // Without a branch, the first category of the whole list serves. With one, only its own
  // categories count, and if it has none the field stays empty for validation to refuse. A
  // category in the filter goes before either and is not checked against the branch.
  const firstCategory = context.categories.find((category) => !branchId || category.branchId === branchId);
  return {
    branchId,
    categoryId: context.filter.categoryId || (firstCategory?.id ?? ""),
    name: "",
    publicName: "",
    price: "",
    stationRef: "",
    taxRate: String(DEFAULT_TAX_RATE_BPS / 100),
    prepTimeMinutes: String(DEFAULT_PREP_MINUTES),
    variantGroupId: "",
    variantLabel: "",
    description: "",
    active: true,
  };
}

/** A category and a station belong to one branch, so neither follows the product to another. */
export function moveProductFormToBranch(
  form: ProductForm,
  branchId: string,
  categories: readonly { id: string; branchId: string }[],
): ProductForm {
  // Choosing the same branch again must not reset the category and the station.
  if (branchId === form.branchId) return form;
  // "cashier" survives the move because it is not the id of an area. The category becomes the
  // first of the new branch, or empty if there is none.
  return {
    ...form,
    branchId,
    categoryId: categories.find((category) => category.branchId === branchId)?.id ?? "",
    stationRef: form.stationRef === "cashier" ? "cashier" : "",
  };
}

export function productToForm(detail: {
  product: ProductFields & { station: AdminCatalogStation; preparationAreaId: string | null };
  preview: { customerDescription: string };
}): ProductForm {
  const { product, preview } = detail;
  // A prepared product without an area gets an empty station, which must be chosen before saving.
  // A preparation time of 0 is shown as the default, so saving the untouched form stores the
  // default.
  return {
    branchId: product.branchId,
    categoryId: product.categoryId,
    name: product.name,
    publicName: product.publicName,
    price: centsToMenuPriceInput(product.priceCents),
    stationRef: product.station === "cashier" ? "cashier" : (product.preparationAreaId ?? ""),
    taxRate: String(product.taxRateBps / 100),
    prepTimeMinutes: String(product.prepTimeMinutes || DEFAULT_PREP_MINUTES),
    variantGroupId: product.variantGroupId ?? "",
    variantLabel: product.variantLabel,
    description: preview.customerDescription,
    active: product.active,
  };
}

/**
 * Each entry is either false or the message to show. The public name, variant fields and
 * description may be blank and have no entry.
 */
export function validateAdminCatalogProductForm(form: ProductForm) {
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    categoryId: isBlank(form.categoryId) && "Selecciona una categoría.",
    name: isBlank(form.name) && "Captura el nombre del producto.",
    price: !isMenuItemPriceValid(form.price) && "Captura un precio igual o mayor a cero.",
    stationRef: isBlank(form.stationRef) && "Selecciona una estación.",
    taxRate: !isTaxRateValid(form.taxRate) && INVALID_TAX_RATE_MESSAGE,
    prepTimeMinutes: !isPrepTimeValid(form.prepTimeMinutes) && INVALID_PREP_TIME_MESSAGE,
  });
}

/** For a form that has passed validation. */
export function productFormToInput(form: ProductForm): AdminCatalogProductInput {
  // Trimmed first because it also stands in for a blank public name: " Agua " with " " gives
  // "Agua" for both.
  const name = form.name.trim();
  // The spread puts in exactly one of station and preparationAreaId, as the input type demands. A
  // tax text of "8.5" goes out as 850.
  return {
    branchId: form.branchId,
    categoryId: form.categoryId,
    name,
    publicName: form.publicName.trim() || name,
    priceCents: menuPriceToCents(form.price),
    ...(form.stationRef === "cashier" ? { station: "cashier" } : { preparationAreaId: form.stationRef }),
    active: form.active,
    taxRateBps: taxRateToBps(form.taxRate),
    prepTimeMinutes: prepTimeMinutesToNumber(form.prepTimeMinutes),
    variantGroupId: form.variantGroupId.trim() || null,
    variantLabel: form.variantLabel.trim(),
    description: form.description.trim(),
  };
}
