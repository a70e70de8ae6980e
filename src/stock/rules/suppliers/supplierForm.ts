/*
 * Turns a supplier into form values and back, with the checks in between. The form differs from
 * the input only in its branch, where an empty string takes the place of null, and the two
 * converters translate it in both directions. Validation gets the text untrimmed; trimming happens
 * in supplierFormToInput.
 */
import { isValidEmail } from "#src/identity/rules/signIn/credentials.ts";
import { formValidation, isBlank, isLongerThan } from "#src/lib/formValidation.ts";
import {
  type AdminSupplier,
  type AdminSupplierInput,
  isAdminSupplierStatus,
} from "./adminSupplierRecords.ts";

export const SUPPLIER_LIMITS = { name: 180, contactName: 160, phone: 40, email: 180, notes: 1000 };

/** An empty branch stands for the whole organization. */
export type AdminSupplierForm = Omit<AdminSupplierInput, "branchId"> & { branchId: string };

export function newSupplierForm(branchId: string): AdminSupplierForm {
  return { branchId, name: "", contactName: "", phone: "", email: "", status: "active", notes: "" };
}

/**
 * Picks the editable fields by name, so the id, organization and timestamps stay out of the form.
 */
export function supplierToForm(supplier: AdminSupplier): AdminSupplierForm {
  const { branchId, name, contactName, phone, email, status, notes } = supplier;
  return { branchId: branchId ?? "", name, contactName, phone, email, status, notes };
}

export function validateAdminSupplierForm(form: AdminSupplierForm) {
  // The subject brings its own verb because the Spanish must agree: "El nombre admite" but "Las
  // notas admiten".
  const overLimit = (field: keyof typeof SUPPLIER_LIMITS, subject: string) =>
    isLongerThan(form[field], SUPPLIER_LIMITS[field]) &&
    `${subject} hasta ${SUPPLIER_LIMITS[field]} caracteres.`;
  // The email is optional, so its format matters only once something is typed. The length message
  // goes first when both apply.
  const badEmail = !isBlank(form.email) && !isValidEmail(form.email);
  return formValidation({
    name: isBlank(form.name) ? "Captura el nombre del proveedor." : overLimit("name", "El nombre admite"),
    contactName: overLimit("contactName", "El contacto admite"),
    phone: overLimit("phone", "El teléfono admite"),
    email: overLimit("email", "El correo admite") || (badEmail && "Captura un correo valido."),
    status: !isAdminSupplierStatus(form.status) && "Selecciona un estado valido.",
    notes: overLimit("notes", "Las notas admiten"),
  });
}

/**
 * The branch needs || here, as ?? would let the empty string through as an id.
 */
export function supplierFormToInput(form: AdminSupplierForm): AdminSupplierInput {
  return {
    branchId: form.branchId || null,
    name: form.name.trim(),
    contactName: form.contactName.trim(),
    phone: form.phone.trim(),
    email: form.email.trim(),
    status: form.status,
    notes: form.notes.trim(),
  };
}
