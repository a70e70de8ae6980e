import type { BridgeEnvelope } from "#src/bridge/channels.ts";

/** Runs a request's work and turns whatever it throws into an answer, so that no request ends the host. */
export async function answer(work: () => unknown): Promise<BridgeEnvelope> {
  try {
    const value = await work();
    return value === undefined ? { ok: true } : { ok: true, value };
  } catch (thrown) {
    const { message, name } = thrown instanceof Error ? thrown : new Error(String(thrown));
    return { ok: false, error: { message, name } };
  }
}
