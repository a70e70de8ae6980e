import { expect, test } from "vitest";
import { resolveBiometricLoginButton, resolveBiometricSettingsCopy } from "./biometrics.ts";

const ready = { hasHardware: true, isEnrolled: true };

test.each([
  [{}, { visible: true, disabled: false, reason: null }],
  [
    { settingEnabled: false, locked: true },
    { visible: false, reason: null },
  ],
  [
    { locked: true, hasHardware: false },
    { disabled: true, reason: "Espera a que termine el bloqueo de PIN." },
  ],
  [{ isEnrolled: false }, { disabled: true, reason: expect.stringContaining("Configura") }],
  [{ checking: true }, { disabled: true, label: "Validando biometría" }],
])("the first obstacle decides the key: %o", (state, key) => {
  const usable = { ...ready, settingEnabled: true, locked: false, checking: false };
  expect(resolveBiometricLoginButton({ ...usable, ...state })).toMatchObject(key);
});

test("the setting names its employee, and cannot be switched on without a sensor", () => {
  expect(resolveBiometricSettingsCopy({ ...ready, enabled: true, userDisplayName: "Ana" })).toMatchObject({
    description: "Activa para Ana en este dispositivo.",
    actionLabel: "Desactivar biometría",
  });
  expect(resolveBiometricSettingsCopy({ ...ready, hasHardware: false, enabled: false }).canEnable).toBe(
    false,
  );
});
