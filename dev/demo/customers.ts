/*
 * Fills a demo organization with customer records through `putRecord`, stamping them all with one
 * shared instant. Ids are fixed or derived from names, so they come out the same on each call.
 */
import { nowIso } from "#src/lib/dates.ts";
import type { Json } from "../server/http/input.ts";
import type { Organization } from "../server/organization/organization.ts";
import { putRecord } from "../server/sync/records.ts";
import { DEMO, demoId } from "./demoRestaurant.ts";

const CUSTOMERS = [
  {
    name: "Ana Torres",
    phone: "5550100101",
    email: "ana@example.com",
    address: "Mesones 21, Centro",
    points: 120,
  },
  {
    name: "Bruno Castillo",
    phone: "5550100102",
    email: "",
    address: "Bolívar 77, int. 4, Centro",
    points: 35,
  },
  { name: "Elena Fuentes", phone: "5550100103", email: "elena@example.com", address: "", points: 0 },
  { name: "Javier Núñez", phone: "5550100104", email: "", address: "Donceles 12, Centro", points: 0 },
];

/**
 * In centavos, so 500 pesos.
 */
const GIFT_CARD_BALANCE = 50_000;

/** Customers, loyalty, a promotion and a gift card. They live only as sync records, which devices also write. */
export function seedCustomers(organization: Organization): void {
  const now = nowIso();
  // The id goes in twice, on the record and inside its payload.
  const put = (type: string, id: string, members: Json) =>
    putRecord(organization, { type, id, payload: { id, ...members } });

  // A point for every ten pesos, worth fifty centavos. The id is the one devices give their own default.
  put("loyalty_program", `loyalty_${organization.id}`, {
    name: "Club El Trompo",
    spendAmountPerPoint: 1000,
    redemptionValuePerPoint: 50,
    minRedeemPoints: 50,
    active: true,
    updatedAt: now,
  });
  // `points` is split off here so that it stays out of the customer's payload and goes only to the
  // loyalty account.
  for (const { points, ...customer } of CUSTOMERS) {
    // "Javier Núñez" becomes "customer_javier_nunez", so two customers of the same name would
    // share an id.
    const id = demoId("customer", customer.name);
    const details = { branchId: DEMO.branchId, notes: "", birthday: "", active: true };
    put("customer", id, { ...customer, ...details, createdAt: now, updatedAt: now });
    // The account reuses the customer's id. Ana's 120 points exceed the 50 needed to redeem and
    // are worth 60 pesos, Bruno's 35 fall short, and the two with zero get no account.
    if (points > 0)
      put("loyalty_account", id, { pointsBalance: points, lifetimePoints: points, updatedAt: now });
  }
  put("promotion", "promotion_vecinos", {
    name: "Vecinos 10%",
    type: "percent_order",
    value: 10,
    startsAt: null,
    endsAt: null,
    active: true,
    requiresAuthorization: false,
    createdAt: now,
    updatedAt: now,
  });
  put("gift_card", "gift_card_regalo", {
    customerId: null,
    code: DEMO.giftCardCode,
    initialBalance: GIFT_CARD_BALANCE,
    currentBalance: GIFT_CARD_BALANCE,
    status: "active",
    notes: "",
    expiresAt: null,
    issuedAt: now,
  });
}
