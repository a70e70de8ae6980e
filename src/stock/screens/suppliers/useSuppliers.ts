/*
 * Gathers the state and actions that the supplier screen, its rows and its sheets share. A load
 * fetches the first page of suppliers and then the articles for purchases, and it is keyed by the
 * status filter. Opening a supplier sets the id that the purchase history follows. Changes go
 * through `changed`, which refreshes that history and the lists together, so that an open detail
 * and the directory behind it agree.
 */
import { useState } from "react";
import { reachableBranches } from "#src/identity/rules/reachableBranches.ts";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import {
  listAdminSupplierPurchaseIngredients,
  listAdminSuppliers,
  setAdminSupplierStatus,
} from "../../api/adminSuppliersClient.ts";
import type { AdminSupplier, AdminSupplierStatus } from "../../rules/suppliers/adminSupplierRecords.ts";
import {
  canChooseOrganizationWideSupplier,
  canManageSuppliers,
  canMutateSupplier,
} from "../../rules/suppliers/adminSupplierRules.ts";
import { usePurchaseHistory } from "../purchases/usePurchaseHistory.ts";
import { secondaryList } from "../secondaryList.ts";

const GATE = { allows: canManageSuppliers, refusal: "Tu rol no permite administrar proveedores." };

export type Suppliers = ReturnType<typeof useSuppliers>;

export function useSuppliers() {
  const admin = useAdminScreen({ gate: GATE });
  const { api, workspace, session } = admin;
  const [status, setStatus] = useState<AdminSupplierStatus | "all">("active");
  const [search, setSearch] = useState("");
  // Keeps the whole record, so the detail sheet has something to show before the history answers.
  const [opened, openDetail] = useState<AdminSupplier | null>(null);

  // The later pages belong to the search of the first, whatever has been typed since.
  const fetchPage = (page?: number) =>
    listAdminSuppliers({ params: { status, search, page, pageSize: 25 }, ...api });

  // The two requests have different weight. A failed supplier page rejects the load before the
  // articles are asked for, while a failed article list is turned into an error text beside the
  // suppliers. `fetchPage` is returned with them because it holds the status and search this load
  // was made with.
  async function fetchAll() {
    const suppliers = await fetchPage();
    const articles = await secondaryList(
      listAdminSupplierPurchaseIngredients(api),
      "No se pudo cargar el inventario",
    );
    return { suppliers, articles, fetchPage };
  }

  // Typing alone loads nothing; any load takes the search as it stands.
  const load = useAdminLoad(admin, fetchAll, { key: status });
  // With no supplier opened the id is undefined.
  const history = usePurchaseHistory(admin, opened?.id, load.changed);

  const role = session?.role ?? "";
  // These are the branches the session can reach; `canMutateSupplier` weighs them with the role
  // and the supplier's own branch.
  const ownBranchIds = reachableBranches(workspace, session).map(({ id }) => id);
  const canMutate = ({ branchId }: AdminSupplier) => canMutateSupplier(role, branchId, ownBranchIds);

  // The two run side by side, and the promise rejects if either does.
  async function changed(notice: string): Promise<void> {
    await Promise.all([history.reload(), load.changed(notice)]);
  }

  // The rule is tested again here, so the action does not rely on the button having been hidden.
  async function toggleStatus(supplier: AdminSupplier): Promise<void> {
    if (!canMutate(supplier)) return;
    // Read once, before the question, so the request and the notice agree. An active supplier is
    // sent "disabled" and reported as "desactivado".
    const active = supplier.status === "active";
    await admin.runRowAction({
      id: supplier.id,
      confirm: statusQuestion(supplier),
      failureTitle: "No se pudo actualizar",
      // Waiting for `changed` keeps the action running until the refresh is over.
      async run() {
        const { name } = await setAdminSupplierStatus(supplier.id, active ? "disabled" : "active", api);
        await changed(`Proveedor ${name} ${active ? "desactivado" : "restaurado"}.`);
      },
    });
  }

  return {
    admin,
    load,
    status,
    setStatus,
    search,
    setSearch,
    /** The supplier of the detail sheet: the row's record until the server's arrives. */
    detailed: opened && (history.data?.supplier ?? opened),
    openDetail,
    history,
    choosesBranch: canChooseOrganizationWideSupplier(role),
    canMutate,
    toggleStatus,
    changed,
  };
}

/**
 * An active supplier named "Norte" gives `Desactivar "Norte"? Se conservara su historial.`, a
 * disabled one `Restaurar "Norte" como activo?`. Neither is marked destructive, since each can be
 * undone by the other.
 */
function statusQuestion({ name, status }: AdminSupplier) {
  const [verb, ending] =
    status === "active" ? ["Desactivar", "? Se conservara su historial."] : ["Restaurar", " como activo?"];
  return {
    title: `${verb} proveedor`,
    message: `${verb} "${name}"${ending}`,
    cancelLabel: "Volver",
    confirmLabel: verb,
    destructive: false,
  };
}
