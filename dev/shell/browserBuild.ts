import { join } from "node:path";

/**
 * The stand-in server takes a free port, which no build can know. The pages are built against this address,
 * and the browser shell puts the real one in its place as it serves them.
 */
export const API_PLACEHOLDER = "http://stand-in.invalid";

export const BRIDGE_SCRIPT_FILE = "browser-bridge.js";

export function bridgeScriptPath(installPath: string): string {
  return join(installPath, BRIDGE_SCRIPT_FILE);
}
