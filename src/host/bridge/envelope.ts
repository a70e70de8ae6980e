import type { BridgeEnvelope } from "#src/bridge/channels.ts";
import { codeOf } from "../errors.ts";

const DISK_FULL_CODES = ["SQLITE_FULL", "ENOSPC"];
const DISK_FULL = "El disco de este equipo está lleno. Libera espacio e intenta de nuevo.";

/** Runs a request's work and turns whatever it throws into an answer, so that no request ends the host. */
export async function answer(work: () => unknown): Promise<BridgeEnvelope> {
  try {
    const value = await work();
    return value === undefined ? { ok: true } : { ok: true, value };
  } catch (thrown) {
    const { message, name } = thrown instanceof Error ? thrown : new Error(String(thrown));
    const isDiskFull = DISK_FULL_CODES.includes(codeOf(thrown) ?? "");
    return { ok: false, error: { message: isDiskFull ? DISK_FULL : message, name } };
  }
}
