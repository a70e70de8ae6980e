/*
 * Reads the organization's customers, gift cards and promotions from the local database and turns
 * the rows into the records that the rest of the engagement code works with. Customers come in two
 * forms, one with their purchase statistics and one cut down to what a charge needs. Gift cards
 * and promotions share one scope: the same columns, the same branch join and one filter that
 * returns either the whole organization's rows or those usable at one branch. Both tables must be
 * aliased `listed` for these shared pieces to fit. The functions only read, so they run on any
 * handle, inside a transaction or not.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { selectValue } from "#src/store/database/sql.ts";
import { type Stored, withActiveFlag } from "#src/store/rules/storedRow.ts";
import type {
  CustomerChoice,
  EngagementCustomer,
  EngagementGiftCard,
  EngagementPromotion,
} from "../../rules/engagement/engagementRecords.ts";
import {
  MARKETING_PROFILE_COLUMNS,
  MARKETING_PROFILE_JOIN,
  type MarketingProfileColumns,
  withMarketingProfile,
} from "../marketingProfile.ts";

/**
 * `tags` and `consent` are left out because they do not come as such: the query selects the
 * marketing profile columns and `withMarketingProfile` makes them from those.
 */
type CustomerRow = Stored<Omit<EngagementCustomer, "tags" | "consent">> & MarketingProfileColumns;

/** `usableAt` keeps only what is active and good at that branch. Dates are not looked at. */
type ListScope = { organizationId: string; usableAt?: string };

/** SQLite would put "Ángel" and "ana" after "Zoe", where nobody looks for them. */
export const SPANISH_ORDER = new Intl.Collator("es-MX");

/** The organization's active customers, by name, in one query however many they are. */
export async function loadEngagementCustomers(
  db: SqlHandle,
  organizationId: string,
): Promise<EngagementCustomer[]> {
  // Orders are summed per customer before the join, so many orders cannot multiply the customer's
  // row. Two paid orders of 100 and 250 give orderCount 2 and totalSpent 350, while an order in
  // another status adds nothing. A customer with no paid order still appears, with zeros and a
  // null lastOrderAt. The loyalty account is joined as it is, which relies on one account row per
  // customer.
  const rows = await db.getAllAsync<CustomerRow>(
    `SELECT c.id, c.branch_id AS branchId, c.name, c.phone, c.email, c.birthday, c.created_at AS createdAt,
       c.active, visits.lastOrderAt, COALESCE(visits.orderCount, 0) AS orderCount,
       COALESCE(visits.totalSpent, 0) AS totalSpent, COALESCE(account.points_balance, 0) AS pointsBalance,
       COALESCE(account.lifetime_points, 0) AS lifetimePoints, ${MARKETING_PROFILE_COLUMNS}
     FROM customers c ${MARKETING_PROFILE_JOIN}
     LEFT JOIN customer_loyalty_accounts account ON account.customer_id = c.id
     LEFT JOIN (
       SELECT customer_id, COUNT(*) AS orderCount, SUM(total) AS totalSpent, MAX(closed_at) AS lastOrderAt
       FROM orders WHERE status = 'paid' AND customer_id IS NOT NULL GROUP BY customer_id
     ) visits ON visits.customer_id = c.id
     WHERE c.organization_id = ? AND c.active = 1 ORDER BY c.name`,
    organizationId,
  );
  return rows.map((row) => withActiveFlag(withMarketingProfile(row)));
}

/**
 * The same customers with only what a cashier sees of them: their statistics would make each charge read
 * the whole history. Thousands of rows cross the bridge several times faster as one text.
 */
