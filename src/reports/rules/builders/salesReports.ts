/*
 * Builds two reports from payments and orders: sales per local day, and the breakdown of a single
 * day by service, waiter and kitchen status. Both group their rows with Map.groupBy and reduce
 * each group to sums, cleaning amounts with wholeAmount as they add. Sales per day come from
 * payments, whereas services and waiters are measured by the totals of paid orders, so the two
 * need not agree.
 */
import { type Instant, localDateKey, startOfLocalDay } from "#src/lib/dates.ts";
import { roundedAverage, sumBy, wholeAmount } from "#src/lib/numbers.ts";
import type { KitchenTicketStatus, ServiceType } from "#src/store/rules/orderVocabulary.ts";

export interface ReportPaymentRow {
  orderId: string;
  amount: number;
  tipAmount: number;
  createdAt: string;
}

export interface ReportPaidOrderRow {
  id: string;
  serviceType: ServiceType;
  total: number;
  openedByUserId: string | null;
  openedByDisplayName: string | null;
}

export interface SalesByPeriodRow {
  /** The local calendar date, `YYYY-MM-DD`. */
  date: string;
  grossSales: number;
  tipAmount: number;
  paymentCount: number;
  orderCount: number;
  avgTicket: number;
}

/** One row for each of the last `days` local days, today last. */
export function buildSalesByPeriodReport(period: {
  now: Instant;
  payments: readonly ReportPaymentRow[];
  days?: number;
}): SalesByPeriodRow[] {
  const { now, days = 7 } = period;
  // Grouped once up front, then looked up by date. Payments outside the window stay in the map
  // under dates that nobody asks for, so the caller need not trim them.
  const paymentsByDate = Map.groupBy(period.payments, (payment) => localDateKey(payment.createdAt));
  return Array.from({ length: days }, (_, index) => {
    // Offsets run from 1 - days up to 0: with 3 days they are -2, -1 and 0. Going through
    // startOfLocalDay keeps the dates right when a day has 23 or 25 hours.
    const date = localDateKey(startOfLocalDay(now, index + 1 - days));
    const payments = paymentsByDate.get(date) ?? [];
    const grossSales = sumBy(payments, (payment) => wholeAmount(payment.amount));
    // An order split over several payments counts once within a day, but again on another day if
    // it was also paid then.
    const orderCount = new Set(payments.map((payment) => payment.orderId)).size;
    return {
      date,
      grossSales,
      tipAmount: sumTips(payments),
      paymentCount: payments.length,
      orderCount,
      avgTicket: roundedAverage(grossSales, orderCount),
    };
  });
}

interface OrderSales {
  orderCount: number;
  grossSales: number;
}

interface WaiterPerformanceRow extends OrderSales {
  userId: string | null;
  displayName: string;
  tipAmount: number;
  avgTicket: number;
}

export interface OperationalDailyReport {
  tipAmount: number;
  /** Tips as a percentage of sales, with one decimal. */
  tipPct: number;
  openOrderCount: number;
  occupiedTableCount: number;
  serviceBreakdown: (OrderSales & { serviceType: ServiceType })[];
  waiterPerformance: WaiterPerformanceRow[];
  kitchenTicketBreakdown: { status: KitchenTicketStatus; count: number }[];
  pendingPrintJobCount: number;
}

export interface OperationalDay {
  grossSales: number;
  openOrderCount: number;
  occupiedTableCount: number;
  payments: readonly ReportPaymentRow[];
  paidOrders: readonly ReportPaidOrderRow[];
  kitchenTickets: readonly { status: KitchenTicketStatus }[];
  printJobs: readonly { status: string }[];
}

export function buildOperationalDailyReport(day: OperationalDay): OperationalDailyReport {
  // Tips come from all the payments given, including those whose order is not among the paid ones.
  const tipAmount = sumTips(day.payments);
  const grossSales = wholeAmount(day.grossSales);
  const ticketsByStatus = Map.groupBy(day.kitchenTickets, (ticket) => ticket.status);
  // The factor 1000 followed by a division by 10 keeps one decimal: 455 of tips on 3000 of sales
  // gives 151.67, then 152, then 15.2. A print job counts as pending in any status but "printed",
  // so an expired one is included.
  return {
    tipAmount,
    tipPct: roundedAverage(tipAmount * 1000, grossSales) / 10,
    openOrderCount: day.openOrderCount,
    occupiedTableCount: day.occupiedTableCount,
    serviceBreakdown: salesByService(day.paidOrders),
    waiterPerformance: salesByWaiter(day),
    kitchenTicketBreakdown: [...ticketsByStatus].map(([status, tickets]) => ({
      status,
      count: tickets.length,
    })),
    pendingPrintJobCount: day.printJobs.filter((job) => job.status !== "printed").length,
  };
}

function salesByService(
  paidOrders: readonly ReportPaidOrderRow[],
): OperationalDailyReport["serviceBreakdown"] {
  // Services without a paid order get no row.
  return [...Map.groupBy(paidOrders, (order) => order.serviceType)]
    .map(([serviceType, orders]) => ({ serviceType, ...salesOf(orders) }))
    .sort(bySalesDescending);
}

function salesByWaiter({ paidOrders, payments }: OperationalDay): WaiterPerformanceRow[] {
  // Indexed by order so that a waiter's tips are found through the orders they opened, whoever
  // took the payment.
  const paymentsByOrder = Map.groupBy(payments, (payment) => payment.orderId);
  // An empty user id is turned into null, so that such orders share one row with those that have
  // no user. The name comes from the first order of the group, and later orders are not searched
  // for a better one.
  return [...Map.groupBy(paidOrders, (order) => order.openedByUserId || null)]
    .map(([userId, orders]) => {
      const sales = salesOf(orders);
      return {
        userId,
        displayName: orders[0]?.openedByDisplayName?.trim() || "Sin usuario",
        ...sales,
        tipAmount: sumBy(orders, (order) => sumTips(paymentsByOrder.get(order.id) ?? [])),
        avgTicket: roundedAverage(sales.grossSales, sales.orderCount),
      };
    })
    .sort(bySalesDescending);
}

function salesOf(orders: readonly ReportPaidOrderRow[]): OrderSales {
  return { orderCount: orders.length, grossSales: sumBy(orders, (order) => wholeAmount(order.total)) };
}

function sumTips(payments: readonly ReportPaymentRow[]): number {
  return sumBy(payments, (payment) => wholeAmount(payment.tipAmount));
}

/**
 * The sort is stable, so groups with equal sales keep the order in which they first appear among
 * the orders.
 */
function bySalesDescending(a: OrderSales, b: OrderSales): number {
  return b.grossSales - a.grossSales;
}
