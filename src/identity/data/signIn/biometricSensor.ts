/*
 * Puts the device's biometric sensor behind a small interface, with one function to ask what it
 * offers and another to show the prompt. Both use the desktop sensor unless given another, so by
 * default they report no hardware and a failed prompt. Error codes from the sensor get their
 * readable text here.
 */
import { type BiometricAvailability, describeBiometricError } from "../../rules/signIn/biometrics.ts";

/**
 * Declared const so that the sensor's parameter type consists of exactly these values: a sensor
 * can't be called with a differently worded prompt.
 */
const PROMPT = {
  title: "Entrar a Tolmar",
  subtitle: "Desbloqueo local",
  description: "Usa la biometría registrada en este dispositivo.",
  cancelLabel: "Usar PIN",
  fallbackLabel: "",
  allowDevicePasscode: false,
  securityLevel: "strong",
} as const;

/** What an operating system has to offer for sign-in by face or fingerprint. */
type BiometricSensor = {
  hasHardware(): Promise<boolean>;
  isEnrolled(): Promise<boolean>;
  supportedTypes(): Promise<string[]>;
  /**
   * A refusal is a resolved result with an error code, not a rejection, so callers look at
   * `success` first.
   */
  authenticate(prompt: typeof PROMPT): Promise<{ success: true } | { success: false; error: string }>;
};

type BiometricPromptResult = { success: true } | { success: false; error: string; message: string };

/** The desktop host offers no biometrics. */
const DESKTOP_SENSOR: BiometricSensor = {
  hasHardware: async () => false,
  isEnrolled: async () => false,
  supportedTypes: async () => [],
  authenticate: async () => ({ success: false, error: "not_available" }),
};

export async function loadDeviceBiometricAvailability(
  sensor = DESKTOP_SENSOR,
): Promise<BiometricAvailability> {
  // The three questions don't depend on each other and run together. If one of them rejects, the
  // whole answer does.
  const [hasHardware, isEnrolled, authenticationTypes] = await Promise.all([
    sensor.hasHardware(),
    sensor.isEnrolled(),
    sensor.supportedTypes(),
  ]);
  return { hasHardware, isEnrolled, authenticationTypes };
}

export async function promptBiometricAuthentication(sensor = DESKTOP_SENSOR): Promise<BiometricPromptResult> {
  const result = await sensor.authenticate(PROMPT);
  // The code is kept beside the message because the login needs it to tell a cancellation from a
  // failure.
  return result.success ? result : { ...result, message: describeBiometricError(result.error) };
}