export async function loadCustomerChoices(db: SqlHandle, organizationId: string): Promise<CustomerChoice[]> {
  // The aggregate answers a single row with a single text, whose inner arrays carry no keys. A
  // customer without a loyalty account gets 0 points instead of null.
  const json = await selectValue<string>(
    db,
    `SELECT json_group_array(json_array(c.id, c.name, c.phone, COALESCE(account.points_balance, 0)))
     FROM customers c LEFT JOIN customer_loyalty_accounts account ON account.customer_id = c.id
     WHERE c.organization_id = ? AND c.active = 1`,
    organizationId,
  );
  // The positions must match the json_array of the query, because nothing checks the parsed text
  // against this type: swapping two columns there would silently swap two fields here.
  const rows: [id: string, name: string, phone: string, pointsBalance: number][] = JSON.parse(json ?? "[]");
  return rows
    .map(([id, name, phone, pointsBalance]) => ({ id, name, phone, pointsBalance }))
    .sort((a, b) => SPANISH_ORDER.compare(a.name, b.name));
}

/**
 * Newest issued first. The left joins keep a card that has no branch or no customer, with a null
 * name for it.
 */
export function loadGiftCards(db: SqlHandle, scope: ListScope): Promise<EngagementGiftCard[]> {
  // This condition applies only when the scope has a branch. It is tested before the LIMIT, so
  // void or spent cards do not use up the 160 places of a usable list.
  const filter = scopeFilter(scope, "listed.status = 'active' AND listed.current_balance > 0");
  return db.getAllAsync(
    `SELECT ${SCOPE_COLUMNS}, listed.customer_id AS customerId, c.name AS customerName, listed.code,
       listed.initial_balance AS initialBalance, listed.current_balance AS currentBalance, listed.status,
       listed.notes, listed.issued_at AS issuedAt, listed.expires_at AS expiresAt
     FROM gift_cards listed ${BRANCH_JOIN} LEFT JOIN customers c ON c.id = listed.customer_id
     WHERE ${filter.sql} ORDER BY listed.issued_at DESC LIMIT 160`,
    filter.params,
  );
}

export async function loadPromotions(db: SqlHandle, scope: ListScope): Promise<EngagementPromotion[]> {
  // Without a branch, disabled promotions are listed too. Active ones sort first, so the limit of
  // 120 drops disabled promotions before any active one.
  const filter = scopeFilter(scope, "listed.active = 1");
  const rows = await db.getAllAsync<Stored<EngagementPromotion>>(
    `SELECT ${SCOPE_COLUMNS}, listed.name, listed.active, listed.type, listed.value, listed.starts_at AS startsAt,
       listed.ends_at AS endsAt, listed.requires_authorization AS requiresAuthorization,
       listed.created_at AS createdAt, listed.updated_at AS updatedAt
     FROM promotions listed ${BRANCH_JOIN}
     WHERE ${filter.sql} ORDER BY listed.active DESC, listed.updated_at DESC LIMIT 120`,
    filter.params,
  );
  // The override must come after the spread, which still carries the stored number for
  // `requiresAuthorization`.
  return rows.map((row) => ({
    ...withActiveFlag(row),
    requiresAuthorization: row.requiresAuthorization === 1,
  }));
}

/** For a query whose table goes by the name `listed`. */
export const SCOPE_COLUMNS = `listed.id, listed.organization_id AS organizationId, listed.branch_id AS branchId,
  b.name AS branchName`;

/**
 * A left join, because a null branch_id means the row belongs to the whole organization and an
 * inner join would hide it. `SCOPE_COLUMNS` reads `b.name`, so a query that uses those columns
 * needs this join as well.
 */
export const BRANCH_JOIN = "LEFT JOIN branches b ON b.id = listed.branch_id";

/**
 * The parameters stand in the order of the question marks: for branch "b1" they are the
 * organization, then "b1". `isActive` goes into the SQL as text, so it has to be a condition
 * written in code, not a value from input.
 */
function scopeFilter({ organizationId, usableAt }: ListScope, isActive: string) {
  const ofOrganization = "listed.organization_id = ?";
  // Only undefined lifts the filter. An empty string still narrows the list, down to active rows
  // with no branch or with an empty one.
  if (usableAt === undefined) return { sql: ofOrganization, params: [organizationId] };
  return {
    sql: `${ofOrganization} AND (listed.branch_id IS NULL OR listed.branch_id = ?) AND ${isActive}`,
    params: [organizationId, usableAt],
  };
}
