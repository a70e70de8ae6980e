/*
 * Finds which credential a typed PIN belongs to and whether the server confirmed that credential
 * recently enough. A search hashes the PIN against the credentials in turn, since each has its own
 * salt, and then judges the age of the match; checking one known credential judges the age first.
 * The same search, without regard to age, serves to generate a PIN that no other employee holds.
 */
import { DAY_MS, type Instant, parseInstant } from "#src/lib/dates.ts";
import type { PinSecret } from "#src/store/rules/credentialRecord.ts";
import { generateNumericPin } from "#src/store/rules/pin.ts";
import { createPinSecret, sha256Hex, type TextHasher, verifyPinWithHasher } from "./pinHash.ts";

/** How long a PIN keeps working without the server confirming it, so a dismissed employee's stops offline too. */
export const DEFAULT_PIN_CREDENTIAL_TTL_MS = 7 * DAY_MS;

interface DatedSecret extends PinSecret {
  syncedAt: string;
}

export interface FreshnessOptions {
  now?: Instant;
  maxStalenessMs?: number;
}

interface PinAttempt {
  pin: string;
  hash: TextHasher;
}

export type PinVerification<Credential> =
  | { status: "valid"; credential: Credential }
  | { status: "expired"; credential?: Credential }
  | { status: "invalid" };

export function isCredentialStale({
  credential,
  now = Date.now(),
  maxStalenessMs = DEFAULT_PIN_CREDENTIAL_TTL_MS,
}: FreshnessOptions & { credential: { syncedAt: string } }): boolean {
  const syncedAt = parseInstant(credential.syncedAt);
  const current = parseInstant(now);
  // A date that cannot be read counts as stale. With the default limit, a credential synced on 3
  // March at 12:00 UTC is still fresh on 10 March at 12:00 and stale one millisecond later.
  return syncedAt === null || current === null || current - syncedAt > maxStalenessMs;
}

export function verifyPinWithFreshness<Credential extends DatedSecret>(
  check: PinAttempt & FreshnessOptions & { credential: Credential },
): PinVerification<Credential> {
  // Checked first to spare the digest chain, so this `expired` says nothing about whether the PIN
  // was right and carries no credential.
  if (isCredentialStale(check)) return { status: "expired" };
  return verifyPinWithHasher(check)
    ? { status: "valid", credential: check.credential }
    : { status: "invalid" };
}

function findVerifiedPinCredential<Credential extends PinSecret>({
  pin,
  credentials,
  hash,
}: PinAttempt & { credentials: readonly Credential[] }): Credential | null {
  // The search stops at the first match, so a wrong PIN costs the most: one full digest chain for
  // each credential.
  return credentials.find((credential) => verifyPinWithHasher({ pin, credential, hash })) ?? null;
}

/**
 * The first match decides. Without one the answer is `expired` rather than `invalid` when no
 * credential is fresh, since then no PIN could work and the device has to go online.
 */
function findFreshVerifiedPinCredential<Credential extends DatedSecret>(
  search: PinAttempt & FreshnessOptions & { credentials: readonly Credential[] },
): PinVerification<Credential> {
  const { now, maxStalenessMs } = search;
  // Options left undefined take the defaults of `isCredentialStale`.
  const isFresh = (credential: Credential) => !isCredentialStale({ credential, now, maxStalenessMs });
  // The match is sought among all credentials, stale ones included, so that a right but old PIN is
  // reported as `expired` with its owner instead of `invalid`.
  const credential = findVerifiedPinCredential(search);
  if (credential) return { status: isFresh(credential) ? "valid" : "expired", credential };
  return { status: search.credentials.some(isFresh) ? "invalid" : "expired" };
}

/** The first credential with this PIN, however old. */
export function findPinCredential<Credential extends PinSecret>(
  pin: string,
  credentials: readonly Credential[],
): Credential | null {
  return findVerifiedPinCredential({ pin, credentials, hash: sha256Hex });
}

export function findPinCredentialWithFreshness<Credential extends DatedSecret>(
  pin: string,
  credentials: readonly Credential[],
  options: FreshnessOptions = {},
): PinVerification<Credential> {
  return findFreshVerifiedPinCredential({ ...options, pin, credentials, hash: sha256Hex });
}

interface UniquePinRequest {
  credentials: readonly (PinSecret & { userId: string })[];
  excludedUserId?: string | null;
  generatePin?: () => string;
  maxAttempts?: number;
  iterations?: number;
}

/** A PIN alone identifies an employee, so no two may share one. */
export function createUniquePinSecret({
  credentials,
  excludedUserId,
  generatePin = generateNumericPin,
  maxAttempts = 200,
  iterations,
}: UniquePinRequest): PinSecret & { pin: string } {
  // A null or missing `excludedUserId` removes nobody. An excluded employee may be given their
  // present PIN again.
  const others = credentials.filter((credential) => credential.userId !== excludedUserId);
  for (let attempt = 0; attempt < maxAttempts; attempt++) {
    const pin = generatePin();
    // The plain PIN is returned beside its hash because it cannot be recovered from the hash
    // later.
    if (!findPinCredential(pin, others)) return { pin, ...createPinSecret(pin, { iterations }) };
  }
  throw new Error("No se pudo generar un PIN unico. Intenta de nuevo.");
}
