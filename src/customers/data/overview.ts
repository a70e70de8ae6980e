// No screen leads here.

import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { IS_OPEN_ORDER } from "#src/store/database/statusSql.ts";
import { type Stored, withActiveFlag } from "#src/store/rules/storedRow.ts";
import { listLiveBranches } from "#src/store/workspace/liveBranches.ts";
import type {
  OverviewCustomer,
  OverviewDelivery,
  OverviewExpense,
  OverviewPurchase,
  OverviewSupplier,
  Phase4State,
} from "../rules/overviewRecords.ts";
import {
  MARKETING_PROFILE_COLUMNS,
  MARKETING_PROFILE_JOIN,
  type MarketingProfileColumns,
  withMarketingProfile,
} from "./marketingProfile.ts";

/**
 * A customer as the query gives it: tags and marketingConsent are left out because they are built
 * afterwards from the marketing columns.
 */
type CustomerRow = Stored<Omit<OverviewCustomer, "tags" | "marketingConsent">> & MarketingProfileColumns;

/**
 * Purchases and expenses share these columns. They need the table under the alias outlay, and the
 * aliases b and s from OUTLAY_JOINS, so the two constants go together.
 */
const OUTLAY_COLUMNS = `outlay.id, outlay.organization_id AS organizationId, outlay.branch_id AS branchId,
  b.name AS branchName, outlay.supplier_id AS supplierId, s.name AS supplierName`;

/**
 * The branch is required, so a row whose branch is not on the device drops out. The supplier is
 * optional: without one the row stays and supplierName is null.
 */
const OUTLAY_JOINS = `JOIN branches b ON b.id = outlay.branch_id
  LEFT JOIN suppliers s ON s.id = outlay.supplier_id`;

/** One overview of the device's customers, suppliers, purchases, expenses and deliveries under way. */
export async function loadPhase4State(db: SqlHandle): Promise<Phase4State> {
  // The queries run one after another, each awaited before the next starts.
  return {
    branches: await listLiveBranches(db),
    users: await db.getAllAsync(
      "SELECT id, display_name AS displayName, role FROM users ORDER BY created_at, rowid",
    ),
    customers: await loadCustomers(db),
    suppliers: await loadSuppliers(db),
    purchases: await loadPurchases(db),
    expenses: await loadExpenses(db),
    deliveryOrders: await loadDeliveries(db),
  };
}

async function loadCustomers(db: SqlHandle): Promise<OverviewCustomer[]> {
  // Orders are reached only through their delivery details, so a takeout or table order without
  // them does not count. Grouping gives one row per customer, and the left joins keep those with
  // no deliveries, at 0 orders, 0 spent and a null lastOrderAt. Two paid orders of 100 and 50 and
  // a cancelled one of 80 give an orderCount of 3 but a totalSpent of 150.
  const rows = await db.getAllAsync<CustomerRow>(
    `SELECT c.id, c.organization_id AS organizationId, c.branch_id AS branchId, b.name AS branchName, c.name,
       c.phone, c.email, c.address, c.notes, c.birthday, c.active, ${MARKETING_PROFILE_COLUMNS},
       COUNT(o.id) AS orderCount, COALESCE(SUM(o.total) FILTER (WHERE o.status = 'paid'), 0) AS totalSpent,
       MAX(o.opened_at) AS lastOrderAt
     FROM customers c ${MARKETING_PROFILE_JOIN}
     LEFT JOIN branches b ON b.id = c.branch_id
     LEFT JOIN order_delivery_details delivery ON delivery.customer_id = c.id
     LEFT JOIN orders o ON o.id = delivery.order_id
     GROUP BY c.id ORDER BY c.active DESC, c.name`,
  );
  // The marketing columns are folded into tags and consent first; consent is then renamed to the
  // field that the overview uses.
  return rows.map((row) => {
    const { consent, ...customer } = withActiveFlag(withMarketingProfile(row));
    return { ...customer, marketingConsent: consent };
  });
}

async function loadSuppliers(db: SqlHandle): Promise<OverviewSupplier[]> {
  // The count takes in purchases of whatever status, the sum only posted ones: one posted at 200
  // and another at 70 that is not give a purchaseCount of 2 and a totalPurchased of 200. A
  // supplier without purchases stays, with 0 for both.
  const rows = await db.getAllAsync<Stored<OverviewSupplier>>(
    `SELECT s.id, s.organization_id AS organizationId, s.name, s.contact_name AS contactName, s.phone, s.email,
       s.notes, s.active, COUNT(p.id) AS purchaseCount,
       COALESCE(SUM(p.total_amount) FILTER (WHERE p.status = 'posted'), 0) AS totalPurchased
     FROM suppliers s LEFT JOIN supplier_purchases p ON p.supplier_id = s.id
     GROUP BY s.id ORDER BY s.active DESC, s.name`,
  );
  return rows.map(withActiveFlag);
}

function loadPurchases(db: SqlHandle): Promise<OverviewPurchase[]> {
  // Lines are counted in a subquery because joining them would repeat the purchase once per line.
  // Only the latest 120 purchases are given.
  return db.getAllAsync(
    `SELECT ${OUTLAY_COLUMNS}, outlay.total_amount AS totalAmount, outlay.status, outlay.notes,
       outlay.purchased_at AS purchasedAt,
       (SELECT COUNT(*) FROM supplier_purchase_lines WHERE purchase_id = outlay.id) AS lineCount
     FROM supplier_purchases outlay ${OUTLAY_JOINS}
     ORDER BY outlay.purchased_at DESC LIMIT 120`,
  );
}

function loadExpenses(db: SqlHandle): Promise<OverviewExpense[]> {
  // Only the latest 160 expenses are given. Their sync status does not filter them; it travels
  // with the row.
  return db.getAllAsync(
    `SELECT ${OUTLAY_COLUMNS}, outlay.category, outlay.amount, outlay.tax_amount AS taxAmount,
       outlay.payment_method AS paymentMethod, outlay.description, outlay.receipt_uri AS receiptUri,
       outlay.spent_at AS spentAt, outlay.created_by_user_id AS createdByUserId, outlay.sync_status AS syncStatus
     FROM expenses outlay ${OUTLAY_JOINS}
     ORDER BY outlay.spent_at DESC LIMIT 160`,
  );
}

function loadDeliveries(db: SqlHandle): Promise<OverviewDelivery[]> {
  // The inner join leaves out an order whose delivery details are not on this device, while one
  // without a driver stays with a null driverName. itemCount adds up quantities, not lines: lines
  // of 2 and 3 and a cancelled one of 1 give 5, and an order without lines gives 0.
  return db.getAllAsync(
    `SELECT o.id, o.branch_id AS branchId, o.status, d.delivery_status AS deliveryStatus,
       d.customer_id AS customerId, d.customer_name AS customerName, d.phone, d.address,
       d.driver_user_id AS driverUserId, driver.display_name AS driverName, o.opened_at AS openedAt,
       o.subtotal, o.total,
       (SELECT COALESCE(SUM(quantity), 0) FROM order_lines WHERE order_id = o.id AND status <> 'cancelled')
         AS itemCount
     FROM orders o JOIN order_delivery_details d ON d.order_id = o.id
     LEFT JOIN users driver ON driver.id = d.driver_user_id
     WHERE o.service_type = 'delivery' AND o.status ${IS_OPEN_ORDER}
     ORDER BY o.opened_at DESC`,
  );
}
