/*
 * Replaces, one part at a time, what a product has beyond its basic row: allergens, ingredients,
 * branch prices and picture. Each request carries the complete new value of its part, not a
 * difference. The product is found first, the input is read next, and changeProduct then stores
 * the result and renews the update time. Branch prices reach furthest, as they also change the
 * rows of other products.
 */
import type { AdminCatalogMedia } from "#src/catalog/rules/catalogRecords.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { requireBranch } from "../access/callers.ts";
import { badRequest } from "../http/errors.ts";
import {
  anyText,
  flag,
  integer,
  type Json,
  number,
  objectList,
  readBody,
  text,
  textList,
} from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";
import { readUploadedImage, storeMedia } from "../routes/media.ts";
import { requireArticle } from "../stock/stockState.ts";
import { CATALOG, integerWithin, requireProduct } from "./catalogInput.ts";
import { namesakeAt, presentAllergens, presentBranchPrices } from "./catalogReplies.ts";
import { changeProduct } from "./productChanges.ts";
import { NO_MEDIA } from "./productExtras.ts";

const PRODUCT = `${CATALOG}/productos/:id`;
/**
 * Two mebibytes: 2 × 1024 × 1024.
 */
const MAX_IMAGE_BYTES = 2_097_152;

export const productExtrasRoutes = createRoutes();

productExtrasRoutes.put(`${PRODUCT}/alergenos`, async (c) => {
  const { organization, product } = requireProduct(c);
  changeProduct(organization, product, {}, { allergenIds: textList(await readBody(c), "allergenIds") });
  return c.json(presentAllergens(organization, product));
});

productExtrasRoutes.put(`${PRODUCT}/ingredientes`, async (c) => {
  const { organization, product } = requireProduct(c);
  // All lines are read before the product changes, so one bad line keeps the old recipe. Lines get
  // new ids on each save, and an id from an earlier reply is then no longer found.
  const ingredients = objectList(await readBody(c), "ingredients").map((line) =>
    readIngredientLine(organization, line),
  );
  changeProduct(organization, product, {}, { ingredients });
  return c.json(ingredients);
});

productExtrasRoutes.put(`${PRODUCT}/precios-sucursal`, async (c) => {
  const caller = requireProduct(c);
  const { organization, product } = caller;
  const prices = objectList(await readBody(c), "prices").map((price) => ({
    branchId: requireBranch(caller, text(price, "branchId")).id,
    priceCents: integerWithin(price, "priceCents", 0),
    active: flag(price, "active"),
  }));
  // The product's own branch is split off because its price lives in the row. If the request
  // leaves that branch out, the empty changes keep the current price and availability.
  const own = prices.find(({ branchId }) => branchId === product.branchId);
  const branchPrices = prices.filter((price) => price !== own);
  changeProduct(organization, product, own ? { price: own.priceCents, active: own.active } : {}, {
    branchPrices,
  });
  // Each other branch's price also goes to the dish of the same name there. A branch without one
  // just keeps the stored price, which later replies fall back on.
  for (const { branchId, priceCents: price, active } of branchPrices) {
    const namesake = namesakeAt(organization, product, branchId);
    if (namesake) changeProduct(organization, namesake, { price, active });
  }
  return c.json(presentBranchPrices(organization, product));
});

productExtrasRoutes.put(`${PRODUCT}/media`, (c) =>
  replaceMedia(c, async () => {
    const body = await readBody(c);
    // A picture given by address has no stored file behind it, so key, type and size keep their
    // empty values.
    return { ...NO_MEDIA, imageUrl: text(body, "imageUrl"), altText: anyText(body, "altText") };
  }),
);

productExtrasRoutes.post(`${PRODUCT}/imagen`, (c) =>
  replaceMedia(c, async () => {
    const file = await readUploadedImage(c, "file", MAX_IMAGE_BYTES);
    // Read before the file is stored, so that a failure here leaves no picture behind without a
    // product.
    const altText = anyText(await c.req.parseBody(), "altText");
    const imageUrl = await storeMedia(c, file);
    // The key is the path of the address, without its host. The address must be absolute, as the
    // URL constructor throws on a bare path.
    return {
      imageUrl,
      altText,
      objectKey: new URL(imageUrl).pathname,
      mimeType: file.type,
      fileBytes: file.size,
    };
  }),
);

productExtrasRoutes.delete(`${PRODUCT}/imagen`, (c) => replaceMedia(c, async () => NO_MEDIA));

/**
 * The product is looked up before readMedia runs, so an upload for an unknown product stores no
 * file. The media object is replaced as a whole, which leaves the shared NO_MEDIA untouched.
 */
async function replaceMedia(c: RouteContext, readMedia: () => Promise<AdminCatalogMedia>) {
  const { organization, product } = requireProduct(c);
  const media = await readMedia();
  changeProduct(organization, product, {}, { media });
  return c.json(media);
}

function readIngredientLine(organization: Organization, line: Json) {
  // The article must exist, and its name is copied into the line. Unit and cost come from the
  // request, not from the article.
  const article = requireArticle(organization, text(line, "ingredientId"));
  const quantity = number(line, "quantity");
  if (quantity <= 0) throw badRequest("La cantidad debe ser mayor a cero.");
  return {
    id: createLocalId("line"),
    ingredientId: article.id,
    ingredientName: article.name,
    quantity,
    unit: text(line, "unit"),
    unitCostCents: number(line, "unitCostCents"),
    sortOrder: integer(line, "sortOrder"),
  };
}
