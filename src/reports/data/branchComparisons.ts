/*
 * Gathers the figures that set branches side by side into one flat list of rows. The branch rows
 * passed in already hold sales for the day and the week, so those become rows without another
 * read. The other comparisons each run one grouped query over the day, wrapped by the same outer
 * query that adds the branch's name, ranks and cuts. That wrapper names the period once as the
 * table `day`, so a grouped query can refer to it repeatedly without binding more parameters.
 */
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import type { ComparisonRow } from "../rules/builders/multiBranchReport.ts";
import type { BranchStatus } from "./branchStatus.ts";
import type { Period } from "./reportScope.ts";
import { ORDER_LINES } from "./soldItemReads.ts";

/**
 * The limit is for all branches together, not for each: a branch with small figures may have no
 * row in a comparison.
 */
const ROWS_PER_COMPARISON = 24;

interface Comparison {
  type: ComparisonRow["type"];
  /** Gives `branch_id`, `label`, `value` and `count` for the period in the table `day`. */
  groups: string;
  /**
   * Pasted into ORDER BY as a column name. Deliveries rank by count because an unpaid one has a
   * value of 0.
   */
  rankedBy: "value" | "count";
}

const IN_DAY = "BETWEEN (SELECT start FROM day) AND (SELECT finish FROM day)";
/**
 * Expects the table `orders` under the alias `o`.
 */
const PAID_IN_DAY = `o.status = 'paid' AND o.closed_at ${IN_DAY}`;
/**
 * Discounts are not taken off here: two dishes at 1000 give a value of 2000 and a count of 2.
 */
const LINE_FIGURES = "SUM(l.quantity * l.unit_price) AS value, SUM(l.quantity) AS count";

/** A `+` keeps SQLite from grouping along the branch's index, which would walk its whole history. */
const COMPARISONS: Comparison[] = [
  {
    type: "product",
    groups: `SELECT o.branch_id, l.name AS label, ${LINE_FIGURES} FROM ${ORDER_LINES}
      WHERE ${PAID_IN_DAY} AND l.status <> 'cancelled' GROUP BY +o.branch_id, l.menu_item_id, l.name`,
    rankedBy: "value",
  },
  {
    type: "category",
    groups: `SELECT o.branch_id, COALESCE(category.name, '') AS label, ${LINE_FIGURES} FROM ${ORDER_LINES}
      LEFT JOIN menu_items item ON item.id = l.menu_item_id
      LEFT JOIN menu_categories category ON category.id = item.category_id
      WHERE ${PAID_IN_DAY} AND l.status <> 'cancelled' GROUP BY +o.branch_id, category.id`,
    rankedBy: "value",
  },
  {
    type: "expense",
    groups: `SELECT branch_id, category AS label, SUM(amount) AS value, COUNT(*) AS count FROM expenses
      WHERE branch_id IN (SELECT id FROM branches) AND spent_at ${IN_DAY} GROUP BY branch_id, category`,
    rankedBy: "value",
  },
  {
    type: "staff",
    groups: `SELECT o.branch_id, COALESCE(opener.display_name, 'Sin usuario') AS label,
        SUM(o.total) AS value, COUNT(*) AS count
      FROM orders o LEFT JOIN users opener ON opener.id = o.opened_by_user_id
      WHERE ${PAID_IN_DAY} GROUP BY +o.branch_id, o.opened_by_user_id`,
    rankedBy: "value",
  },
  {
    type: "delivery",
    groups: `SELECT o.branch_id, d.delivery_status AS label,
        SUM(CASE o.status WHEN 'paid' THEN o.total ELSE 0 END) AS value, COUNT(*) AS count
      FROM orders o CROSS JOIN order_delivery_details d ON d.order_id = o.id
      WHERE o.id IN (SELECT id FROM orders WHERE service_type = 'delivery' AND opened_at ${IN_DAY}
               UNION SELECT id FROM orders WHERE service_type = 'delivery' AND closed_at ${IN_DAY})
      GROUP BY +o.branch_id, d.delivery_status`,
    rankedBy: "count",
  },
];

export async function loadBranchComparisons(
  db: SqlHandle,
  day: Period,
  branches: readonly BranchStatus[],
): Promise<ComparisonRow[]> {
  const rows = branches.flatMap(comparePeriods);
  // The rows follow the order of COMPARISONS, after those of the periods.
  for (const comparison of COMPARISONS) rows.push(...(await loadComparison(db, day, comparison)));
  return rows;
}

/**
 * A branch without sales still gets both rows, with zeros, while a grouped query gives rows only
 * for groups that exist.
 */
function comparePeriods(branch: BranchStatus): ComparisonRow[] {
  const row = { type: "period", branchId: branch.branchId, branchName: branch.branchName } as const;
  return [
    { ...row, period: "today", label: "Hoy", value: branch.todaySales, count: branch.todayOrderCount },
    {
      ...row,
      period: "week",
      label: "Últimos 7 días",
      value: branch.weekSales,
      count: branch.weekOrderCount,
    },
  ];
}

/**
 * The period is the only bound value; the other parts of the text are constants from above.
 * Deleted branches drop out before the limit applies, so they take no place from live ones.
 */
function loadComparison(db: SqlHandle, day: Period, { type, groups, rankedBy }: Comparison) {
  return db.getAllAsync<ComparisonRow>(
    `WITH day (start, finish) AS (VALUES (?, ?))
     SELECT '${type}' AS type, 'today' AS period, b.id AS branchId, b.name AS branchName,
            grouped.label, grouped.value, grouped.count
     FROM (${groups}) grouped CROSS JOIN branches b ON b.id = grouped.branch_id
     WHERE b.deleted_at IS NULL ORDER BY grouped.${rankedBy} DESC LIMIT ${ROWS_PER_COMPARISON}`,
    day,
  );
}
