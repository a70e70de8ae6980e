/*
 * Puts the supplier directory on screen: a filter, the rows, a button for further pages and the
 * sheets above them. Data, filter and permissions come from `useSuppliers`, and the resulting
 * `directory` is passed whole to the rows and sheets. This component itself remembers just who is
 * being edited and who is being bought from; the supplier in detail belongs to the directory.
 */
import { useState } from "react";
import { AdminScreen } from "#src/identity/screens/admin/AdminScreen.tsx";
import { NextPageButton } from "#src/identity/screens/admin/NextPageButton.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import type { AdminSupplier } from "../../rules/suppliers/adminSupplierRecords.ts";
import { EntryList } from "../Entry.tsx";
import { ListFilter } from "../ListFilter.tsx";
import { SupplierDetailSheet } from "./SupplierDetailSheet.tsx";
import { SupplierEntry } from "./SupplierEntry.tsx";
import { SupplierPurchaseSheet } from "./SupplierPurchaseSheet.tsx";
import { SupplierSheet } from "./SupplierSheet.tsx";
import { useSuppliers } from "./useSuppliers.ts";

const TEXTS = {
  loading: "Cargando proveedores",
  empty: "Vincula esta tablet para administrar proveedores.",
  error: "No se pudo cargar proveedores",
};

/**
 * The keys are the filter values that `useSuppliers` keeps in `status`, which starts at "active".
 */
const STATUS_LABELS = { active: "Activos", disabled: "Inactivos", all: "Todos" };

export function SuppliersScreen() {
  const directory = useSuppliers();
  // Three cases in one value: null is closed, `{}` is a new supplier, and `{ supplier }` edits
  // that one. Testing `supplier` alone could not tell the first two apart.
  const [editing, setEditing] = useState<{ supplier?: AdminSupplier } | null>(null);
  const [buyingFrom, setBuyingFrom] = useState<AdminSupplier | null>(null);
  const { admin, load, detailed } = directory;
  const edit = (supplier: AdminSupplier) => setEditing({ supplier });

  // Editing or buying from the detail does not close it, so two sheets can be mounted at once. The
  // detail comes first in the tree, and the one opened from it follows.
  const sheets = (
    <>
      {detailed && (
        <SupplierDetailSheet directory={directory} supplier={detailed} onEdit={edit} onBuy={setBuyingFrom} />
      )}
      {editing && <SupplierSheet directory={directory} {...editing} onClose={() => setEditing(null)} />}
      {buyingFrom && (
        <SupplierPurchaseSheet
          directory={directory}
          supplier={buyingFrom}
          onClose={() => setBuyingFrom(null)}
        />
      )}
    </>
  );

  // The page function comes out of the loaded data and not from the hook's current state, so
  // further pages match the list already shown. An inventory failure arrives as `articles.error`
  // beside the suppliers, which are listed all the same.
  return (
    <AdminScreen
      admin={admin}
      load={load}
      title="Proveedores"
      subtitle="Inventario"
      add={{ onPress: () => setEditing({}) }}
      texts={TEXTS}
      sheets={sheets}
    >
      {({ suppliers: { items, meta }, articles, fetchPage }) => (
        <>
          <Notice tone="danger">{articles.error}</Notice>
          <ListFilter
            filter={directory}
            statusLabels={STATUS_LABELS}
            placeholder="Buscar nombre, correo o teléfono"
            onSearch={load.reload}
          />
          <Section title="Directorio">
            <EntryList empty="Sin proveedores para este filtro.">
              {items.map((supplier) => (
                <SupplierEntry key={supplier.id} directory={directory} supplier={supplier} onEdit={edit} />
              ))}
            </EntryList>
            {meta.hasNextPage && (
              <NextPageButton
                load={load}
                list="suppliers"
                fetchPage={fetchPage}
                failureTitle="No se pudo cargar más proveedores"
              />
            )}
          </Section>
        </>
      )}
    </AdminScreen>
  );
}
