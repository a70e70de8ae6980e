/*
 * Issues short codes for pairing a device and redeems them, keeping the outstanding ones in the
 * server state. A code carries its claim, such as organization and branch, until redeeming removes
 * it from the list and hands that claim back.
 */
import { randomInt } from "node:crypto";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { isLive, isoFromNow } from "../expiry.ts";
import { ApiError, badRequest, notFound } from "../http/errors.ts";
import type { PairingCode, ServerState } from "../state.ts";

/**
 * I, O, 0 and 1 are left out because they are easily misread, which leaves 32 characters. Lower
 * case is not accepted either.
 */
const ALPHABET = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
const CODE_LENGTH = 6;
const WELL_FORMED = new RegExp(`^[${ALPHABET}]{${CODE_LENGTH}}$`);

type Claim = Pick<PairingCode, "organizationId" | "branchId" | "userId" | "deviceName"> & {
  assignedUserId?: string;
  lifetimeMs?: number;
};

export function issuePairingCode(state: ServerState, { lifetimeMs = 10 * MINUTE_MS, ...claim }: Claim) {
  const code = Array.from({ length: CODE_LENGTH }, () => ALPHABET[randomInt(ALPHABET.length)]).join("");
  const expiresAt = isoFromNow(lifetimeMs);
  state.pairingCodes.push({ ...claim, assignedUserId: claim.assignedUserId ?? null, code, expiresAt });
  // With the default lifetime of ten minutes, ttlSeconds is 600.
  return {
    pairingCode: code,
    qrPayload: `tolmar://device-pair?code=${code}`,
    expiresAt,
    ttlSeconds: lifetimeMs / 1000,
  };
}

/** A code pairs one device, once. */
export function redeemPairingCode(state: ServerState, code: string): PairingCode {
  if (!WELL_FORMED.test(code)) throw badRequest("El código de vinculación no es válido.");
  const issued = state.pairingCodes.find((candidate) => candidate.code === code);
  if (!issued) throw notFound("El código de vinculación no existe.");
  if (!isLive(issued)) throw new ApiError(410, "El código de vinculación expiró.");
  // Removed only after the expiry check, so an expired code stays listed and is answered as
  // expired, not as unknown.
  state.pairingCodes = state.pairingCodes.filter((other) => other !== issued);
  return issued;
}
