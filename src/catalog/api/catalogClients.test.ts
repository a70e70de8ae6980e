/*
 * Checks the catalogue clients from three sides: the requests they send, the replies they accept
 * or refuse, and their effect on a demo server. Tests of replies put a canned body in place of the
 * server's answer, often a sound reply with one part changed. The others go through the server and
 * read its request log or its published records.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { DEMO, DEMO_STAFF, demoId } from "#dev/demo/demoRestaurant.ts";
import { productExtras } from "#dev/server/catalog/productExtras.ts";
import type { StandInServer } from "#dev/server/standInServer.ts";
import { cannedFetch } from "#dev/testing/cannedFetch.ts";
import { startDemoServer } from "#dev/testing/syncedDevices.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getAdminCategory, listAdminCatalog } from "./catalogListing.ts";
import {
  deleteAdminCatalogCategory,
  reorderAdminCatalogCategories,
  updateAdminCatalogCategory,
} from "./categoriesClient.ts";
import { listAdminMenuItemCosts, readWholeMenuCosts } from "./menuCostingClient.ts";
import { replaceAdminCatalogProductAllergens } from "./productSetsClient.ts";
import {
  deleteAdminCatalogProduct,
  duplicateAdminCatalogProduct,
  getAdminCatalogProductDetail,
  reorderAdminCatalogProducts,
} from "./productsClient.ts";

const INVALID = "El backend devolvio una respuesta invalida.";
const { organizationId, branchId } = DEMO;
const GRINGA = demoId("item", "Gringa");

let server: StandInServer;

// Each test gets a new server and a session of its owner, so edits, faults and logged requests
// don't carry over.
beforeEach(async () => {
  server = await startDemoServer();
  setCurrentBackendSession(server.issueSession({ organizationId, userId: DEMO_STAFF.owner.id }));
});

/**
 * Client options that answer with status 200 and this body, whatever is asked, so that only the
 * reading of the reply is put to the test.
 */
const answering = (body?: unknown) => ({ fetchImpl: cannedFetch(200, body) });

describe("requests", () => {
  it("send only the parameters that are set, and keep an id inside its segment", async () => {
    await listAdminCatalog();
    // The blank sort, the empty category and page 0 drop out of the query, while the search loses
    // its outer blanks and is encoded.
    await listAdminCatalog({
      params: { sort: " ", pageSize: 50, page: 0, search: " taco & más ", categoryId: "" },
    });
    await listAdminMenuItemCosts({ branchId, search: "  " });
    // One category is picked from the full list of categories, hence the logged request for a page
    // of a single product.
    await getAdminCategory(demoId("category", "Tacos"), {});
    // The slash and the blank must be escaped, or the id would spread over two segments of the
    // path. The server refuses the id, but the request is logged all the same.
    await expect(deleteAdminCatalogProduct("a/b c", {})).rejects.toThrow("El producto no existe.");

    expect(server.requests).toEqual([
      "GET /v1/admin/catalogo",
      "GET /v1/admin/catalogo?search=taco+%26+m%C3%A1s&pageSize=50",
      `GET /v1/admin/costeo/menu?branchId=${branchId}&pageSize=200`,
      "GET /v1/admin/catalogo?status=all&pageSize=1",
      "DELETE /v1/admin/catalogo/productos/a%2Fb%20c",
    ]);
  });
});

