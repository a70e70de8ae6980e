/*
 * Shows the clock-ins of the loaded staff data, with a filter above and a button for further pages
 * below. Rows and total come from the data passed in, while the filter value and the fetching
 * belong to the staff load. Choosing a filter only sets it there, and the new rows arrive through
 * fresh props. A further page is merged into that same load, so this list keeps no state of its
 * own.
 */
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { LoadMoreButton } from "#src/identity/screens/admin/LoadMoreButton.tsx";
import { formatMoment } from "#src/lib/dates.ts";
import { appendAdminPage } from "#src/store/api/adminReplies.ts";
import type { WorkspaceBranch } from "#src/store/rules/workspace.ts";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { AdminStaffShift } from "../../api/staffShiftsApi.ts";
import { formatShiftDuration } from "../../rules/adminEmployeeRules.ts";
import type { ShiftFilter, Staff, useStaffLoad } from "./useStaffLoad.ts";

const FILTERS = optionsFromLabels<ShiftFilter>({ all: "Todas", open: "Abiertas", closed: "Cerradas" });

interface ShiftListProps {
  staff: ReturnType<typeof useStaffLoad>;
  data: Staff;
  branches: WorkspaceBranch[];
}

/**
 * The next page is offered while offset plus limit stays under the total: 0 + 25 < 60 shows the
 * button, 0 + 25 < 25 doesn't.
 */
export function ShiftList({ staff, data: { shifts, warning }, branches }: ShiftListProps) {
  // After a failed change of filter the rows belong to the previous one, and no page continues them.
  const hasMore = shifts.offset + shifts.limit < shifts.total && !warning;
  // The next page starts at the number of rows already held, so 25 rows ask for offset 25. The
  // append step copies the load's data and replaces only its shifts, which keeps the employees as
  // they were.
  return (
    <Section title="Checadas recientes" right={<Pill>{shifts.total} total</Pill>}>
      <SegmentedControl
        accessibilityLabel="Filtro"
        options={FILTERS}
        value={staff.filter}
        onChange={staff.setFilter}
      />
      {shifts.items.length === 0 ? (
        <EmptyCard message="Sin checadas para este filtro." />
      ) : (
        <ListCard>
          {shifts.items.map((shift) => (
            <ShiftRow key={shift.id} shift={shift} branchName={branchNameOf(branches, shift.branchId)} />
          ))}
        </ListCard>
      )}
      {hasMore && (
        <LoadMoreButton
          load={staff.load}
          fetchNext={() => staff.fetchShifts(shifts.items.length)}
          append={(data, page) => ({ ...data, shifts: appendAdminPage(data.shifts, page) })}
          failureTitle="No se pudieron cargar más checadas"
        />
      )}
    </Section>
  );
}

/**
 * The default branch name applies when the lookup by branchId gives undefined.
 */
function ShiftRow({ shift, branchName = "Sucursal" }: { shift: AdminStaffShift; branchName?: string }) {
  // Any status other than "open" is drawn as closed.
  const open = shift.status === "open";
  return (
    <ListRow
      title={shift.userDisplayName ?? "Empleado"}
      subtitle={branchName}
      right={<Pill tone={open ? "warning" : "success"}>{open ? "Abierta" : "Cerrada"}</Pill>}
    >
      <Row wrap gap={6}>
        <Pill>Entrada {formatMoment(shift.clockInAt)}</Pill>
        <Pill>Salida {formatMoment(shift.clockOutAt)}</Pill>
        <Pill>{formatShiftDuration(shift.durationMinutes)}</Pill>
        <Pill>{shift.breakCount} descansos</Pill>
      </Row>
    </ListRow>
  );
}
