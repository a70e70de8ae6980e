/*
 * Turns the sheet chosen in `cash` into its component. There is one `sheet` value, so at most one
 * sheet is mounted.
 */
import type { CashAdmin } from "../useCashAdmin.ts";
import { DeleteRegisterSheet } from "./DeleteRegisterSheet.tsx";
import { OpenDrawerSheet } from "./OpenDrawerSheet.tsx";
import { OpenShiftSheet } from "./OpenShiftSheet.tsx";
import { RegisterSheet } from "./RegisterSheet.tsx";

export function CashSheets({ cash }: { cash: CashAdmin }) {
  const { sheet } = cash;
  // A null sheet gives undefined here and ends in the default, as would a mode without a case.
  switch (sheet?.mode) {
    case "cashRegister":
      return <RegisterSheet cash={cash} register={sheet.register} />;
    case "deleteCashRegister":
      return <DeleteRegisterSheet cash={cash} register={sheet.register} />;
    case "openShift":
      return <OpenShiftSheet cash={cash} registerId={sheet.registerId} />;
    case "openDrawer":
      return <OpenDrawerSheet cash={cash} branchId={sheet.branchId} />;
    default:
      return null;
  }
}
