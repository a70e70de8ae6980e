/*
 * Renders the branch and supplier choices of an expense form and keeps the two consistent. The
 * form holds both values. Its current branch filters the suppliers on offer, and a new branch goes
 * through `chooseBranch`, which also drops a supplier that the new branch cannot use.
 */
import type { AdminScope } from "#src/identity/screens/admin/useAdminScreen.ts";
import { isAdminRole } from "#src/store/rules/roles.ts";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import type { Form } from "#src/ui/hooks/useForm.ts";
import {
  expenseBranches,
  isExpenseSupplierAvailableForBranch,
} from "../../rules/expenses/adminExpenseRules.ts";
import type { AdminExpenseForm } from "../../rules/expenses/expenseForm.ts";
import { ALL_BRANCHES_LABEL } from "../../rules/stockTexts.ts";
import type { AdminSupplier } from "../../rules/suppliers/adminSupplierRecords.ts";

interface BranchAndSupplierProps {
  form: Form<AdminExpenseForm>;
  scope: AdminScope;
  suppliers: readonly AdminSupplier[];
}

/** The branch decides which suppliers can be named. */
export function BranchAndSupplier({
  form,
  scope: { workspace, session },
  suppliers,
}: BranchAndSupplierProps) {
  // The form writes "no branch" as an empty string, whereas the rule is given null for it.
  const serves = (supplier: AdminSupplier, branchId: string) =>
    isExpenseSupplierAvailableForBranch(supplier.branchId, branchId || null);
  const available = suppliers.filter((supplier) => serves(supplier, form.values.branchId));
  // The empty value, meaning all branches, is offered to admin roles only.
  const branchOptions = [
    ...(isAdminRole(session.role) ? [{ value: "", label: ALL_BRANCHES_LABEL }] : []),
    ...optionsFromNamed(expenseBranches(workspace, session)),
  ];

  function chooseBranch(branchId: string): void {
    // Looked up among all suppliers, because `available` still reflects the old branch. An id that
    // is not in the list, as before the suppliers have loaded, is left alone.
    const chosen = suppliers.find(({ id }) => id === form.values.supplierId);
    form.patch(chosen && !serves(chosen, branchId) ? { branchId, supplierId: "" } : { branchId });
  }

  return (
    <>
      <ChoiceChips
        label="Sucursal"
        options={branchOptions}
        {...form.choice("branchId")}
        onChange={chooseBranch}
      />
      <ChoiceChips
        label="Proveedor"
        options={[{ value: "", label: "Sin proveedor" }, ...optionsFromNamed(available)]}
        {...form.choice("supplierId")}
      />
    </>
  );
}
