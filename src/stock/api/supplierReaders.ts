/*
 * Readers for suppliers and their purchases, built from strict fields: a wrong value fails the
 * reply, and just the branch may be null. The supplier reader comes from a function because its
 * callers differ in the message for an unknown status. The detail joins one supplier with a list
 * of purchases and reuses both readers.
 */
import * as read from "#src/lib/readers.ts";
import {
  ADMIN_SUPPLIER_PURCHASE_STATUSES,
  ADMIN_SUPPLIER_STATUSES,
  type AdminSupplier,
  type AdminSupplierDetail,
  type AdminSupplierPurchase,
} from "../rules/suppliers/adminSupplierRecords.ts";

/** Without a message of its own, an unknown status fails like any other field. */
export function supplierReader(unknownStatusMessage?: string): read.Reader<AdminSupplier> {
  return read.record({
    id: read.text,
    organizationId: read.text,
    branchId: read.nullable(read.text),
    name: read.text,
    contactName: read.text,
    phone: read.text,
    email: read.text,
    status: read.oneOf(ADMIN_SUPPLIER_STATUSES, unknownStatusMessage),
    notes: read.text,
    createdAt: read.text,
    updatedAt: read.text,
  });
}

/**
 * A status such as "gone" rejects the whole list with this message, where a reader made without
 * one says "Respuesta invalida: status."
 */
export const supplier = supplierReader("El backend devolvio un estado de proveedor invalido.");

/**
 * An unknown purchase status is refused too, not replaced with a default that could misstate
 * whether the purchase stands.
 */
export const purchase: read.Reader<AdminSupplierPurchase> = read.record({
  id: read.text,
  organizationId: read.text,
  branchId: read.nullable(read.text),
  supplierId: read.text,
  supplierName: read.text,
  invoiceNumber: read.text,
  totalCents: read.number,
  occurredAt: read.text,
  status: read.oneOf(ADMIN_SUPPLIER_PURCHASE_STATUSES, "El backend devolvio un estado de compra invalido."),
  itemCount: read.number,
  createdAt: read.text,
  updatedAt: read.text,
});

export const supplierDetail: read.Reader<AdminSupplierDetail> = read.record({
  supplier,
  purchases: read.list(purchase),
});
