/*
 * Turns the state of the PIN screen into the Spanish texts it shows. The functions are pure and
 * keep no state, so the caller passes in the current lock time and attempts left.
 */
import { formatPinLockRemaining } from "./pinLockout.ts";

export function firstNameOf(displayName: string): string {
  // `" Ana María "` gives `Ana`; a blank name has no first word and comes back as it was.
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
  // The order is the priority: success hides everything else, and a running lock hides the error
  // that came with it.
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
  // Drops the segments that are false, undefined or empty, so no separator is left dangling.
  return segments.filter(Boolean).join("  ·  ");
}
