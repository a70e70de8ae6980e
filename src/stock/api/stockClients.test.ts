/*
 * Runs the stock clients in two ways: against a demo server that keeps its own state, and against
 * canned replies that show what was sent or how an odd reply is read. The server is started anew
 * before each test, so tests are free to change its state directly. The canned cases cover URLs,
 * defaults, refusals and paging, and the last group checks stock figures and the rules on
 * deleting.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { cannedFetch } from "#dev/testing/cannedFetch.ts";
import { startStockServer } from "#dev/testing/testStock.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import {
  deleteAdminExpense,
  listAdminExpenseSuppliers,
  listAdminExpenses,
  setAdminExpenseStatus,
} from "./adminExpensesClient.ts";
import {
  archiveAdminInventoryItem,
  deleteAdminInventoryItem,
  getAdminStockHealth,
  listAdminInventory,
  listAdminInventoryMovements,
  updateAdminInventoryItem,
} from "./adminInventoryClient.ts";
import {
  deleteAdminRecipe,
  getAdminRecipeDetail,
  listAdminProductionBatches,
  listAdminRecipes,
  recordAdminProductionBatch,
  syncAdminRecipeConsumption,
  voidAdminProductionBatch,
} from "./adminRecipesClient.ts";
import {
  cancelAdminSupplierPurchase,
  listAdminSupplierPurchaseIngredients,
  listAdminSupplierPurchaseSuppliers,
  listAdminSuppliers,
} from "./adminSuppliersClient.ts";

type Client = (options: AdminApiOptions) => Promise<unknown>;

/**
 * Describes a single, last page. Tests spread it and override what they need, such as hasNextPage.
 */
const META = { page: 1, pageSize: 1, total: 1, totalPages: 1, hasNextPage: false, hasPreviousPage: false };

let stand: Awaited<ReturnType<typeof startStockServer>>;
beforeEach(async () => {
  stand = await startStockServer();
});

/**
 * Keeps the demo server's options but replaces its fetch, so each request gets the same body with
 * status 200 and is recorded in fetchImpl.sent.
 */
const answering = (body: unknown) => ({ ...stand.api, fetchImpl: cannedFetch(200, body) });
/**
 * Reads the server's state directly, not through a client, and looks among articles and recipes
 * alike because both hold stock.
 */
const stockOf = (name: string) =>
  [...stand.state.articles, ...stand.state.recipes].find((item) => item.name === name)?.stockQuantity;

test("requests carry only what is set, in a fixed order", async () => {
  const api = answering({ items: [], meta: META });
  // Page 0 and a search of blanks both count as not set, which leaves pageSize alone in the URL.
  await listAdminInventory({ params: { pageSize: 50, page: 0, search: "  " }, ...api });
  // The params are given in another order than the URL has them. The movement type travels under
  // the name status, and "all" is sent as it is.
  await listAdminInventoryMovements({
    params: { ingredientId: "a", page: 2, movementType: "all", search: "pan dulce" },
    ...api,
  });
  await listAdminRecipes({ params: { search: " " }, ...api });
  // With no filter at all, the batches are still limited to 50.
  await listAdminProductionBatches({}, api);
  // The canned reply is a list and not an article, so the call rejects. That is ignored here,
  // since the request is what counts.
  await updateAdminInventoryItem("a/b", { stockQuantity: 9, active: true }, api).catch(() => {});
  expect(api.fetchImpl.sent.map(({ url }) => url.split("/v1/admin/")[1])).toEqual([
    "inventario?pageSize=50",
    "inventario/movimientos?search=pan+dulce&status=all&page=2&ingredientId=a",
    "recetas",
    "recetas/produccion?limit=50",
    "inventario/a%2Fb",
  ]);
  // The stock quantity was dropped from the update: an edit of an article doesn't set its stock.
  expect(api.fetchImpl.sent.at(-1)?.body).toEqual({ active: true });
});

