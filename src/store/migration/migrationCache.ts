import type { SqlHandle } from "../database/localDatabase.ts";

let migratedHandles = new WeakSet<SqlHandle>();
let generation = 0;

/** Makes the next check run the whole migration again, so that its backfills reach newly stored rows. */
export function invalidateLocalMigrationCache(): void {
  migratedHandles = new WeakSet();
  generation += 1;
}

export function isLocalDatabaseMigrated(db: SqlHandle): boolean {
  return migratedHandles.has(db);
}

export function markLocalDatabaseMigrated(db: SqlHandle): void {
  migratedHandles.add(db);
}

export function getLocalMigrationGeneration(): number {
  return generation;
}
