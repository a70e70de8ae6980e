/*
 * Runs suppliers, purchases and expenses together on a test database and checks what they leave
 * behind. The first test follows a supplier from creation to the totals shown in the loaded state,
 * passing through stock, costs and movements. The second sends one faulty input per error message
 * and expects each to be refused with nothing stored.
 */
import { expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { createOrderingRestaurant, expectRefusal, rowsOf } from "#dev/testing/testOrders.ts";
import { TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { loadPhase4State } from "#src/customers/data/overview.ts";
import { recordExpense } from "./expenses.ts";
import { recordSupplierPurchase } from "./purchases.ts";
import { createSupplier, updateSupplier } from "./suppliers.ts";

/**
 * 1.5 times 12001 falls on half a cent, so the totals depend on the rounding.
 */
const MEAT = { ingredientId: "ing_meat", quantity: 1.5, unitCost: 12001 };
/**
 * Category and amount are as typed: they are stored as "Gas" and 35050 cents.
 */
const GAS = { ...TEST_SCOPE, category: " Gas ", amount: "350.50", paymentMethod: "cash" };

it("adds a purchase to the stock, the ingredient's cost and the supplier's totals", async () => {
  const db = await createOrderingRestaurant();
  const supplierId = await createSupplier(db, { ...TEST_SCOPE, name: "Carnes" });
  await updateSupplier(db, supplierId, { name: "Carnes Don Beto", email: "BETO@example.com", active: true });
  // The same ingredient twice, the second time with typed texts: "130" is pesos, so 13000 cents.
  const lines = [MEAT, { ...MEAT, quantity: "2", unitCost: "130" }];
  await expectAllOrNothing(db, () => recordSupplierPurchase(db, { ...TEST_SCOPE, supplierId, lines }));
  await recordExpense(db, { ...GAS, supplierId });

  // 10 in stock plus 1.5 and 2 gives 13.5, and the cost is that of the last line.
  expect(await rowsOf(db, "ingredients")).toMatchObject([{ stock_quantity: 13.5, default_cost: 13000 }]);
  expect(await rowsOf(db, "inventory_movements")).toMatchObject([
    { type: "purchase", quantity_delta: 1.5, unit: "kg", reason: "Compra proveedor", sync_status: "pending" },
    { quantity_delta: 2, unit_cost: 13000 },
  ]);
  // The two lines are rounded to 18002 and 26000, which gives 44002. The expense names the same
  // supplier but does not count in totalPurchased.
  expect(await loadPhase4State(db)).toMatchObject({
    suppliers: [{ email: "beto@example.com", active: true, purchaseCount: 1, totalPurchased: 44002 }],
    purchases: [{ supplierName: "Carnes Don Beto", branchName: "Centro", status: "posted", lineCount: 2 }],
    expenses: [{ category: "Gas", amount: 35050, taxAmount: 0, syncStatus: "pending" }],
  });
});

it("refuses what is incomplete and stores none of it", async () => {
  const db = await createOrderingRestaurant();
  const buy = (fields: object) => () =>
    recordSupplierPurchase(db, { ...TEST_SCOPE, lines: [MEAT], ...fields });
  const spend = (fields: object) => () => recordExpense(db, { ...GAS, ...fields });
  // Keyed by the expected message. The unknown ingredient comes after a valid line, to show that
  // the valid one is not stored either. The case without a category also has an amount of 0, which
  // fixes the order of the checks.
  const refusals = {
    "Captura el proveedor.": () => createSupplier(db, { ...TEST_SCOPE, name: " " }),
    "Agrega al menos un ingrediente.": buy({ lines: [] }),
    "El ingrediente de la compra no existe.": buy({ lines: [MEAT, { ...MEAT, ingredientId: "none" }] }),
    "La entrada debe pertenecer a la misma sucursal del ingrediente.": buy({ branchId: "branch_roma" }),
    "La cantidad debe ser mayor a cero.": buy({ lines: [{ ...MEAT, quantity: 0.00001 }] }),
    "Captura la categoría del gasto.": spend({ category: "", amount: 0 }),
    "El gasto debe ser mayor a cero.": spend({ amount: 0 }),
    "El impuesto no puede ser negativo.": spend({ taxAmount: -1 }),
  };
  // One at a time, because all the cases share a database and each compares what it finds there.
  for (const [message, action] of Object.entries(refusals)) await expectRefusal(db, action, message);
});
