/*
 * Runs `mergeOrders` on small bills and checks what comes out. Each case gives the copy both sides
 * last shared, this device's copy, the incoming copy and the expected result, in a shorthand that
 * names only what differs from a plain sent order. `read` expands the shorthand into rows, and
 * `write` folds rows back into text for the comparison. The expected bill takes the same way
 * through both, so the defaults match.
 */
import { expect, test } from "vitest";
import { mergeOrders, type OrderCopy } from "./mergedOrder.ts";

/** What differs from a sent order of two guests. Dishes read "2 draft taco", and discounts "A" or "B on taco". */
type Bill = {
  /**
   * Left out, the copy has no dishes, so `{}` beside a known taco means that the taco was deleted.
   */
  dishes?: string[];
  discounts?: string[];
  /**
   * TypeScript holds the two named lists to this signature as well, so it must admit string[] and
   * undefined.
   */
  [column: string]: string | number | string[] | undefined;
};

/**
 * The empty merged_into_order_id is falsy, which the merge takes as not joined to another order.
 */
const UNCHANGED = { status: "sent", guest_count: 2, table_id: "1", merged_into_order_id: "" };

function read({ dishes = [], discounts = [], ...columns }: Bill): OrderCopy {
  return {
    order: { ...UNCHANGED, ...(columns as Record<string, string>) },
    lines: dishes.map((dish) => {
      const [quantity, status = "", id = ""] = dish.split(" ");
      // With equal revisions and no serving times, `isNewerLine` ranks these lines by status and
      // quantity alone.
      return { id, status, quantity: Number(quantity), revision: 0, sent_at: null, served_at: null };
    }),
    adjustments: discounts.map((discount) => {
      // Without " on " the line is null, not empty: the merge compares order_line_id with null to
      // recognise a discount on the whole bill.
      const [id = "", line = null] = discount.split(" on ");
      return { id, type: "discount", order_line_id: line };
    }),
  };
}

/**
 * Dishes are sorted because the merge lists incoming ids first, which would otherwise show in the
 * result. Discounts keep their order, so a case with one from each side must expect the incoming
 * one first: "B on taco", then "A".
 */
function write({ order, lines, adjustments }: OrderCopy) {
  return {
    ...order,
    dishes: lines.map(({ quantity, status, id }) => `${quantity} ${status} ${id}`).sort(),
    discounts: adjustments.map(({ id, order_line_id: line }) => (line ? `${id} on ${line}` : id)),
  };
}

const TACOS = { dishes: ["2 draft taco"] };
const SERVED = { dishes: ["1 served taco"] };
/**
 * Differs from `SERVED` in the status alone, so in the cases that pair them the payment decides.
 */
const PAID = { ...SERVED, status: "paid" };

