import { expect, test } from "vitest";
import { createLocalAuthCredential, validatePinCredentialSetup } from "./credentials.ts";

test("a credential made on the device is one per user and fresh from its creation", () => {
  const createdAt = "2026-03-10T12:00:00.000Z";
  const owner = { organizationId: "org", userId: "ana", email: " Ana@Fonda.MX " };
  expect(createLocalAuthCredential({ ...owner, pinHash: "hash", pinSalt: "salt", createdAt })).toMatchObject({
    id: "auth_ana",
    email: "ana@fonda.mx",
    syncedAt: createdAt,
    mustChange: false,
  });
});

test("the owner's e-mail and PIN are checked field by field", () => {
  const valid = { ownerEmail: " ana@fonda.mx ", ownerPin: "012345", ownerPinConfirmation: "012345" };
  expect(validatePinCredentialSetup(valid)).toStrictEqual({ valid: true, errors: {} });
  expect(validatePinCredentialSetup({ ...valid, ownerEmail: "ana@fonda", ownerPin: "01234" })).toEqual({
    valid: false,
    errors: {
      ownerEmail: "Captura un email valido.",
      ownerPin: "El PIN debe tener 6 digitos.",
      ownerPinConfirmation: "La confirmacion del PIN no coincide.",
    },
  });
});
