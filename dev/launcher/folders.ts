/*
 * Fixes where the launcher keeps its build, server state, desk address and device folders, all
 * under one folder. It only joins paths and creates nothing.
 */
import { join } from "node:path";
import { PROJECT_ROOT } from "../../scripts/project.ts";

/** All that `npm start` keeps between runs. */
export const STATE_FOLDER = join(PROJECT_ROOT, ".tolmar");

export const INSTALL_PATH = join(STATE_FOLDER, "build");
export const SERVER_STATE_FILE = join(STATE_FOLDER, "server.json");
export const DESK_FILE = join(STATE_FOLDER, "desk-address.txt");

export function deviceFolder(name: string): string {
  return join(STATE_FOLDER, "devices", name);
}
