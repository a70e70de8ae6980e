/*
 * Gives the shapes of suppliers and their purchases, both as they are sent and as they come back
 * with ids, organization and timestamps. Each status list is the source of its own union type,
 * which in turn types the labels, and of its guard. A status added to a list therefore fails to
 * compile until it has a label.
 */
import { isOneOf } from "#src/lib/isOneOf.ts";

export const ADMIN_SUPPLIER_STATUSES = ["active", "disabled"] as const;
export type AdminSupplierStatus = (typeof ADMIN_SUPPLIER_STATUSES)[number];

export const ADMIN_SUPPLIER_STATUS_LABELS: Record<AdminSupplierStatus, string> = {
  active: "Activo",
  disabled: "Inactivo",
};

export const ADMIN_SUPPLIER_PURCHASE_STATUSES = ["received", "voided"] as const;
type AdminSupplierPurchaseStatus = (typeof ADMIN_SUPPLIER_PURCHASE_STATUSES)[number];

export const ADMIN_SUPPLIER_PURCHASE_STATUS_LABELS: Record<AdminSupplierPurchaseStatus, string> = {
  received: "Recibida",
  voided: "Cancelada",
};

export const isAdminSupplierStatus = isOneOf(ADMIN_SUPPLIER_STATUSES);

/** @public */
export const isAdminSupplierPurchaseStatus = isOneOf(ADMIN_SUPPLIER_PURCHASE_STATUSES);

export interface AdminSupplierInput {
  /** Null for a supplier of the whole organization. */
  branchId: string | null;
  name: string;
  contactName: string;
  phone: string;
  email: string;
  status: AdminSupplierStatus;
  notes: string;
}

export interface AdminSupplier extends AdminSupplierInput {
  id: string;
  organizationId: string;
  createdAt: string;
  updatedAt: string;
}

/**
 * A line as numbers, not as typed text: a cost written "19.50" in the form is 1950 here.
 */
interface PurchaseLine {
  ingredientId: string;
  quantity: number;
  unitCostCents: number;
}

/**
 * The date is optional because a blank one in the form becomes undefined.
 */
export interface AdminSupplierPurchaseInput {
  branchId: string;
  supplierId: string;
  invoiceNumber?: string;
  occurredAt?: string;
  items: PurchaseLine[];
}

export interface AdminSupplierPurchase {
  id: string;
  organizationId: string;
  branchId: string | null;
  supplierId: string;
  supplierName: string;
  /** May be empty. */
  invoiceNumber: string;
  totalCents: number;
  occurredAt: string;
  status: AdminSupplierPurchaseStatus;
  /**
   * Counts the lines, since the lines themselves aren't part of this shape.
   */
  itemCount: number;
  createdAt: string;
  updatedAt: string;
}

export interface AdminSupplierDetail {
  supplier: AdminSupplier;
  purchases: AdminSupplierPurchase[];
}
