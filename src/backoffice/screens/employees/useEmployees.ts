/*
 * Holds the state and row actions of the employee administration. The admin context and the chosen
 * branch feed the staff load, and each action goes through the admin's row runner with the
 * employee's id. Pairing ends in a value to reveal, archiving in a reload with a notice, and a
 * sheet's save can end in both.
 */
import { useState } from "react";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { useBranchChoice } from "#src/identity/screens/admin/useBranchChoice.ts";
import { formatMoment } from "#src/lib/dates.ts";
import { archiveAdminEmployee, generateAdminEmployeePairingCode } from "../../api/adminEmployeesApi.ts";
import {
  type AdminEmployee,
  canManageEmployees,
  toPairingCodeRequest,
} from "../../rules/adminEmployeeRules.ts";
import type { Reveal } from "./RevealSheet.tsx";
import { useStaffLoad } from "./useStaffLoad.ts";

/**
 * Kept outside the hook so that every render passes the same object.
 */
const GATE = { allows: canManageEmployees, refusal: "Tu rol no permite administrar empleados." };

export function useEmployees() {
  const admin = useAdminScreen({ gate: GATE });
  const [branchId, setBranchId] = useBranchChoice(admin);
  const staff = useStaffLoad(admin, branchId);
  const [reveal, setReveal] = useState<Reveal | null>(null);

  // Pairing changes nothing that the hook reloads, so it only sets the reveal.
  const pair = (employee: AdminEmployee) =>
    admin.runRowAction({
      id: employee.id,
      failureTitle: "No se pudo generar el código",
      async run() {
        // Built inside run, so a throw here rejects the action just as a failed request would.
        const request = toPairingCodeRequest(employee);
        const { code, deviceName, expiresAt } = await generateAdminEmployeePairingCode(
          employee.id,
          request,
          admin.api,
        );
        setReveal({
          title: "Código de pareo",
          name: employee.displayName,
          value: code,
          body: `Captúralo en la tablet al vincularla ("${deviceName}"). Expira ${formatMoment(expiresAt)}.`,
        });
      },
    });

  const archive = ({ id, displayName }: AdminEmployee) =>
    admin.runRowAction({
      id,
      confirm: {
        title: "Archivar empleado",
        message: `¿Archivar a "${displayName}"? Perderá acceso al POS. Sus turnos y órdenes históricas se conservan.`,
        confirmLabel: "Archivar",
      },
      failureTitle: "No se pudo archivar",
      async run() {
        // Awaited first: a failed archive reaches neither the reload nor the success notice.
        await archiveAdminEmployee(id, admin.api);
        await staff.changed(`Empleado ${displayName} archivado.`);
      },
    });

  /** What follows a sheet's save. */
  function saved(notice: string, secret?: Reveal): void {
    // Without a secret, the current reveal stays as it is.
    if (secret) setReveal(secret);
    // Not awaited, so a secret can appear before the reload has finished.
    void staff.changed(notice);
  }

  return {
    admin,
    branchId,
    setBranchId,
    staff,
    reveal,
    closeReveal: () => setReveal(null),
    pair,
    archive,
    saved,
  };
}
