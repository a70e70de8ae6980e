/*
 * Checks the pure rules behind the charge screen: typed discounts, quick cash offers, print and
 * refund notices, and how customers are told apart. The tests run on literal input without a
 * database, so they share no state and can run in any order. Money is in whole cents, while typed
 * text is in pesos or percent.
 */
import { expect, test } from "vitest";
import { summarizePrintRun } from "#src/printing/rules/jobs/printJobs.ts";
import { buildCashQuickAmounts } from "./cashQuickAmounts.ts";
import { buildChargeTicketPrintNotice, describeRefund } from "./chargeNotices.ts";
import { describeCustomer } from "./customerDetail.ts";
import { calculateExclusiveOrderDiscount, parseOrderDiscountInput } from "./orderDiscountMath.ts";

// The base is 23455 cents. Letters are skipped, so "1a5" means 15 %: 3518.25, rounded to 3518. A
// half rounds up, as 10 % gives 2345.5 and then 2346. Whatever exceeds the base is cut to it, but
// 400 nines, too large for a number, give no discount.
test.for([
  ["percent", "1a5", 3518],
  ["percent", "010", 2346],
  ["percent", "250", 23455],
  ["percent", "12.5", 2932],
  ["amount", "18.00", 1800],
  ["amount", "$1,2", 120],
  ["amount", "$0,120", 12000],
  ["amount", "300", 23455],
  ["amount", "nada", 0],
  ["amount", "9".repeat(400), 0],
] as const)("a discount typed as %s (case %#)", ([mode, text, discount]) => {
  const value = parseOrderDiscountInput(mode, text);
  expect(calculateExclusiveOrderDiscount({ mode, value, baseAmount: 23455 })).toBe(discount);
});

// The exact amount comes first, then rounder ones strictly above it. The step grows with the
// amount: 12345 goes up by 5000 from 15000, 20000 by 10000, 100000 by 50000.
test.for([
  [12345, [12345, 15000, 20000, 25000]],
  [20000, [20000, 30000, 40000, 50000]],
  [99999, [99999, 100000, 110000, 120000]],
  [100000, [100000, 150000, 200000, 250000]],
  [500000, [500000, 600000, 700000, 800000]],
  [0, []],
] as const)("the cash offered for %i", ([amount, offers]) => {
  expect(buildCashQuickAmounts(amount)).toEqual(offers);
});

const JAMMED = [{ jobId: "job", error: "Sin papel." }];
const NO_SETUP = { status: "none" } as const;
const SENT = "Ticket enviado a la impresora. Sin QR.";

// A retry's own message wins over its print result; with an empty message the result decides. The
// self-invoice warning is added to the success text alone.
test.for([
  [summarizePrintRun(1, []), NO_SETUP, "success", SENT],
  [summarizePrintRun(1, JAMMED), NO_SETUP, "error", "No se pudo imprimir el ticket: Sin papel."],
  [summarizePrintRun(0, []), NO_SETUP, "error", expect.stringContaining("quedó en cola")],
  [summarizePrintRun(0, JAMMED), { status: "declined", message: "Pendiente." }, "error", "Pendiente."],
  [
    summarizePrintRun(0, JAMMED),
    { status: "retried", message: "", retry: summarizePrintRun(1, []) },
    "success",
    SENT,
  ],
  [
    summarizePrintRun(0, JAMMED),
    { status: "retried", message: "Falló.", retry: summarizePrintRun(2, JAMMED) },
    "error",
    "Falló.",
  ],
] as const)("print notice %#", ([printing, setup, tone, text]) => {
  expect(buildChargeTicketPrintNotice({ printing, setup, selfInvoiceWarning: "Sin QR." })).toEqual({
    tone,
    text,
  });
});

test("annulling a payment names the money that it does not move", () => {
  const notices = [
    { method: "cash", status: "approved" },
    { method: "gift_card", status: "approved" },
    { method: "external_card", status: "registered_external" },
    { method: "integrated_card", status: "pending_integrated" },
    { method: "transfer", status: "registered_external" },
  ] as const;
  expect(notices.map(describeRefund)).toEqual([
    null,
    null,
    expect.stringContaining("devolución en la terminal"),
    expect.stringContaining("Confirma antes en la terminal que no cobró"),
    expect.stringContaining("devolución desde el banco"),
  ]);
});

test("only customers of one name are told apart by their phones", () => {
  const customer = (name: string, phone: string) => ({ id: phone, name, phone, pointsBalance: 8 });
  const sorted = [
    customer("Ana", "5550100100"),
    customer("ana torres", ""),
    customer("Ana Torres", "5550100101"),
    customer("Ana Torres", "55 99 88 77 66"),
    customer("Bruno", "5550100102"),
  ];
  // The list must be sorted by name, because each customer is compared with direct neighbours
  // only. At both ends a neighbour is undefined.
  const details = sorted.map((one, index) => describeCustomer(one, [sorted[index - 1], sorted[index + 1]]));
  expect(details).toEqual(["8 pts", "8 pts", "8 pts · 0101", "8 pts · 7766", "8 pts"]);
});
