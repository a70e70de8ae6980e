/*
 * Draws a supplier's row in the directory, and the status pill that the detail sheet reuses. The
 * row keeps no state: its buttons either call the directory, for the detail and the status change,
 * or hand the supplier to `onEdit`. Permission to change the supplier decides whether the edit and
 * status buttons exist at all.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Row, Spacer } from "#src/ui/layout/Stack.tsx";
import { branchLabel } from "../../rules/stockTexts.ts";
import {
  ADMIN_SUPPLIER_STATUS_LABELS,
  type AdminSupplier,
} from "../../rules/suppliers/adminSupplierRecords.ts";
import { Entry } from "../Entry.tsx";
import type { Suppliers } from "./useSuppliers.ts";

interface SupplierEntryProps {
  directory: Suppliers;
  supplier: AdminSupplier;
  onEdit(supplier: AdminSupplier): unknown;
}

export function SupplierEntry({ directory, supplier, onEdit }: SupplierEntryProps) {
  const { admin } = directory;
  // This one test picks both the wording and the look of the last button, so a status other than
  // "active" is offered "Restaurar".
  const active = supplier.status === "active";
  // The first filled field wins. With no contact name and a phone of "5512345678", the subtitle
  // starts with that number.
  const contact = supplier.contactName || supplier.phone || supplier.email || "Sin contacto";
  // The status button looks busy under the supplier's id, which is the id `toggleStatus` gives to
  // its row action.
  return (
    <Entry
      icon="building"
      title={supplier.name}
      subtitle={`${contact} · ${branchLabel(admin.branches, supplier.branchId)}`}
      right={<SupplierStatusPill supplier={supplier} />}
    >
      {supplier.notes && <Muted lines={2}>{supplier.notes}</Muted>}
      <Row>
        <Button
          variant="secondary"
          size="sm"
          label="Detalle"
          onPress={() => directory.openDetail(supplier)}
        />
        {directory.canMutate(supplier) && (
          <>
            <Button
              variant="secondary"
              size="sm"
              icon="edit"
              label="Editar"
              onPress={() => onEdit(supplier)}
            />
            <Spacer />
            <Button
              variant={active ? "ghost" : "secondary"}
              size="sm"
              label={active ? "Desactivar" : "Restaurar"}
              busy={admin.isBusy(supplier.id)}
              onPress={() => directory.toggleStatus(supplier)}
            />
          </>
        )}
      </Row>
    </Entry>
  );
}

export function SupplierStatusPill({ supplier: { status } }: { supplier: AdminSupplier }) {
  return (
    <Pill tone={status === "active" ? "success" : "warning"}>{ADMIN_SUPPLIER_STATUS_LABELS[status]}</Pill>
  );
}
