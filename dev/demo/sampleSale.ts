/*
 * Makes up one paid bill from a branch's menu and tables. It picks products, turns each into a
 * line with its modifiers and combo parts, and derives discount, tip and total from those lines,
 * so that the payment matches the order. The menu and the premises must already be seeded, because
 * it draws from their rows. All chance comes from the Dice that the caller passes in and reuses
 * from sale to sale, so adding, removing or moving a draw changes what later draws give.
 */
import { MINUTE_MS } from "#src/lib/dates.ts";
import { sumBy } from "#src/lib/numbers.ts";
import { getPaymentStatusForMethod } from "#src/orders/rules/orderTotals.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import type { Organization, Product } from "../server/organization/organization.ts";
import { DEMO_STAFF } from "./demoRestaurant.ts";
import type { Dice } from "./dice.ts";

/** What most tables order, besides whatever else of the card takes their fancy. */
const FAVOURITES = [
  "Tacos al pastor",
  "Tacos al pastor",
  "Tacos al pastor",
  "Tacos de bistec",
  "Tacos de arrachera",
  "Gringa",
  "Combo taquero",
  "Agua de horchata",
  "Cerveza clara",
];
/**
 * Repeats act as weights here and in the lists around it: three of the six entries are cash.
 */
const METHODS: PaymentMethod[] = ["cash", "cash", "cash", "external_card", "external_card", "transfer"];
const TIP_PERCENTS = [0, 10, 10, 10, 15];
const WAITERS = [DEMO_STAFF.server.id, DEMO_STAFF.server.id, DEMO_STAFF.manager.id];
const MINUTES_AT_TABLE = 35;
const MINUTES_TO_SERVE = 12;

interface SaleSetting {
  organization: Organization;
  branchId: string;
  dice: Dice;
  id: string;
  paidAtMs: number;
}

export type SampleSale = ReturnType<typeof sampleSale>;

/** A bill that was served and paid at once, as the payloads of its order and its payment. */
export function sampleSale(setting: SaleSetting) {
  const { organization, branchId, dice, id, paidAtMs } = setting;
  const paidAt = new Date(paidAtMs).toISOString();
  // Times are worked out backwards from the payment. A bill paid at 14:00 was opened at 13:25 and
  // served at 13:37.
  const openedAtMs = paidAtMs - MINUTES_AT_TABLE * MINUTE_MS;
  const openedAt = new Date(openedAtMs).toISOString();
  const servedAt = new Date(openedAtMs + MINUTES_TO_SERVE * MINUTE_MS).toISOString();

  const lines = chooseProducts(setting).map((product, index) => ({
    ...sampleLine(setting, product, `${id}_line_${index}`),
    createdAt: openedAt,
    sentAt: openedAt,
    servedAt,
  }));
  const gross = sumBy(lines, (line) => line.quantity * line.unitPrice);
  const discount = dice.chance(0.06) ? wholePesos(gross, 10) : 0;
  // A quarter of the bills have no table. That makes them takeout, opened by the cashier for one
  // guest and without a tip.
  const table = dice.chance(0.75)
    ? dice.pick(organization.tables.filter((row) => row.branchId === branchId))
    : null;
  // The subtotal is already net of the discount, and the tip is reckoned on it. A gross of 17500
  // with a discount of 1800 leaves 15700; a 10 percent tip rounds to 1600, so the total is 17300.
  const subtotal = gross - discount;
  const tip = table ? wholePesos(subtotal, dice.pick(TIP_PERCENTS)) : 0;
  const total = subtotal + tip;
  const method = dice.pick(METHODS);

  const order = {
    id,
    status: "paid",
    serviceType: table ? "table" : "takeout",
    tableId: table?.id ?? null,
    guestCount: table ? dice.between(1, table.seats) : 1,
    openedByUserId: table ? dice.pick(WAITERS) : DEMO_STAFF.cashier.id,
    openedAt,
    sentAt: openedAt,
    closedAt: paidAt,
    subtotal,
    tip,
    total,
    lines,
    adjustments: discount > 0 ? [regularsDiscount(id, discount, paidAt)] : [],
  };
  const payment = {
    id: `${id}_payment`,
    orderId: id,
    method,
    status: getPaymentStatusForMethod(method),
    amount: total,
    tipAmount: tip,
    createdAt: paidAt,
  };
  return { order, payment };
}