describe("a listed record that differs from the usual", () => {
  /** Reads the server's first record again, with some members changed. */
  async function reread(list: Client, changes: object): Promise<unknown> {
    const { items } = (await list(stand.api)) as { items: object[] };
    // Starting from a real record means that the changed members are the sole reason for a
    // different result.
    return list(answering({ items: [{ ...items[0], ...changes }], meta: META }));
  }

  // Each row holds the list call, the changes to the record, and what must be read from it. An
  // unknown payment method is kept as it came, while the text "true" doesn't count as true.
  test.each<[Client, object, object]>([
    [
      listAdminInventory,
      { purchase_unit_code: undefined, yieldFactor: null },
      { purchase_unit_code: null, yieldFactor: 1 },
    ],
    [listAdminInventoryMovements, { movementType: "transfer" }, { movementType: "other" }],
    [
      listAdminExpenses,
      { breakdownStatus: undefined, isInventoryPurchase: "true", paymentMethod: "cheque" },
      { breakdownStatus: "not_applicable", isInventoryPurchase: false, paymentMethod: "cheque" },
    ],
    [listAdminRecipes, { notes: 7, active: undefined }, { notes: "", active: false }],
  ])("takes a default: %# %o", async (list, changes, expected) => {
    expect(await reread(list, changes)).toMatchObject({ items: [expected] });
  });

  // Here one bad member rejects the whole list. Suppliers have a message of their own when listed
  // for themselves, but a general one when listed for expenses.
  test.each<[Client, object, string]>([
    [listAdminInventory, { recipeCount: "2" }, "Respuesta invalida: recipeCount."],
    [listAdminSuppliers, { status: "gone" }, "El backend devolvio un estado de proveedor invalido."],
    [listAdminExpenseSuppliers, { status: "gone" }, "Respuesta invalida: status."],
    [listAdminExpenses, { status: "gone" }, "El backend devolvio un estado de gasto invalido."],
    [listAdminRecipes, { name: "" }, "El backend devolvio name invalido."],
  ])("fails the reply: %# %o", async (list, changes, message) => {
    await expect(reread(list, changes)).rejects.toThrow(message);
  });
});

test("the server may take a minute to consume what was sold, and a lost reply says where to look", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const failed = vi.fn();
  // This fetch never settles, so nothing but the client's own time limit can end the call.
  const silent = { ...stand.api, fetchImpl: () => Promise.withResolvers<Response>().promise };
  syncAdminRecipeConsumption({}, silent).catch(({ message }) => failed(message));
  // After one minute the call must still be waiting, and after three in all it must have failed.
  // The limit may lie anywhere between, so a small change to it doesn't break the test.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(failed).toHaveBeenCalledWith(expect.stringContaining("revisa los movimientos de Inventario"));
});

test("summaries do without their optional parts", async () => {
  // The body has no items, counts or cost. The text "true" isn't the boolean, so incompleteCost
  // stays false.
  expect(await getAdminStockHealth(answering({ incompleteCost: "true" }))).toEqual({
    items: [],
    counts: { negativo: 0, agotado: 0, bajo_minimo: 0 },
    refillCostCents: 0,
    incompleteCost: false,
  });
  expect(await listAdminRecipes(answering({}))).toEqual({ items: [], total: 0 });
  // A total from the server wins over the number of items, which is 0 here.
  expect((await listAdminRecipes(answering({ meta: { total: 250 } }))).total).toBe(250);
});