// The prefix rest_ marks units split off a sent dish. Take one known draft taco, three wanted
// here, and one sent taco plus one sent rest_taco there. The own three are first split alike, into
// 1 taco and 2 rest_taco. The sent taco covers the first; of the 2 rest_taco one was sent, so 2 -
// 1 = 1 goes on as draft rest_rest_taco. Deletion subtracts as well: 3 wanted here less the 2
// known when it was deleted there leaves 1.
test.for<[string, known: Bill, mine: Bill, theirs: Bill, merged: Bill]>([
  [
    "a dish typed on each side",
    TACOS,
    { dishes: ["2 draft taco", "1 draft agua"] },
    { dishes: ["2 draft taco", "1 draft flan"] },
    { dishes: ["1 draft agua", "1 draft flan", "2 draft taco"] },
  ],
  ["a dish deleted here", TACOS, {}, { ...TACOS, guest_count: 3 }, { guest_count: 3 }],
  ["a dish deleted there", TACOS, { ...TACOS, guest_count: 3 }, {}, { guest_count: 3 }],
  [
    "a dish deleted there, of which more were wanted here",
    TACOS,
    { dishes: ["3 draft taco"] },
    {},
    { dishes: ["1 draft taco"] },
  ],
  ["a dish deleted there, of which fewer were wanted here", TACOS, { dishes: ["1 draft taco"] }, {}, {}],
  ["fewer of a dish", TACOS, TACOS, { dishes: ["1 draft taco"] }, { dishes: ["1 draft taco"] }],
  [
    "more of a dish here and fewer there",
    TACOS,
    { dishes: ["3 draft taco"] },
    { dishes: ["1 draft taco"] },
    { dishes: ["3 draft taco"] },
  ],
  ["a dish deleted here and sent there", TACOS, {}, { dishes: ["2 sent taco"] }, { dishes: ["2 sent taco"] }],
  [
    "a sent dish of which the other side had not heard",
    {},
    { dishes: ["1 sent taco"] },
    {},
    { dishes: ["1 sent taco"] },
  ],
  [
    "more of a dish that was being sent there",
    TACOS,
    { dishes: ["3 draft taco"] },
    { dishes: ["2 sent taco"] },
    { dishes: ["1 draft rest_taco", "2 sent taco"] },
  ],
  [
    "a dish sent here of which more were wanted there",
    TACOS,
    { dishes: ["2 sent taco"] },
    { dishes: ["3 draft taco"] },
    { dishes: ["1 draft rest_taco", "2 sent taco"] },
  ],
  [
    "more of a dish of which a part was sent there",
    TACOS,
    { dishes: ["3 draft taco"] },
    { dishes: ["1 draft rest_taco", "1 sent taco"] },
    { dishes: ["2 draft rest_taco", "1 sent taco"] },
  ],
  [
    "still more of a dish of which two parts were sent there",
    { dishes: ["1 draft taco"] },
    { dishes: ["3 draft taco"] },
    { dishes: ["1 sent rest_taco", "1 sent taco"] },
    { dishes: ["1 draft rest_rest_taco", "1 sent rest_taco", "1 sent taco"] },
  ],
  [
    "a dish of which both sides sent the same part",
    TACOS,
    { dishes: ["1 draft rest_taco", "1 sent taco"] },
    { dishes: ["1 draft rest_taco", "1 sent taco"] },
    { dishes: ["1 draft rest_taco", "1 sent taco"] },
  ],
  [
    "fewer of a dish that a delivery company changed while it was cooked here",
    { source: "rappi", dishes: ["2 sent taco"] },
    { source: "rappi", dishes: ["2 in_preparation taco"] },
    { source: "rappi", dishes: ["1 sent taco"] },
    { source: "rappi", dishes: ["1 in_preparation taco"] },
  ],
  [
    "more of a dish that a delivery company changed once it was ready here",
    { source: "rappi", dishes: ["1 sent taco"] },
    { source: "rappi", dishes: ["1 ready taco"] },
    { source: "rappi", dishes: ["2 sent taco"] },
    { source: "rappi", dishes: ["2 sent taco"] },
  ],
  [
    "a dish that a delivery company took off while the rest was cooked here",
    { source: "rappi", dishes: ["1 sent taco", "1 sent flan"] },
    { source: "rappi", dishes: ["1 in_preparation taco", "1 in_preparation flan"] },
    { source: "rappi", dishes: ["1 sent taco"] },
    { source: "rappi", dishes: ["1 in_preparation taco"] },
  ],
  ["a column each", {}, { table_id: "2" }, { guest_count: 3 }, { table_id: "2", guest_count: 3 }],
  ["one column on both sides", {}, { guest_count: 4 }, { guest_count: 3 }, { guest_count: 4 }],
  [
    "a discount replaced here",
    { discounts: ["A"] },
    { discounts: ["B"] },
    { discounts: ["A"] },
    { discounts: ["B"] },
  ],
  ["a discount taken off there", { discounts: ["A"] }, { discounts: ["A"] }, {}, {}],
  [
    "a discount for the bill and one for a dish",
    SERVED,
    { ...SERVED, discounts: ["A"] },
    { ...SERVED, discounts: ["B on taco"] },
    { ...SERVED, discounts: ["B on taco", "A"] },
  ],
  [
    "the discount of a dish of which the other side had not heard",
    { dishes: ["1 sent taco"], discounts: ["A on taco"] },
    { dishes: ["1 sent taco"], discounts: ["A on taco"] },
    {},
    { dishes: ["1 sent taco"], discounts: ["A on taco"] },
  ],
  [
    "a discount given here on a bill that was paid there",
    SERVED,
    { ...SERVED, discounts: ["A"] },
    PAID,
    PAID,
  ],
  [
    "a discount given there on a bill that was paid here",
    SERVED,
    PAID,
    { ...SERVED, discounts: ["A"] },
    PAID,
  ],
  [
    "a dish typed on a bill that was paid there",
    SERVED,
    { dishes: ["1 served taco", "1 draft agua"], guest_count: 3 },
    PAID,
    { ...PAID, dishes: ["1 draft agua", "1 served taco"] },
  ],
  [
    "a paid bill opened again here",
    PAID,
    { ...SERVED, status: "ready_for_payment" },
    PAID,
    { ...SERVED, status: "ready_for_payment" },
  ],
  [
    "a paid bill opened again there",
    PAID,
    PAID,
    { ...SERVED, status: "ready_for_payment" },
    { ...SERVED, status: "ready_for_payment" },
  ],
  [
    "a dish typed on a bill that was joined to another",
    TACOS,
    { dishes: ["2 draft taco", "1 draft agua"] },
    { status: "cancelled", merged_into_order_id: "other" },
    { dishes: ["1 draft agua"], status: "cancelled", merged_into_order_id: "other" },
  ],
])("%s", ([, known, mine, theirs, merged]) => {
  // The order of the last two arguments matters where both sides changed the same thing: with
  // guest_count 4 here and 3 there, the case expects 4.
  expect(write(mergeOrders(read(known), read(mine), read(theirs)))).toEqual(write(read(merged)));
});
