import type { LocalDatabase } from "../localDatabase.ts";
import { openImageStore } from "./imageStore.ts";
import { createInPageDatabase } from "./inPageDatabase.ts";

/** The database of a page that runs without the host, kept by the browser under the given name. */
export async function openInPageDatabase(name: string): Promise<LocalDatabase> {
  return createInPageDatabase(await openImageStore(name));
}
