/*
 * Tells the server what kind of device this is, what to call it and which installation it is. The
 * presence of the desktop bridge decides between the Windows and the tablet answers.
 */
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import { sha256Hex } from "../rules/signIn/pinHash.ts";

/**
 * Changing this key would give every installation already stored under it a new fingerprint.
 */
const FINGERPRINT_KEY = "dazirero_device_fingerprint";

export const TABLET_DEVICE_NAME = "Tablet Tolmar";

export function getDevicePlatform(): "windows" | "android" {
  return getTolmarDesktop() ? "windows" : "android";
}

export async function getDeviceName(): Promise<string> {
  const desktop = getTolmarDesktop();
  if (!desktop) return TABLET_DEVICE_NAME;
  // A failed query or a blank hostname ends in the generic Windows name, not in an error.
  const info = await desktop.info().catch(() => null);
  const hostname = info?.hostname.trim();
  return hostname ? `PC ${hostname}` : "Tolmar Windows";
}

/** Names this installation to the server and outlives pairings. Without a secure store it is new each time. */
export async function getOrCreateDeviceFingerprint(): Promise<string> {
  const seed = `${Date.now()}-${Math.random()}`;
  const fallback = `fallback-${seed}`;
  const store = getTolmarDesktop()?.secureStore;
  if (!store) return fallback;
  // Covers the write too: a fingerprint that could not be stored is not returned, and the fallback
  // takes its place.
  try {
    const stored = await store.getItem(FINGERPRINT_KEY);
    if (stored) return stored;
    const fingerprint = sha256Hex(`dazirero-${seed}`);
    await store.setItem(FINGERPRINT_KEY, fingerprint);
    return fingerprint;
  } catch {
    return fallback;
  }
}
