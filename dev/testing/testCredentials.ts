/*
 * Builds a sign-in credential with the app's own functions, then gives it an id that a test can
 * predict.
 */
import { createLocalAuthCredential } from "#src/identity/rules/signIn/credentials.ts";
import { createPinSecret } from "#src/identity/rules/signIn/pinHash.ts";
import { nowIso } from "#src/lib/dates.ts";
import type { LocalAuthCredential } from "#src/store/rules/credentialRecord.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { TEST_SCOPE } from "./testRestaurant.ts";

/** A fresh credential for the test restaurant's employee of that role, under an id like the server's. */
export function testCredential(
  role: UserRole,
  pin: string,
  overrides: Partial<LocalAuthCredential> = {},
): LocalAuthCredential {
  // One iteration keeps the PIN hash quick to compute.
  const credential = createLocalAuthCredential({
    organizationId: TEST_SCOPE.organizationId,
    userId: `user_${role}`,
    email: `${role}@prueba.example`,
    ...createPinSecret(pin, { iterations: 1 }),
    createdAt: nowIso(),
  });
  // Overrides come last, so they win even over the id; "manager" otherwise gives
  // `credential_manager`, held by `user_manager`.
  return { ...credential, id: `credential_${role}`, ...overrides };
}
