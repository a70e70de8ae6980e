/*
 * Draws one device as a list row: platform, branch and version in the subtitle, status on the
 * right, and pills for its dates and 2FA. It keeps no state; edit and revoke go to the parent
 * through callbacks, and both buttons appear only while the device is active.
 */
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { formatDayMonth } from "#src/lib/dates.ts";
import type { WorkspaceBranch } from "#src/store/rules/workspace.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { AdminDeviceSummary } from "../../api/adminDevicesApi.ts";
import {
  ADMIN_DEVICE_PLATFORM_LABELS,
  ADMIN_DEVICE_STATUS_LABELS,
  formatDeviceVersion,
} from "../../rules/adminDeviceRules.ts";

/**
 * Indexed directly by the device's status, so a new status needs a tone here as well as a label.
 */
const STATUS_TONES = { active: "success", disabled: "warning", revoked: "danger" } as const;

interface DeviceRowProps {
  device: AdminDeviceSummary;
  branches: WorkspaceBranch[];
  /**
   * While true, editing is disabled and the revoke button shows the progress.
   */
  busy: boolean;
  onEdit(): unknown;
  onRevoke(): unknown;
}

export function DeviceRow({ device, branches, busy, onEdit, onRevoke }: DeviceRowProps) {
  const { status, lastSeenAt, branchId } = device;
  // The name that came with the device wins. Otherwise the id is looked up in the given branches:
  // a match gives its name, an id not found there gives "Sucursal", and no id gives "Sin
  // sucursal".
  const branch =
    device.branchName ?? (branchId ? (branchNameOf(branches, branchId) ?? "Sucursal") : "Sin sucursal");
  // A missing lastSeenAt reads "Sin actividad" in place of a date, and the 2FA pill is left out
  // when the device isn't enrolled.
  return (
    <ListRow
      icon="device"
      tone={status === "active" ? "accent" : "neutral"}
      accessibilityLabel={device.deviceName}
      title={device.deviceName}
      subtitle={
        <>
          {ADMIN_DEVICE_PLATFORM_LABELS[device.platform]} · {branch}
          <br />
          {formatDeviceVersion(device.appVersion)}
        </>
      }
      right={<Pill tone={STATUS_TONES[status]}>{ADMIN_DEVICE_STATUS_LABELS[status]}</Pill>}
    >
      <Row wrap justify="between">
        <Row wrap gap={6}>
          <Pill>Alta {formatDayMonth(device.createdAt)}</Pill>
          <Pill>{lastSeenAt ? `Visto ${formatDayMonth(lastSeenAt)}` : "Sin actividad"}</Pill>
          {device.totpEnrolled && <Pill tone="success">2FA</Pill>}
        </Row>
        {status === "active" && (
          <Row>
            <Button
              variant="secondary"
              size="sm"
              icon="edit"
              label="Editar"
              disabled={busy}
              onPress={onEdit}
            />
            <Button
              variant="dangerSoft"
              size="sm"
              icon="trash"
              label="Revocar"
              busy={busy}
              onPress={onRevoke}
            />
          </Row>
        )}
      </Row>
    </ListRow>
  );
}
