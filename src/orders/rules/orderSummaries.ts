import type { OrderStatus, ServiceType } from "#src/store/rules/orderVocabulary.ts";
import type { TableLayout } from "./floor/tableLayout.ts";
import type { DeliveryStatus } from "./pedidos/deliveryOrderRules.ts";

type OpenOrderSummary = {
  id: string;
  status: OrderStatus;
  customerName: string;
  openedAt: string;
  total: number;
  /** Units of the lines that are not cancelled. */
  itemCount: number;
};

export type TakeoutOrderSummary = OpenOrderSummary & {
  folio: string;
  publicOrderId: string | null;
  customerId: string | null;
  subtotal: number;
};

export type DeliveryOrderSummary = OpenOrderSummary & {
  folio: string;
  deliveryStatus: DeliveryStatus;
  /** Another device took it, so this one knows neither its trip nor its driver. */
  takenElsewhere: boolean;
  customerId: string | null;
  phone: string;
  address: string;
  notes: string;
  publicOrderId: string | null;
  driverUserId: string | null;
  driverName: string | null;
  subtotal: number;
};

export type PlatformOrderSummary = OpenOrderSummary & { source: "uber" | "rappi" };

export type PosTableOverview = TableLayout & {
  takeoutOrders: TakeoutOrderSummary[];
  deliveryOrders: DeliveryOrderSummary[];
  platformOrders: PlatformOrderSummary[];
};

export type ClosedTableOrderSummary = {
  id: string;
  status: OrderStatus;
  serviceType: ServiceType;
  folio: number | null;
  /** Null for an order to go, which is listed only while a payment of it is to be settled. */
  tableId: string | null;
  tableNumber: string | null;
  roomName: string | null;
  customerName: string;
  openedAt: string;
  closedAt: string | null;
  total: number;
  paidAmount: number;
  paymentCount: number;
  /** What terminals have yet to confirm. */
  pendingAmount: number;
  /** What was received above the total. */
  overpaidAmount: number;
  openedByUserId: string | null;
  openedByDisplayName: string | null;
};
