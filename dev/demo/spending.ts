/*
 * Fills in the money going out: suppliers, the last delivery of those that have one, and the
 * expenses. Deliveries go through receivePurchase, the server's own routine for purchases, while
 * suppliers and expenses are pushed straight into the organization's stock state. The storeroom
 * has to be seeded first, since deliveries look up their articles by name and take the cost from
 * them. Dates count back from the moment of seeding.
 */
import { DAY_MS } from "#src/lib/dates.ts";
import type { Organization } from "../server/organization/organization.ts";
import { receivePurchase } from "../server/stock/purchases.ts";
import { type Expense, newRecord, stock } from "../server/stock/stockState.ts";
import { DEMO, demoId } from "./demoRestaurant.ts";
import { demoArticle } from "./storeroom.ts";

type DemoSupplier = {
  name: string;
  contactName: string;
  /** Null for one that serves both branches. */
  branchId: string | null;
  notes: string;
  /** Its last delivery, in each article's own unit. */
  delivered?: { invoiceNumber: string; daysAgo: number; articles: Record<string, number> };
};

/**
 * Article names are lookup keys for the storeroom, so they must be spelled as they are there.
 */
const SUPPLIERS: DemoSupplier[] = [
  {
    name: "Carnes Don Beto",
    contactName: "Alberto Quiroz",
    branchId: null,
    notes: "Entrega martes y viernes antes de las 10. Crédito a 8 días.",
    delivered: {
      invoiceNumber: "A-2291",
      daysAgo: 2,
      articles: { "Carne al pastor": 25, "Bistec de res": 10 },
    },
  },
  {
    name: "Distribuidora El Barril",
    contactName: "Paola Ibarra",
    branchId: null,
    notes: "Pedido mínimo de 4 cajas.",
    delivered: { invoiceNumber: "F-10874", daysAgo: 5, articles: { "Cerveza clara": 96, Refresco: 72 } },
  },
  {
    name: "Frutas y Verduras La Güera",
    contactName: "Graciela Soto",
    branchId: DEMO.branchId,
    notes: "",
    delivered: { invoiceNumber: "", daysAgo: 1, articles: { Jitomate: 10, "Cebolla blanca": 12 } },
  },
  {
    name: "Tortillería San Juan",
    contactName: "Ramón Díaz",
    branchId: DEMO.branchId,
    notes: "Diario a las 8.",
  },
  { name: "Molino La Espiga", contactName: "", branchId: DEMO.secondBranchId, notes: "" },
];

/**
 * Each entry states only what differs from the defaults used in seeding. Amounts are in cents, so
 * the rent is 28,000 pesos, and where a tax is given it is 16 percent of the amount.
 */
const EXPENSES: (Partial<Expense> & Pick<Expense, "category" | "amountCents"> & { daysAgo: number })[] = [
  { category: "Renta", amountCents: 2_800_000, taxCents: 448_000, paymentMethod: "transfer", daysAgo: 12 },
  { category: "Luz", amountCents: 436_200, taxCents: 69_792, paymentMethod: "card", daysAgo: 8 },
  { category: "Gas", amountCents: 215_000, notes: "Carga del tanque estacionario.", daysAgo: 3 },
  {
    category: "Mantenimiento",
    amountCents: 95_000,
    status: "draft",
    notes: "Cotización para limpiar la campana.",
    daysAgo: 2,
  },
  {
    category: "Verdura",
    amountCents: 38_450,
    supplierId: demoId("supplier", "Frutas y Verduras La Güera"),
    isInventoryPurchase: true,
    breakdownStatus: "pending",
    daysAgo: 1,
  },
];

/** Suppliers, what they last delivered, and two weeks of expenses. */
export function seedSpending(organization: Organization): void {
  for (const supplier of SUPPLIERS) addSupplier(organization, supplier);
  for (const { daysAgo, ...expense } of EXPENSES) {
    // Later spreads win: the derived id replaces any that newRecord brings, and the entry's own
    // fields replace the defaults. As the id comes from the category, two entries of one category
    // would share an id.
    stock(organization).expenses.push({
      ...newRecord(organization, "expense"),
      id: demoId("expense", expense.category),
      branchId: DEMO.branchId,
      supplierId: null,
      supplierNameText: "",
      taxCents: 0,
      paymentMethod: "cash",
      occurredAt: daysBack(daysAgo),
      notes: "",
      status: "posted",
      isInventoryPurchase: false,
      breakdownStatus: "not_applicable",
      receiptPhotoUrl: null,
      ...expense,
    });
  }
}

function addSupplier(organization: Organization, { delivered, ...supplier }: DemoSupplier): void {
  const { suppliers } = stock(organization);
  const id = demoId("supplier", supplier.name);
  // Ends in the number of suppliers stored so far, read before this one is pushed, which gives
  // each of the five a different number.
  const phone = `555010020${suppliers.length}`;
  suppliers.push({
    ...newRecord(organization, "supplier"),
    ...supplier,
    id,
    phone,
    email: "",
    status: "active",
  });
  if (!delivered) return;
  // The goods go to the first branch, also for a supplier that serves both.
  receivePurchase(organization, {
    branchId: DEMO.branchId,
    supplierId: id,
    invoiceNumber: delivered.invoiceNumber,
    occurredAt: daysBack(delivered.daysAgo),
    items: Object.entries(delivered.articles).map(([name, quantity]) => {
      // This id is the article's and hides the supplier's id within the callback. The delivery is
      // priced at the article's default cost.
      const { id, defaultCostCents } = demoArticle(organization, name);
      return { ingredientId: id, quantity, unitCostCents: defaultCostCents };
    }),
  });
}

/**
 * Goes back in steps of DAY_MS from the present instant, so the time of day is that of the seeding
 * and not midnight.
 */
function daysBack(days: number): string {
  return new Date(Date.now() - days * DAY_MS).toISOString();
}
