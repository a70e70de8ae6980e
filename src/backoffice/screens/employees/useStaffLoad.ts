/*
 * Loads employees and clock-ins as one value, keyed by branch and filter. A failure of the
 * employees fails the whole load, while a failure of the clock-ins becomes a warning beside the
 * employees. A ref remembers the last selection and its employee request, which tells a change of
 * selection from a plain reload.
 */
import { useRef, useState } from "react";
import { type AdminLoad, useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { requestErrorText } from "#src/store/api/errors.ts";
import { listAdminEmployees } from "../../api/adminEmployeesApi.ts";
import { type AdminStaffShiftPage, listStaffShifts } from "../../api/staffShiftsApi.ts";
import type { AdminEmployee } from "../../rules/adminEmployeeRules.ts";

const SHIFTS_PER_PAGE = 25;
const NO_SHIFTS: AdminStaffShiftPage = { items: [], total: 0, limit: SHIFTS_PER_PAGE, offset: 0 };

export type ShiftFilter = "all" | "open" | "closed";

export interface Staff {
  employees: AdminEmployee[];
  shifts: AdminStaffShiftPage;
  /** Why the clock-ins could not be loaded. */
  warning: string;
}

/** The employees and then their clock-ins. Another branch or filter asks only for the clock-ins again. */
export function useStaffLoad(admin: Admin, branchId: string) {
  const [filter, setFilter] = useState<ShiftFilter>("all");
  const selection = `${branchId}|${filter}`;
  const last = useRef<{ selection: string; employees: Promise<AdminEmployee[]> } | null>(null);

  function fetchShifts(offset = 0): Promise<AdminStaffShiftPage> {
    // The filter "all" is sent as an empty status.
    const status = filter === "all" ? "" : filter;
    return listStaffShifts({ params: { limit: SHIFTS_PER_PAGE, offset, branchId, status }, ...admin.api });
  }

  async function fetchStaff(): Promise<Staff> {
    // The load is declared further down, so this function must not run before useAdminLoad has
    // returned.
    const shown = load.data;
    // Going from "b1|all" to "b1|open" reuses the employees. A reload on "b1|open" finds the same
    // selection and asks for them again.
    const reused = shown && last.current?.selection !== selection ? last.current?.employees : undefined;
    if (!reused) admin.setNotice("");
    // Stored as a promise before the await, so a later call can share it while it is still
    // pending.
    last.current = { selection, employees: reused ?? listAdminEmployees(admin.api) };
    const employees = await last.current.employees;
    try {
      return { employees, shifts: await fetchShifts(), warning: "" };
    } catch (error) {
      const warning = `No se pudieron cargar checadas: ${requestErrorText(error)}`;
      // A failed change of selection keeps the rows on screen; a failed first load or reload shows
      // an empty page.
      return { employees, shifts: reused && shown ? shown.shifts : NO_SHIFTS, warning };
    }
  }

  const load: AdminLoad<Staff> = useAdminLoad(admin, fetchStaff, { key: selection });

  /** Every reload clears the notice, so a change's own comes after it. */
  async function changed(notice: string): Promise<void> {
    await load.reload();
    admin.setNotice(notice);
  }

  return { load, changed, filter, setFilter, fetchShifts };
}
