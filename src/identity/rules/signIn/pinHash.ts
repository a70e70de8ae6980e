import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import type { PinSecret } from "#src/store/rules/credentialRecord.ts";

// The server writes and verifies the same format, so neither side can change it alone.
const PIN_HASH_VERSION_V2 = 2;
const PIN_HASH_ITERATIONS_V2 = 1000;

const VERSIONED_HASH = /^v\d+\$(\d+)\$(.+)$/;

/** `v<version>$<iterations>$<hex digest>`, or the bare digest of an older credential. */
type PinHash = string;

/** Synchronous on purpose: a sign-in runs a thousand digests per employee, and awaiting each takes seconds. */
export type TextHasher = (text: string) => string;

const encoder = new TextEncoder();
// Allocating bytes for each text would take longer than hashing them.
const scratch = new Uint8Array(256);

export function sha256Hex(text: string): string {
  const { read, written } = encoder.encodeInto(text, scratch);
  const bytes = read === text.length ? scratch.subarray(0, written) : encoder.encode(text);
  return bytesToHex(sha256(bytes));
}

function createPinHashInput({ pin, pinSalt }: { pin: string; pinSalt: string }): string {
  return `${pinSalt}:${pin}`;
}

export function createPinSecret(
  pin: string,
  { iterations = PIN_HASH_ITERATIONS_V2 }: { iterations?: number } = {},
): PinSecret {
  const rounds = Number.isFinite(iterations) ? Math.max(1, Math.trunc(iterations)) : 1;
  const pinSalt = crypto.randomUUID();
  const digest = chainedDigest(createPinHashInput({ pin, pinSalt }), rounds, sha256Hex);
  return { pinHash: `v${PIN_HASH_VERSION_V2}$${rounds}$${digest}`, pinSalt };
}

export function verifyPinSecret(pin: string, credential: PinSecret): boolean {
  return verifyPinWithHasher({ pin, credential, hash: sha256Hex });
}

export function verifyPinWithHasher(check: {
  pin: string;
  credential: PinSecret;
  hash: TextHasher;
}): boolean {
  const { pin, credential, hash } = check;
  const { iterations, digest } = parsePinHash(credential.pinHash);
  const input = createPinHashInput({ pin, pinSalt: credential.pinSalt });
  return equalInConstantTime(chainedDigest(input, iterations, hash), digest);
}

/** Whatever is not a versioned hash is taken whole as a single digest. */
function parsePinHash(pinHash: PinHash): { iterations: number; digest: string } {
  const [, iterationsText, digest] = VERSIONED_HASH.exec(pinHash) ?? [];
  const iterations = Number(iterationsText);
  const isVersioned = digest !== undefined && Number.isSafeInteger(iterations) && iterations >= 1;
  return isVersioned ? { iterations, digest } : { iterations: 1, digest: pinHash };
}

function chainedDigest(input: string, iterations: number, hash: TextHasher): string {
  let digest = hash(input);
  for (let round = 1; round < iterations; round++) {
    digest = hash(`${digest}:${input}:${round}`);
  }
  return digest;
}

function equalInConstantTime(left: string, right: string): boolean {
  if (left.length !== right.length) return false;
  let difference = 0;
  for (let index = 0; index < left.length; index++) {
    difference |= left.charCodeAt(index) ^ right.charCodeAt(index);
  }
  return difference === 0;
}
