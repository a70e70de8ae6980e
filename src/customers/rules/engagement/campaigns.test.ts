/*
 * Tests the way from a customer record to a campaign and its results: which segments a customer
 * falls into, whom a channel reaches at which address, and how recipient statuses add up. Segment
 * and recipient cases measure time from one fixed instant, so the day of the run does not matter.
 * Their customers start from a base record that matches no segment but "all", so a case shows the
 * effect of its own changes.
 */
import { describe, expect, test } from "vitest";
import { DAY_MS } from "#src/lib/dates.ts";
import { buildCampaignRecipientDrafts, summarizeCampaignAttribution } from "./campaigns.ts";
import { buildCustomerSegments, type CampaignChannel, type SegmentCustomer } from "./customerSegments.ts";

const nowIso = "2026-12-20T18:00:00.000Z";
/**
 * Takes fractions and negatives: 30.01 lies about 14 minutes beyond 30 days, and -1 is tomorrow.
 */
const daysAgo = (days: number) => new Date(Date.parse(nowIso) - days * DAY_MS).toISOString();

function customer(changes: Partial<SegmentCustomer>): SegmentCustomer {
  return {
    id: "ana",
    name: "Ana",
    phone: "+52 (55) 1234-5678",
    email: " Ana@Fonda.MX ",
    birthday: "",
    createdAt: daysAgo(400),
    lastOrderAt: null,
    orderCount: 0,
    totalSpent: 0,
    tags: [],
    consent: { email: true, sms: true, whatsapp: true },
    active: true,
    ...changes,
  };
}

describe("segments", () => {
  // Most limits are tried from both sides: exactly 30 or 45 days still counts and 0.01 day more
  // does not. The birthday "12-25" is refused because it splits into two parts, which leaves the
  // day undefined.
  test.each<[Partial<SegmentCustomer>, string[]]>([
    [{ createdAt: daysAgo(30) }, ["new"]],
    [{ createdAt: daysAgo(30.01) }, []],
    [{ createdAt: daysAgo(-1) }, []],
    [{ orderCount: 3, lastOrderAt: daysAgo(45) }, ["frequent"]],
    [{ orderCount: 2, lastOrderAt: daysAgo(1) }, []],
    [{ orderCount: 3, lastOrderAt: daysAgo(45.01) }, ["inactive"]],
    [{ orderCount: 1 }, ["inactive"]],
    [{ totalSpent: 200_000 }, ["high_spend"]],
    [{ totalSpent: 199_999 }, []],
    [{ birthday: "1990-12-20" }, ["birthday"]],
    [{ birthday: "1990-12-19" }, []],
    [{ birthday: "1990-01-19" }, ["birthday"]],
    [{ birthday: "1990-01-20" }, []],
    [{ birthday: "12-25" }, []],
    [{ tags: ["VIP", " vip ", "", "Oficina"] }, ["tag:oficina", "tag:vip"]],
  ])("a customer with %j is in %j", (changes, ids) => {
    const segments = buildCustomerSegments({ customers: [customer(changes)], nowIso });
    expect(segments.filter((each) => each.customerIds.includes("ana")).map((each) => each.id)).toEqual([
      "all",
      ...ids,
    ]);
  });

  test("an inactive customer is in none and makes none", () => {
    const segments = buildCustomerSegments({
      customers: [customer({ active: false, tags: ["vip"] })],
      nowIso,
    });
    // The six fixed segments remain, all empty, and there is no "tag:vip" because tags are
    // gathered from active customers only.
    expect(segments.map((segment) => segment.customerIds)).toEqual([[], [], [], [], [], []]);
  });
});

test.each<[string, CampaignChannel, string[]]>([
  ["tag:vip", "email", ["ana ana@fonda.mx"]],
  ["tag:vip", "whatsapp", ["ana +525512345678", "luis +525512345678"]],
  ["tag:vip", "sms", ["ana +525512345678"]],
  ["unknown", "sms", []],
])(
  "a campaign to %s by %s reaches only members who consent and have an address",
  (segmentId, channel, reached) => {
    // Luis drops out of email because his address is blank despite his consent, and out of SMS
    // because he refused it. The outsider lacks the tag.
    const customers = [
      customer({ tags: ["vip"] }),
      customer({
        id: "luis",
        tags: ["vip"],
        email: " ",
        consent: { email: true, sms: false, whatsapp: true },
      }),
      customer({ id: "outsider" }),
    ];
    const drafts = buildCampaignRecipientDrafts({ customers, segmentId, channel, nowIso });
    expect(drafts.map((draft) => `${draft.customerId} ${draft.destination}`)).toEqual(reached);
  },
);

test("a recipient counts at every stage reached, and an order counts even if the message failed", () => {
  // The failed recipient is the only one with an order, so redeemedCount is 2: that one and the
  // one whose status is "redeemed".
  const recipients = (["queued", "sent", "delivered", "redeemed", "failed"] as const).map((status) => ({
    status,
    redeemedOrderId: status === "failed" ? "order" : null,
    attributedSaleAmount: status === "failed" ? 500 : 0,
  }));
  expect(summarizeCampaignAttribution(recipients)).toEqual({
    totalRecipients: 5,
    sentCount: 3,
    deliveredCount: 2,
    redeemedCount: 2,
    attributedSales: 500,
  });
});
