/*
 * Shows the staff of a branch as cards, or the shift list, with a switch between the two views.
 * Loading, the branch choice and the employee actions come from useEmployees, while the screen
 * remembers the view and the open sheet. Both sheets report to the same saved callback, and a
 * secret to reveal is held by the hook, apart from the sheet that produced it.
 */
import { useState } from "react";
import { AdminScreen } from "#src/identity/screens/admin/AdminScreen.tsx";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { type AdminEmployee, employeesOfBranch } from "../../rules/adminEmployeeRules.ts";
import { EmployeeCard } from "./EmployeeCard.tsx";
import { EmployeeSheet } from "./EmployeeSheet.tsx";
import { PinResetSheet } from "./PinResetSheet.tsx";
import { RevealSheet } from "./RevealSheet.tsx";
import { ShiftList } from "./ShiftList.tsx";
import { useEmployees } from "./useEmployees.ts";

const TEXTS = {
  loading: "Cargando empleados",
  empty: "Vincula esta tablet para administrar el equipo.",
  error: "No se pudo cargar empleados",
};
/**
 * The keys are the values that the segment state compares with, so they have to match its type.
 */
const SEGMENTS = optionsFromLabels({ employees: "Empleados", shifts: "Checadas" });

/**
 * One state for both sheets means that at most one is open. The form may lack an employee, which
 * makes it a creation; the PIN reset can't do without one.
 */
type OpenSheet = { kind: "form"; employee?: AdminEmployee } | { kind: "pin"; employee: AdminEmployee };

export function EmployeesScreen() {
  const { admin, branchId, setBranchId, staff, reveal, closeReveal, pair, archive, saved } = useEmployees();
  const [segment, setSegment] = useState<"employees" | "shifts">("employees");
  const [sheet, setSheet] = useState<OpenSheet | null>(null);
  // Filtered on each render from the loaded staff, so switching branch takes effect at once.
  // Before any data has arrived the list is empty.
  const employees = employeesOfBranch(staff.load.data?.employees ?? [], branchId);

  // Closing clears the sheet state, which unmounts the form. The next opening therefore starts
  // from the employee passed then.
  const sheetProps = { admin, onSaved: saved, onClose: () => setSheet(null) };
  // The reveal doesn't depend on the sheet state, so it can stay on screen after the form that led
  // to it has closed.
  const sheets = (
    <>
      {sheet?.kind === "form" && <EmployeeSheet {...sheetProps} employee={sheet.employee} />}
      {sheet?.kind === "pin" && <PinResetSheet {...sheetProps} employee={sheet.employee} />}
      {reveal && <RevealSheet {...reveal} onClose={closeReveal} />}
    </>
  );

  // The empty message refers to the chosen branch, and may appear although other branches have
  // staff.
  const employeeList = (
    <Section title="Lista de empleados">
      {employees.length === 0 && <EmptyCard message="Sin empleados operativos." />}
      {employees.map((employee) => (
        <EmployeeCard
          key={employee.id}
          employee={employee}
          branches={admin.branches}
          busy={admin.isBusy(employee.id)}
          onEdit={() => setSheet({ kind: "form", employee })}
          onResetPin={() => setSheet({ kind: "pin", employee })}
          onPair={() => pair(employee)}
          onArchive={() => archive(employee)}
        />
      ))}
    </Section>
  );

  // The add button opens the form without an employee. The branch selector stays above both views,
  // and the shift list receives the loaded data directly.
  return (
    <AdminScreen
      admin={admin}
      load={staff.load}
      title="Empleados"
      add={{ onPress: () => setSheet({ kind: "form" }) }}
      texts={TEXTS}
      warning={staff.load.data?.warning}
      sheets={sheets}
    >
      {(data) => (
        <>
          <BranchSelector branches={admin.branches} selectedBranchId={branchId} onChange={setBranchId} />
          <SegmentedControl
            accessibilityLabel="Vista"
            options={SEGMENTS}
            value={segment}
            onChange={setSegment}
          />
          {segment === "employees" ? (
            employeeList
          ) : (
            <ShiftList staff={staff} data={data} branches={admin.branches} />
          )}
        </>
      )}
    </AdminScreen>
  );
}
