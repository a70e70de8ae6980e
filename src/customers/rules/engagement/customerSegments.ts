/*
 * Sorts active customers into overlapping groups by creation date, orders, spending, birthday and
 * tags, and lists the ids in each. The current instant is read once and passed to every date test,
 * so the segments of one call agree with each other. Ids keep the order of the customers given.
 */
import { nowIso as currentInstant, DAY_MS, parseInstant } from "#src/lib/dates.ts";
import { wholeAmount } from "#src/lib/numbers.ts";

const NEW_CUSTOMER_DAYS = 30;
const RECENT_ORDER_DAYS = 45;
/**
 * Measured to the start of the birthday in UTC, so the time of day matters: at 18:00 on 20
 * December, 19 January is 29.25 days ahead and counts, while 20 January is 30.25 and does not.
 */
const UPCOMING_BIRTHDAY_DAYS = 30;
const FREQUENT_ORDER_COUNT = 3;
const HIGH_SPEND_CENTS = 200_000;

export type CampaignChannel = "whatsapp" | "sms" | "email";

export interface SegmentCustomer {
  id: string;
  name: string;
  phone: string;
  email: string;
  /** `YYYY-MM-DD`, or empty. */
  birthday: string;
  createdAt: string;
  lastOrderAt: string | null;
  orderCount: number;
  totalSpent: number;
  tags: readonly string[];
  consent: Record<CampaignChannel, boolean>;
  active: boolean;
}

export interface CustomerSegment {
  id: string;
  label: string;
  customerIds: string[];
}

/** The six fixed segments, then one per tag. Inactive customers belong to none. */
export function buildCustomerSegments(input: {
  customers: readonly SegmentCustomer[];
  nowIso?: string;
}): CustomerSegment[] {
  const now = parseInstant(input.nowIso ?? currentInstant());
  const customers = input.customers.filter((customer) => customer.active);
  const segment = (id: string, label: string, includes: (customer: SegmentCustomer) => boolean) => ({
    id,
    label,
    customerIds: customers.filter(includes).map((customer) => customer.id),
  });
  // False for a customer without a last order date, so one who has an order count but no date
  // lands in "inactive".
  const orderedRecently = (customer: SegmentCustomer) =>
    isWithinLastDays(customer.lastOrderAt, RECENT_ORDER_DAYS, now);
  const orderCount = (customer: SegmentCustomer) => wholeAmount(customer.orderCount);
  // The Set merges spellings such as "VIP" and " vip ", and sorting makes the order of the tag
  // segments independent of the order of the customers.
  const tags = [...new Set(customers.flatMap(tagsOf))].sort();

  return [
    segment("all", "Todos activos", () => true),
    segment("new", "Nuevos", (each) => isWithinLastDays(each.createdAt, NEW_CUSTOMER_DAYS, now)),
    segment(
      "frequent",
      "Frecuentes",
      (each) => orderCount(each) >= FREQUENT_ORDER_COUNT && orderedRecently(each),
    ),
    segment("inactive", "Inactivos", (each) => orderCount(each) > 0 && !orderedRecently(each)),
    segment("high_spend", "Alto consumo", (each) => wholeAmount(each.totalSpent) >= HIGH_SPEND_CENTS),
    segment("birthday", "Cumpleanos", (each) => hasUpcomingBirthday(each.birthday, now)),
    ...tags.map((tag) => segment(`tag:${tag}`, `Etiqueta: ${tag}`, (each) => tagsOf(each).includes(tag))),
  ];
}

/**
 * Serves both to collect the tags and to test membership, so the two sides compare the same
 * spelling. Blank tags are dropped.
 */
function tagsOf(customer: SegmentCustomer): string[] {
  return customer.tags.map((tag) => tag.trim().toLowerCase()).filter(Boolean);
}

/**
 * A future instant does not count as recent, and the far limit is inclusive. If either instant is
 * null the answer is false.
 */
function isWithinLastDays(instant: string | null, days: number, now: number | null): boolean {
  const time = parseInstant(instant);
  return time !== null && now !== null && time <= now && now - time <= days * DAY_MS;
}

/** Counted in UTC days. A birthday stays upcoming until its day is over. */
function hasUpcomingBirthday(birthday: string, now: number | null): boolean {
  const [year, month, day] = birthday.split("-").map((part) => Number.parseInt(part, 10));
  if (!year || !month || !day || now === null) return false;
  const currentYear = new Date(now).getUTCFullYear();
  const thisYears = Date.UTC(currentYear, month - 1, day);
  const next = thisYears + DAY_MS > now ? thisYears : Date.UTC(currentYear + 1, month - 1, day);
  return next - now <= UPCOMING_BIRTHDAY_DAYS * DAY_MS;
}
