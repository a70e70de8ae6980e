// No screen leads here.

import type { DeliveryStatus } from "#src/orders/rules/pedidos/deliveryOrderRules.ts";
import type { OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import type { CustomerOption, DeliveryDriverOption, MarketingConsent } from "./customerRecords.ts";

/** Its statistics count delivery orders only. */
export interface OverviewCustomer extends CustomerOption {
  organizationId: string;
  email: string;
  notes: string;
  birthday: string;
  tags: string[];
  marketingConsent: MarketingConsent;
  active: boolean;
  /**
   * Not comparable with the field of the same name on EngagementCustomer, which counts paid orders
   * of whatever kind.
   */
  orderCount: number;
  totalSpent: number;
  lastOrderAt: string | null;
}

export interface OverviewSupplier {
  id: string;
  organizationId: string;
  name: string;
  contactName: string;
  phone: string;
  email: string;
  notes: string;
  active: boolean;
  purchaseCount: number;
  totalPurchased: number;
}

/**
 * What purchases and expenses share. The branch is required, while the supplier may be null.
 */
interface Outlay {
  id: string;
  organizationId: string;
  branchId: string;
  branchName: string;
  supplierId: string | null;
  supplierName: string | null;
}

export interface OverviewPurchase extends Outlay {
  totalAmount: number;
  /**
   * A list can hold drafts and cancelled purchases beside posted ones, so code that adds up totals
   * has to choose by status.
   */
  status: "draft" | "posted" | "cancelled";
  notes: string;
  purchasedAt: string;
  lineCount: number;
}

export interface OverviewExpense extends Outlay {
  category: string;
  amount: number;
  taxAmount: number;
  paymentMethod: string;
  description: string;
  receiptUri: string;
  spentAt: string;
  createdByUserId: string | null;
  syncStatus: string;
}

export interface OverviewDelivery {
  id: string;
  branchId: string;
  status: OrderStatus;
  deliveryStatus: DeliveryStatus;
  /**
   * May be null while the name, phone and address are still required, so a delivery can exist
   * without a linked customer record.
   */
  customerId: string | null;
  customerName: string;
  phone: string;
  address: string;
  driverUserId: string | null;
  driverName: string | null;
  openedAt: string;
  subtotal: number;
  total: number;
  itemCount: number;
}

/**
 * Purchases and expenses carry their branch name with them, but a delivery has only the branch id,
 * so its name has to be looked up in the branches listed here.
 */
export interface Phase4State {
  branches: { id: string; name: string }[];
  users: DeliveryDriverOption[];
  customers: OverviewCustomer[];
  suppliers: OverviewSupplier[];
  purchases: OverviewPurchase[];
  expenses: OverviewExpense[];
  deliveryOrders: OverviewDelivery[];
}
