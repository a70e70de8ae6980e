/*
 * Builds the stored record of a local credential and validates the form that sets one up. Both
 * sides put the email through the same normalization, so an address typed with outer spaces or
 * capitals passes the check and is stored trimmed and in lower case. Hashing stays with the
 * caller, which hands in a finished hash and its salt.
 */
import { type FormValidation, formValidation } from "#src/lib/formValidation.ts";
import type { LocalAuthCredential } from "#src/store/rules/credentialRecord.ts";
import { getPinValidationMessage, isValidPin } from "#src/store/rules/pin.ts";

type NewCredential = Omit<LocalAuthCredential, "id" | "syncedAt" | "mustChange"> &
  Partial<Pick<LocalAuthCredential, "syncedAt" | "mustChange">>;

/**
 * The id derives from the user id alone, so building a credential again for user `7` gives
 * `auth_7` again.
 */
export function createLocalAuthCredential(input: NewCredential): LocalAuthCredential {
  return {
    id: `auth_${input.userId}`,
    organizationId: input.organizationId,
    userId: input.userId,
    email: normalizeCredentialEmail(input.email),
    pinHash: input.pinHash,
    pinSalt: input.pinSalt,
    createdAt: input.createdAt,
    syncedAt: input.syncedAt ?? input.createdAt,
    mustChange: input.mustChange ?? false,
  };
}

export function normalizeCredentialEmail(email: string): string {
  return email.trim().toLowerCase();
}

export function isValidEmail(email: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(normalizeCredentialEmail(email));
}

interface PinCredentialSetup {
  ownerEmail: string;
  ownerPin: string;
  ownerPinConfirmation: string;
}

export function validatePinCredentialSetup(
  form: PinCredentialSetup,
): FormValidation<keyof PinCredentialSetup> {
  // An entry is `false` when its field passes and the message to show otherwise.
  return formValidation({
    ownerEmail: !isValidEmail(form.ownerEmail) && "Captura un email valido.",
    ownerPin: !isValidPin(form.ownerPin) && getPinValidationMessage(),
    ownerPinConfirmation:
      form.ownerPin !== form.ownerPinConfirmation && "La confirmacion del PIN no coincide.",
  });
}
