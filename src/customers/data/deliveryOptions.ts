import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { CustomerOption, DeliveryDriverOption } from "../rules/customerRecords.ts";
import { SPANISH_ORDER } from "./engagement/engagementLists.ts";

const MAX_CUSTOMER_OPTIONS = 80;

/** The branch's own customers first, then those of every branch. */
export async function loadActiveCustomerOptions(
  db: SqlHandle,
  { organizationId, branchId = null }: { organizationId: string; branchId?: string | null },
): Promise<CustomerOption[]> {
  // Each group stops at the limit on its index, so the list costs the same with any number of customers.
  const group = (branchTest: string) => `SELECT * FROM (
    SELECT id, branch_id, name, phone, address FROM customers
    WHERE ${branchTest} AND active = 1 AND +organization_id = ? ORDER BY name LIMIT ${MAX_CUSTOMER_OPTIONS})`;
  const options = await db.getAllAsync<CustomerOption>(
    `SELECT c.id, c.branch_id AS branchId, b.name AS branchName, c.name, c.phone, c.address
     FROM (${group("branch_id = ?")} UNION ALL ${group("branch_id IS NULL")}) c
     LEFT JOIN branches b ON b.id = c.branch_id
     ORDER BY c.branch_id IS NULL, c.name LIMIT ${MAX_CUSTOMER_OPTIONS}`,
    [branchId, organizationId, organizationId],
  );
  return options.sort(
    (a, b) => Number(!a.branchId) - Number(!b.branchId) || SPANISH_ORDER.compare(a.name, b.name),
  );
}

/**
 * Every active customer who may match. SQL knows no accents, so only the letters that never
 * bear one are compared, in their order; the caller narrows the rest.
 */
export function searchActiveCustomers(
  db: SqlHandle,
  { organizationId, branchId, query }: { organizationId: string; branchId: string; query: string },
): Promise<CustomerOption[]> {
  const pattern = `%${query.toLowerCase().replace(/[^0-9bdfghjklmpqrstvwxyz]*/g, "%")}%`;
  return db.getAllAsync<CustomerOption>(
    `SELECT c.id, c.branch_id AS branchId, b.name AS branchName, c.name, c.phone, c.address
     FROM customers c LEFT JOIN branches b ON b.id = c.branch_id
     WHERE c.organization_id = ? AND c.active = 1 AND (c.branch_id = ? OR c.branch_id IS NULL)
       AND c.name || ' ' || c.phone || ' ' || c.address || ' ' || COALESCE(b.name, '') LIKE ?
     ORDER BY c.branch_id IS NULL, c.name`,
    [organizationId, branchId, pattern],
  );
}

/** Any role may drive. An employee without access rows works in every branch. */
export async function loadDeliveryDriverOptions(
  db: SqlHandle,
  { branchId }: { branchId?: string | null } = {},
): Promise<DeliveryDriverOption[]> {
  const drivers = await db.getAllAsync<DeliveryDriverOption>(
    `SELECT u.id, u.display_name AS displayName, u.role FROM users u
     WHERE COALESCE(u.status, 'active') = 'active' AND (
       ? OR EXISTS (SELECT 1 FROM user_branch_access WHERE user_id = u.id AND branch_id = ?)
       OR NOT EXISTS (SELECT 1 FROM user_branch_access WHERE user_id = u.id)
     )`,
    [!branchId, branchId ?? null],
  );
  return drivers.sort((a, b) => SPANISH_ORDER.compare(a.displayName, b.displayName));
}