describe("gathering every page", () => {
  test("reads the last one too", async () => {
    const { articles } = stand.state;
    const copies = articles.flatMap((article) =>
      Array.from({ length: 8 }, (_, index) => ({ ...article, id: `${article.id}_${index}` })),
    );
    // With eight copies added to each article there are more than 100, the page size used for
    // gathering, so a second page is needed.
    articles.push(...copies);
    expect(articles.length).toBeGreaterThan(100);
    expect((await listAdminSupplierPurchaseIngredients(stand.api)).items).toHaveLength(articles.length);
  });

  test("lists a repeated record once, and stops on a server that never ends or never moves", async () => {
    const items = stand.state.suppliers;
    let page = 0;
    // The page number moves on with each reply, so this server looks healthy but never says it is
    // done. Gathering gives up after 100 pages and keeps what it has, with the repeated suppliers
    // listed once.
    const endless = async () => Response.json({ items, meta: { ...META, page: ++page, hasNextPage: true } });
    expect((await listAdminSupplierPurchaseSuppliers({ ...stand.api, fetchImpl: endless })).items).toEqual(
      items,
    );
    expect(page).toBe(100);

    // This server says there is more but answers page 1 each time, which is an error and not a
    // quiet stop.
    const stuck = answering({ items, meta: { ...META, hasNextPage: true } });
    await expect(listAdminSupplierPurchaseSuppliers(stuck)).rejects.toThrow(
      "El backend no avanzo la paginacion de compras.",
    );
  });
});

describe("against the server", () => {
  test("a purchase and a batch are each reversed once", async () => {
    const { api, state } = stand;
    const input = {
      recipeId: demoId("recipe", "Salsa verde"),
      branchId: DEMO.branchId,
      batchCount: 2,
      actualQuantity: 7,
      notes: "",
    };
    const batch = await recordAdminProductionBatch(input, api);
    // Two batches should give 8 and gave 7, so the variance is 7 - 8 = -1.
    expect(batch).toMatchObject({ expectedQuantity: 8, varianceQuantity: -1 });
    expect(["Salsa verde", "Tomate verde", "Carne al pastor"].map(stockOf)).toEqual([12.5, 3, 34]);

    // The second round must neither fail nor move stock again. Voiding twice would take Salsa
    // verde down to 5.5 - 7 = -1.5.
    for (const _ of ["first", "repeated"]) {
      await voidAdminProductionBatch(batch.id, api);
      await cancelAdminSupplierPurchase(state.purchases[0]?.id ?? "", api);
    }
    // Voiding removes the 7 made (12.5 to 5.5) and returns the 6 of Tomate verde that were used (3
    // to 9). Cancelling the purchase takes 25 off Carne al pastor (34 to 9).
    expect(["Salsa verde", "Tomate verde", "Carne al pastor"].map(stockOf)).toEqual([5.5, 9, 9]);
    expect(await listAdminProductionBatches({ recipeId: input.recipeId }, api)).toMatchObject([
      { status: "voided" },
    ]);
  });

  test("what is in use or on record can be set aside but not deleted", async () => {
    const { api } = stand;
    const [rice, gas] = [demoId("article", "Arroz"), demoId("expense", "Gas")];
    // Status 409 means that the record exists but its present state forbids the deletion.
    // Archiving or voiding the same records then works.
    await expect(deleteAdminInventoryItem(rice, api)).rejects.toMatchObject({ status: 409 });
    await expect(deleteAdminExpense(gas, api)).rejects.toMatchObject({ status: 409 });
    await archiveAdminInventoryItem(rice, api);
    await setAdminExpenseStatus(gas, "voided", api);
    expect((await listAdminInventory({ params: { status: "inactive" }, ...api })).items).toMatchObject([
      { id: rice },
    ]);
    expect((await listAdminExpenses({ params: { status: "voided" }, ...api })).items).toMatchObject([
      { id: gas },
    ]);

    // This recipe can be deleted, unlike the article above, and its detail then answers 404.
    const unused = demoId("recipe", "Pico de gallo");
    expect((await getAdminRecipeDetail(unused, api)).expansion).toEqual({ totalCostCents: 5580 });
    await deleteAdminRecipe(unused, api);
    await expect(getAdminRecipeDetail(unused, api)).rejects.toMatchObject({ status: 404 });
  });
});
