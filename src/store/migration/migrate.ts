import type { LocalDatabase } from "../database/localDatabase.ts";
import {
  getLocalMigrationGeneration,
  isLocalDatabaseMigrated,
  markLocalDatabaseMigrated,
} from "./migrationCache.ts";
import { runLocalMigrations } from "./steps.ts";

let runInFlight: Promise<void> | null = null;

/** Brings the database to the current schema. A handle already migrated costs no statement. */
export async function migrateLocalDatabase(db: LocalDatabase): Promise<void> {
  if (isLocalDatabaseMigrated(db)) return;
  if (runInFlight) return runInFlight;

  const generation = getLocalMigrationGeneration();
  runInFlight = runLocalMigrations(db);
  try {
    await runInFlight;
    // Rows stored during the run may have missed its backfills.
    if (generation === getLocalMigrationGeneration()) markLocalDatabaseMigrated(db);
  } finally {
    runInFlight = null;
  }
}