describe("replies", () => {
  // In the first two rows the id is wrong as well, yet the message is about the station. An
  // unknown text and a value that is no text get different messages.
  it.each([
    [{ product: { station: "grill", id: 1 } }, "El backend devolvio una estacion invalida."],
    [{ product: { station: 1, id: 1 } }, "Respuesta invalida: station."],
    [{ product: { priceCents: "85" } }, "Respuesta invalida: priceCents."],
    [{ allergens: [{ source: "guess" }] }, "El backend devolvio un alergeno invalido."],
    [{ modifierGroups: [null] }, INVALID],
    [{ media: null }, INVALID],
  ])("a detail spoiled by %j is refused", async (fault, message) => {
    const sound = await getAdminCatalogProductDetail(GRINGA, {});
    // A fault in `product` is merged into the sound product field by field; other faults replace
    // their whole part. Where the row has no product, spreading `false` adds nothing.
    const spoiled = {
      ...sound,
      ...fault,
      product: { ...sound.product, ...("product" in fault && fault.product) },
    };

    await expect(getAdminCatalogProductDetail(GRINGA, answering(spoiled))).rejects.toThrow(message);
  });

  it("what a detail or a costing may omit takes its default", async () => {
    const { product, preview } = await getAdminCatalogProductDetail(GRINGA, {});
    // A value of the wrong type, such as the area 5, falls back just as an absent one does, since
    // these fields have lenient readers.
    const bare = { ...product, preparationAreaId: 5, variantLabel: undefined, variantSortOrder: null };
    const detail = { product: bare, preview, media: { imageUrl: "", altText: "" } };
    // Numbers and flags sent as text are not converted: "1" becomes 0 and "true" becomes false.
    const cost = {
      menuItemId: GRINGA,
      branchId,
      name: "Gringa",
      unitCost: "1",
      belowMarginThreshold: "true",
    };

    expect(await getAdminCatalogProductDetail(GRINGA, answering(detail))).toMatchObject({
      product: { preparationAreaId: null, variantLabel: "", variantSortOrder: 0 },
      comboGroups: [],
      media: { objectKey: "", fileBytes: 0 },
    });
    expect(await listAdminMenuItemCosts({ branchId, ...answering({ items: [cost] }) })).toMatchObject({
      items: [{ unitCost: 0, marginBps: null, belowMarginThreshold: false }],
      total: 0,
    });
  });

  it("a reply of the wrong shape is never taken for a success", async () => {
    const order = { branchId, categoryIds: [] };
    // Only the boolean true acknowledges a reorder, so the text "true" fails, and so does an empty
    // body below.
    await expect(reorderAdminCatalogCategories(order, answering({ ok: "true" }))).rejects.toThrow(INVALID);
    await expect(reorderAdminCatalogCategories(order, answering())).rejects.toThrow(INVALID);
    await expect(listAdminCatalog(answering({ products: { items: [] } }))).rejects.toThrow(INVALID);
    await expect(
      replaceAdminCatalogProductAllergens(GRINGA, { allergenIds: [] }, answering({})),
    ).rejects.toThrow(INVALID);
  });
});

describe("against the server", () => {
  const listed = async () =>
    (await listAdminCatalog({ params: { branchId, pageSize: 4 } })).products.items.map(({ id }) => id);
  // The payload of the record published under this type and id, or undefined if there is none.
  const published = (type: string, id: string) =>
    server.records(organizationId, type).find(({ payload }) => payload.id === id)?.payload;

  it("reordering some products leaves the others in their places", async () => {
    const [first = "", second, third = "", fourth] = await listed();
    // The two products share out the places they held between them, the first and the third; the
    // second and fourth stay put.
    await reorderAdminCatalogProducts({ branchId, productIds: [third, first] }, {});

    expect(await listed()).toEqual([third, second, first, fourth]);
  });

  it("the costs of a long menu are read to its end, or as far as the server goes", async () => {
    // Replaces the menu with 210 copies of one product, each with a one-line recipe, which is ten
    // more than the 200 a costing request asks for by default. The model is taken out before the
    // list is overwritten.
    server.edit(organizationId, (organization) => {
      const line = { ingredientId: demoId("article", "Arroz"), quantity: 1, unit: "kg" };
      const model = organization.menuItems.filter(({ id }) => id === GRINGA);
      organization.menuItems = Array.from({ length: 210 }, (_, n) => `item_${n}`).flatMap((id) => {
        Object.assign(productExtras(organization, id), { ingredients: [line] });
        return model.map((item) => ({ ...item, id }));
      });
    });
    // The first answer holds 200 of 210, so a second request asks for all 210 at once.
    expect(await readWholeMenuCosts(branchId)).toHaveLength(210);
    // With that second request failing, the 200 costs of the first answer are returned instead of
    // an error.
    server.faults.fail(/pageSize=210/);
    expect(await readWholeMenuCosts(branchId)).toHaveLength(200);
  });

  it("a copy has choices of its own, which are deleted with it", async () => {
    const copy = await duplicateAdminCatalogProduct(GRINGA, { name: "Gringa copia" }, {});
    // Read before the deletion, because the ids of the copy's choices are needed afterwards to
    // find their records.
    const [group] = (await getAdminCatalogProductDetail(copy.id, {})).modifierGroups;
    await deleteAdminCatalogProduct(copy.id, {});

    // Deletion leaves the record published and marks it, and the original product keeps its own
    // choices.
    expect(published("modifier", group?.modifiers[0]?.id ?? "")).toMatchObject({ deleted: true });
    expect((await getAdminCatalogProductDetail(GRINGA, {})).modifierGroups[0]?.modifiers).not.toEqual([]);
  });

  it("a category with products cannot be deleted, but can take them off sale for a while", async () => {
    const { categoryId, categoryName: name } = (await getAdminCatalogProductDetail(GRINGA, {})).product;
    await expect(deleteAdminCatalogCategory(categoryId, {})).rejects.toMatchObject({ status: 409 });

    // Pausing the category shows in the product's published record as well, and the second round
    // brings it back on sale.
    for (const active of [false, true]) {
      await updateAdminCatalogCategory(categoryId, { name, active }, {});
      expect(published("menu_item", GRINGA)).toMatchObject({ active });
    }
  });
});
