import { migrateLocalDatabase } from "../migration/migrate.ts";
import type { LocalDatabase } from "./localDatabase.ts";
import { openDarvoDatabase } from "./openDatabase.ts";

/** The page's database, opened and migrated. Costs nothing once ready; never call it inside a transaction. */
export async function getLocalDatabase(): Promise<LocalDatabase> {
  const db = await openDarvoDatabase();
  await migrateLocalDatabase(db);
  return db;
}
