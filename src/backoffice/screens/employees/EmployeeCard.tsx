/*
 * Draws one employee as a card with role, branches, PIN state, device count and last access, and
 * offers the actions on that employee. It holds no state: the parent passes the busy flag and
 * carries out each action.
 */
import { formatMoment } from "#src/lib/dates.ts";
import type { WorkspaceBranch } from "#src/store/rules/workspace.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Avatar, initialsOf } from "#src/ui/display/Avatar.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import {
  ADMIN_EMPLOYEE_ROLE_LABELS,
  type AdminEmployee,
  describeEmployeeBranches,
  EMPLOYEE_STATUS_LABELS,
} from "../../rules/adminEmployeeRules.ts";

/**
 * Indexed by the employee's pinStatus, so each possible value needs an entry here.
 */
const PIN_PILLS = {
  active: { label: "PIN activo", tone: "success" },
  reset_required: { label: "PIN temporal", tone: "warning" },
  disabled: { label: "PIN apagado", tone: "neutral" },
} as const;

interface EmployeeCardProps {
  employee: AdminEmployee;
  branches: WorkspaceBranch[];
  busy: boolean;
  onEdit(): unknown;
  onResetPin(): unknown;
  onPair(): unknown;
  onArchive(): unknown;
}

/**
 * The rest parameter gathers the four callbacks under "on", apart from the data.
 */
export function EmployeeCard({ employee, branches, busy, ...on }: EmployeeCardProps) {
  const { displayName, role, status } = employee;
  // The "disabled" status is what the card treats as archived. It blocks pairing and archiving
  // again, while editing and the PIN reset stay available.
  const archived = status === "disabled";
  const pin = PIN_PILLS[employee.pinStatus];
  // Shared by the three secondary buttons. The pairing button sets its own disabled after this
  // spread, and it has to stay after it: the later prop wins, and placed before, the archived
  // check would be lost.
  const button = { variant: "secondary", size: "sm", disabled: busy } as const;
  // Archiving shows the progress while the employee is busy; the other buttons are merely
  // disabled.
  return (
    <ListCard accessibilityLabel={displayName}>
      <ListRow
        left={<Avatar initials={initialsOf(displayName)} size={42} />}
        title={displayName}
        subtitle={`${ADMIN_EMPLOYEE_ROLE_LABELS[role]} · ${describeEmployeeBranches(employee, branches)}`}
        right={<Pill tone={archived ? "neutral" : "success"}>{EMPLOYEE_STATUS_LABELS[status]}</Pill>}
      >
        <Row wrap gap={10} justify="between">
          <Row wrap gap={6}>
            <Pill tone={pin.tone}>{pin.label}</Pill>
            <Pill>{employee.assignedDeviceCount} disp.</Pill>
            <Pill>Ult. acceso {formatMoment(employee.lastAccessAt)}</Pill>
          </Row>
          <Row wrap gap={6}>
            <Button {...button} label="Editar" onPress={on.onEdit} />
            <Button {...button} label="PIN" onPress={on.onResetPin} />
            <Button {...button} label="Parear" disabled={busy || archived} onPress={on.onPair} />
            <Button
              variant="dangerSoft"
              size="sm"
              label="Archivar"
              busy={busy}
              disabled={archived}
              onPress={on.onArchive}
            />
          </Row>
        </Row>
      </ListRow>
    </ListCard>
  );
}
