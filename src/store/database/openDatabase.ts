import { getTolmarDesktop } from "../desktop/bridge.ts";
import { createDesktopDatabase } from "./desktopAdapter.ts";
import type { LocalDatabase } from "./localDatabase.ts";
import { createSerializedSqliteDatabase } from "./queue.ts";

const LOCAL_DATABASE_NAME = "dazirero.db";

let opening: Promise<LocalDatabase> | null = null;

/** The page's one database handle, not yet migrated. A failed open is tried again at the next call. */
export function openDarvoDatabase(): Promise<LocalDatabase> {
  opening ??= open().catch((error: unknown) => {
    opening = null;
    throw error;
  });
  return opening;
}

async function open(): Promise<LocalDatabase> {
  const raw = await openRawHandle();
  await raw.execAsync("PRAGMA busy_timeout = 5000;");
  await raw.execAsync("PRAGMA journal_mode = WAL;");
  return createSerializedSqliteDatabase(raw);
}

async function openRawHandle(): Promise<LocalDatabase> {
  const desktop = getTolmarDesktop();
  if (desktop) return createDesktopDatabase(desktop);
  // Loaded on demand, so that the desktop never pays for a second SQLite engine.
  const { openInPageDatabase } = await import("./inPage/openInPageDatabase.ts");
  return openInPageDatabase(LOCAL_DATABASE_NAME);
}
