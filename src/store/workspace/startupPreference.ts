/*
 * Keeps the choice of first screen as one value in the database's schema metadata, and narrows it
 * to a known preference on loading.
 */
import type { SqlHandle } from "../database/localDatabase.ts";
import { getSchemaMeta, setSchemaMeta } from "../database/schemaMeta.ts";

export type StartupScreenPreference = "accountHome" | "pin";

const STARTUP_SCREEN_PREFERENCE_KEY = "startup_screen_preference";

export function saveStartupScreenPreference(db: SqlHandle, value: StartupScreenPreference): Promise<void> {
  return setSchemaMeta(db, STARTUP_SCREEN_PREFERENCE_KEY, value);
}

export async function loadStartupScreenPreference(db: SqlHandle): Promise<StartupScreenPreference> {
  // Anything but "accountHome", a missing entry included, gives "pin".
  return (await getSchemaMeta(db, STARTUP_SCREEN_PREFERENCE_KEY)) === "accountHome" ? "accountHome" : "pin";
}
