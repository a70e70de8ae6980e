/*
 * Manages suppliers and the purchases received from them, both held in the organization's stock
 * state. A supplier belongs to one branch or, with a null branchId, to the whole organization, and
 * requireSayIn chooses the rights to demand from that. Receiving a purchase is handed to
 * receivePurchase, and cancelling one reverses its stock movements. Purchases are answered through
 * present, which adds the supplier's name.
 */
import { nowIso } from "#src/lib/dates.ts";
import {
  ADMIN_SUPPLIER_STATUSES,
  type AdminSupplier,
} from "#src/stock/rules/suppliers/adminSupplierRecords.ts";
import { ADMIN_ROLES, requireBranch, requireRole } from "../access/callers.ts";
import { requireById } from "../http/errors.ts";
import { anyText, type Json, objectList, oneOf, readBody, text } from "../http/input.ts";
import { matchesFilter, matchesSearch, pageOf } from "../http/lists.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";
import { reverseMovements } from "../stock/movements.ts";
import { receivePurchase } from "../stock/purchases.ts";
import {
  BUYER_ROLES,
  branchOrNull,
  cents,
  instant,
  positive,
  STOREROOM_ROLES,
  type StaffCaller,
} from "../stock/stockInput.ts";
import {
  byName,
  newestFirst,
  newRecord,
  type Purchase,
  requireSupplier,
  stock,
} from "../stock/stockState.ts";

export const supplierRoutes = createRoutes();

supplierRoutes.get("/v1/admin/proveedores", (c) => {
  const { organization } = requireRole(c, STOREROOM_ROLES);
  // A supplier of the whole organization passes whatever branch filter is given, since it serves
  // each branch.
  const suppliers = stock(organization)
    .suppliers.filter(({ branchId }) => branchId === null || matchesFilter(c, "branchId", branchId))
    .filter(
      ({ status, name, email, phone }) =>
        matchesFilter(c, "status", status) && matchesSearch(c, name, email, phone),
    );
  // The sort works in place, but on the array the filters made, so the stored order doesn't
  // change.
  return c.json(pageOf(c, suppliers.sort(byName)));
});

supplierRoutes.post("/v1/admin/proveedores", async (c) => {
  const caller = requireRole(c, BUYER_ROLES);
  const supplier = {
    ...newRecord(caller.organization, "supplier"),
    ...readSupplier(caller, await readBody(c)),
  };
  // The role check above doesn't cover the branch named in the body. This has to come before the
  // push, or a refused supplier would already be stored.
  requireSayIn(c, supplier.branchId);
  stock(caller.organization).suppliers.push(supplier);
  return c.json(supplier, 201);
});

supplierRoutes.post("/v1/admin/proveedores/compras", async (c) => {
  const caller = requireRole(c, STOREROOM_ROLES);
  const body = await readBody(c);
  // Branch access is checked while the input is being built, so a refusal comes before
  // receivePurchase runs. The fallback for occurredAt is the current time.
  const purchase = receivePurchase(caller.organization, {
    branchId: requireBranch(caller, text(body, "branchId")).id,
    supplierId: text(body, "supplierId"),
    invoiceNumber: anyText(body, "invoiceNumber", ""),
    occurredAt: instant(body, "occurredAt", nowIso()),
    items: objectList(body, "items").map((line) => ({
      ingredientId: text(line, "ingredientId"),
      quantity: positive(line, "quantity"),
      unitCostCents: cents(line, "unitCostCents"),
    })),
  });
  return c.json(present(caller.organization, purchase), 201);
});

supplierRoutes.post("/v1/admin/proveedores/compras/:id/cancelar", (c) => {
  const { organization } = requireRole(c, STOREROOM_ROLES);
  const purchase = requireById(stock(organization).purchases, c.req.param("id"), "La compra no existe.");
  requireSayIn(c, purchase.branchId);
  // Only a received purchase is reversed. Cancelling again finds it voided and returns it as it
  // stands, so the stock isn't taken back twice.
  if (purchase.status === "received") {
    reverseMovements(organization, purchase.id, "Compra cancelada");
    Object.assign(purchase, { status: "voided", updatedAt: nowIso() });
  }
  return c.json(present(organization, purchase));
});

supplierRoutes.get("/v1/admin/proveedores/:id", (c) => {
  const { organization } = requireRole(c, STOREROOM_ROLES);
  const supplier = requireSupplier(organization, c.req.param("id"));
  const purchases = stock(organization).purchases.filter(({ supplierId }) => supplierId === supplier.id);
  return c.json({
    supplier,
    purchases: newestFirst(purchases).map((purchase) => present(organization, purchase)),
  });
});

supplierRoutes.patch("/v1/admin/proveedores/:id", async (c) => {
  const caller = requireRole(c, BUYER_ROLES);
  const supplier = requireSupplier(caller.organization, c.req.param("id"));
  const changes = readSupplier(caller, await readBody(c), supplier);
  // Both the present and the requested branch are checked, because a move concerns two owners.
  // Taking a supplier from one branch to the whole organization needs access to that branch and an
  // administrator role. A refusal comes before Object.assign and changes nothing.
  for (const { branchId } of [supplier, changes]) requireSayIn(c, branchId);
  return c.json(Object.assign(supplier, changes, { updatedAt: nowIso() }));
});

/** What belongs to the whole organization is for its administrators to change. */
function requireSayIn(c: RouteContext, branchId: string | null): void {
  // The role is asked for again in both cases because this helper receives only the request, and
  // requireBranch needs the caller that requireRole returns.
  if (branchId === null) requireRole(c, ADMIN_ROLES);
  else requireBranch(requireRole(c, STOREROOM_ROLES), branchId);
}

/**
 * Serves creation and editing alike. With a stored supplier its values are the fallbacks, so a
 * body can name just the fields it changes. Without one, the name has no fallback, the status
 * starts as "active" and the remaining texts as empty.
 */
function readSupplier(caller: StaffCaller, body: Json, stored?: AdminSupplier) {
  return {
    branchId: branchOrNull(caller, body, stored?.branchId),
    name: text(body, "name", stored?.name),
    contactName: anyText(body, "contactName", stored?.contactName ?? ""),
    phone: anyText(body, "phone", stored?.phone ?? ""),
    email: anyText(body, "email", stored?.email ?? ""),
    status: oneOf(body, "status", ADMIN_SUPPLIER_STATUSES, stored?.status ?? "active"),
    notes: anyText(body, "notes", stored?.notes ?? ""),
  };
}

/**
 * The name is looked up for each answer, so renaming a supplier shows on its older purchases too.
 */
function present(organization: Organization, purchase: Purchase) {
  return { ...purchase, supplierName: requireSupplier(organization, purchase.supplierId).name };
}
