import { isOneOf } from "#src/lib/isOneOf.ts";

export const ADMIN_EXPENSE_STATUSES = ["draft", "posted", "voided"] as const;
export type AdminExpenseStatus = (typeof ADMIN_EXPENSE_STATUSES)[number];

export const ADMIN_EXPENSE_STATUS_LABELS: Record<AdminExpenseStatus, string> = {
  draft: "Borrador",
  posted: "Registrado",
  voided: "Cancelado",
};

export const ADMIN_EXPENSE_PAYMENT_METHODS = ["cash", "card", "transfer", "other"] as const;
export type AdminExpensePaymentMethod = (typeof ADMIN_EXPENSE_PAYMENT_METHODS)[number];

export const ADMIN_EXPENSE_PAYMENT_METHOD_LABELS: Record<AdminExpensePaymentMethod, string> = {
  cash: "Efectivo",
  card: "Tarjeta",
  transfer: "Transferencia",
  other: "Otro",
};

export const isAdminExpenseStatus = isOneOf(ADMIN_EXPENSE_STATUSES);

/** The server may know ways to pay that this device doesn't. */
export function knownPaymentMethod(method: string): AdminExpensePaymentMethod {
  return ADMIN_EXPENSE_PAYMENT_METHODS.find((known) => known === method) ?? "other";
}

/** What an edit can change. */
export interface AdminExpenseValues {
  /** Null for an expense of the whole organization. */
  branchId: string | null;
  supplierId: string | null;
  category: string;
  amountCents: number;
  taxCents: number;
  paymentMethod: string;
  occurredAt?: string;
  notes: string;
  status: AdminExpenseStatus;
}

export interface AdminExpenseInput extends AdminExpenseValues {
  /** Made on the device, so that the server can tell a repeated request from a second expense. */
  id: string;
  occurredAt: string;
  /** A supplier that is not in the directory, as it was typed. */
  supplierNameText: string;
  isInventoryPurchase: boolean;
}

export interface AdminExpense extends AdminExpenseInput {
  organizationId: string;
  supplierName: string | null;
  /** Whether an inventory purchase has been broken down into stock lines on the server. */
  breakdownStatus: "pending" | "settled" | "not_applicable";
  receiptPhotoUrl: string | null;
  createdAt: string;
  updatedAt: string;
}