function chooseProducts({ organization, branchId, dice }: SaleSetting): Product[] {
  const card = organization.menuItems.filter((product) => product.branchId === branchId);
  // Keeps the repeats, so the pastor tacos fill three of the nine places. A favourite missing from
  // this branch's card simply adds nothing.
  const favourites = FAVOURITES.flatMap((name) => card.filter((product) => product.name === name));
  const choices = Array.from({ length: dice.between(2, 4) }, () =>
    dice.pick(dice.chance(0.55) ? favourites : card),
  );
  // The same product drawn twice becomes one line, so two to four draws give one to four lines and
  // never an empty bill.
  return [...new Set(choices)];
}

function sampleLine(setting: SaleSetting, product: Product, id: string) {
  const modifiers = chooseModifiers(setting, product, id);
  const comboComponents = chooseComboParts(setting, product);
  // Surcharges go into the unit price and are therefore multiplied by the quantity. A Gringa at
  // 7800 with Bistec (1000) and Con queso (1500) costs 10300 each.
  const extras =
    sumBy(modifiers, (modifier) => modifier.priceDelta) + sumBy(comboComponents, (part) => part.extraPrice);
  return {
    id,
    menuItemId: product.id,
    name: product.name,
    kitchenName: product.name,
    customerName: product.name,
    quantity: setting.dice.pick([1, 1, 1, 2, 2, 3]),
    unitPrice: product.price + extras,
    status: "served",
    station: product.station,
    course: product.defaultCourse,
    preparationAreaId: product.preparationAreaId,
    preparationAreaName: product.preparationAreaName,
    modifiers,
    comboComponents,
  };
}

function chooseModifiers({ organization, dice }: SaleSetting, product: Product, lineId: string) {
  // A required group is kept without a roll of the dice, while an optional one is kept half the
  // time. Each kept group gets a single option, even where its maximum is higher.
  return organization.modifierGroups
    .filter((group) => group.menuItemId === product.id && (group.minSelected > 0 || dice.chance(0.5)))
    .map((group, index) => {
      const choice = dice.pick(organization.modifiers.filter((row) => row.modifierGroupId === group.id));
      return {
        id: `${lineId}_modifier_${index}`,
        modifierGroupId: group.id,
        modifierId: choice.id,
        groupName: group.name,
        name: choice.name,
        priceDelta: choice.priceDelta,
      };
    });
}

/**
 * Takes one option from each of the combo's groups. Only the option's surcharge counts, not the
 * price of the dish it names: the 115 peso combo with carnitas (10) and a light beer (20) comes to
 * 145.
 */
function chooseComboParts({ organization, dice }: SaleSetting, product: Product) {
  return organization.menuComboGroups
    .filter((group) => group.comboMenuItemId === product.id)
    .map((group) => {
      const option = dice.pick(organization.menuComboOptions.filter((row) => row.comboGroupId === group.id));
      return {
        groupId: group.id,
        optionId: option.id,
        menuItemId: option.menuItemId,
        groupName: group.name,
        name: organization.menuItems.find((item) => item.id === option.menuItemId)?.name,
        extraPrice: option.extraPrice,
      };
    });
}

function regularsDiscount(orderId: string, amount: number, createdAt: string) {
  return { id: `${orderId}_discount`, type: "discount", reason: "Cliente frecuente", amount, createdAt };
}

/** That percentage of an amount, in cents, rounded to whole pesos. */
function wholePesos(cents: number, percent: number): number {
  // Dividing by 10,000 turns cents times percent into pesos, which are rounded and turned back
  // into cents: 10 percent of 17500 is 17.5 pesos, rounded to 18, so 1800.
  return Math.round((cents * percent) / 10_000) * 100;
}
