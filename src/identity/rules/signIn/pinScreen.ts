import type { WorkspaceWithoutMenu } from "#src/store/rules/workspace.ts";
import { formatPinLockRemaining } from "./pinLockout.ts";

/** The branch that the PIN screen names: the device's, else the first. */
export function shownBranchOf({ branches, device }: WorkspaceWithoutMenu) {
  return branches.find((branch) => branch.id === device?.branchId) ?? branches[0];
}

export function deviceBranchIdOf(workspace: WorkspaceWithoutMenu): string | null {
  return workspace.device?.branchId ?? shownBranchOf(workspace)?.id ?? null;
}

export function firstNameOf(displayName: string): string {
  return displayName.trim().split(" ")[0] || displayName;
}

export function describeWrongPin(attemptsBeforeLock: number): string {
  if (attemptsBeforeLock <= 0) return "PIN incorrecto.";
  return `PIN incorrecto. ${attemptsBeforeLock} ${attemptsBeforeLock === 1 ? "intento" : "intentos"} antes del bloqueo.`;
}

export type PinStatusLine = { text: string | null; tone: "success" | "muted" | "danger" };

export function resolvePinStatusLine(state: {
  success: string | null;
  verifying: boolean;
  lockRemainingMs: number;
  error: string | null;
  biometricReason: string | null;
}): PinStatusLine {
  if (state.success) return { text: state.success, tone: "success" };
  if (state.verifying) return { text: "Verificando…", tone: "muted" };
  if (state.lockRemainingMs > 0) {
    return { text: `Intenta de nuevo en ${formatPinLockRemaining(state.lockRemainingMs)}`, tone: "danger" };
  }
  return { text: state.error ?? state.biometricReason, tone: "danger" };
}

export function describeDeviceFooter(device: { name?: string; offline: boolean; version?: string }): string {
  const segments = [
    device.name?.trim() || "Dispositivo",
    !device.offline && "En línea",
    device.version && `v${device.version}`,
  ];
  return segments.filter(Boolean).join("  ·  ");
}
