export type BiometricAvailability = {
  hasHardware: boolean;
  isEnrolled: boolean;
  authenticationTypes: string[];
};

type Readiness = Pick<BiometricAvailability, "hasHardware" | "isEnrolled">;

export type BiometricLoginButton = {
  visible: boolean;
  disabled: boolean;
  label: string;
  reason: string | null;
};

export const NO_BIOMETRICS: BiometricAvailability = {
  hasHardware: false,
  isEnrolled: false,
  authenticationTypes: [],
};
export const BIOMETRIC_FAILURE_MESSAGE = "No se pudo validar la biometría.";

const NO_HARDWARE_MESSAGE = "Este dispositivo no tiene biometría disponible.";
const NOT_ENROLLED_MESSAGE = "Configura Face ID, Touch ID o huella en este dispositivo.";

const PROMPT_ERROR_MESSAGES = new Map([
  ["not_enrolled", NOT_ENROLLED_MESSAGE],
  ["passcode_not_set", NOT_ENROLLED_MESSAGE],
  ["not_available", "La biometría no esta disponible en este dispositivo."],
  ["lockout", "La biometría fue bloqueada temporalmente por el sistema."],
]);

const CANCELLATION_CODES = ["user_cancel", "app_cancel", "system_cancel", "user_fallback"];

export function describeBiometricError(code: string): string {
  return PROMPT_ERROR_MESSAGES.get(code) ?? BIOMETRIC_FAILURE_MESSAGE;
}

export function isBiometricCancellation(code: string): boolean {
  return CANCELLATION_CODES.includes(code);
}

/** Why the system's prompt cannot be shown, or null when it can. */
export function describeBiometricUnavailability({ hasHardware, isEnrolled }: Readiness): string | null {
  if (!hasHardware) return NO_HARDWARE_MESSAGE;
  return isEnrolled ? null : NOT_ENROLLED_MESSAGE;
}

export function resolveBiometricLoginButton(
  state: Readiness & { settingEnabled: boolean; locked: boolean; checking: boolean },
): BiometricLoginButton {
  const button = { visible: true, disabled: true, label: "Usar biometría", reason: null };
  if (!state.settingEnabled) return { ...button, visible: false };
  if (state.locked) return { ...button, reason: "Espera a que termine el bloqueo de PIN." };
  if (!state.hasHardware) return { ...button, reason: NO_HARDWARE_MESSAGE };
  if (!state.isEnrolled)
    return { ...button, reason: "Configura Face ID, Touch ID o huella en el dispositivo." };
  return state.checking ? { ...button, label: "Validando biometría" } : { ...button, disabled: false };
}

type BiometricSettingsState = Readiness & { enabled: boolean; userDisplayName?: string | null };

export function resolveBiometricSettingsCopy(state: BiometricSettingsState) {
  return {
    title: "Biometría",
    description: describeSetting(state),
    actionLabel: state.enabled ? "Desactivar biometría" : "Activar biometría",
    canEnable: state.hasHardware && state.isEnrolled,
    enabledLabel: state.enabled ? "Activada" : "Desactivada",
  };
}

function describeSetting({
  hasHardware,
  isEnrolled,
  enabled,
  userDisplayName,
}: BiometricSettingsState): string {
  if (!hasHardware) return "Este dispositivo no reporta Face ID, Touch ID o huella disponible.";
  if (!isEnrolled) return "Configura Face ID, Touch ID o huella en este dispositivo antes de activarla.";
  if (enabled) return `Activa para ${userDisplayName || "este usuario"} en este dispositivo.`;
  return "Permite entrar con Face ID, Touch ID o huella en este dispositivo.";
}
