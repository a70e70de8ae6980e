/*
 * Checks that the in-page database and its saved image stay in step through commits, open
 * transactions and failed saves. A variable plays the part of the disk, and a reload is a second
 * database opened from it.
 */
import { expect, it, vi } from "vitest";
import { buildWorkspace } from "#dev/testing/testRestaurant.ts";
import { migrateLocalDatabase } from "../../migration/migrate.ts";
import { LOCAL_SCHEMA_VERSION } from "../../schema/localSchema.ts";
import { loadLocalWorkspace } from "../../workspace/loadWorkspace.ts";
import { insertWorkspace } from "../../workspace/storeWorkspace.ts";
import { getSchemaMeta, setSchemaMeta } from "../schemaMeta.ts";
import { createInPageDatabase } from "./inPageDatabase.ts";

async function openPage() {
  let saved: Uint8Array | undefined;
  const save = vi.fn(async (image: Uint8Array) => {
    // Copied here and again on loading, so that no engine shares its bytes with the saved image.
    saved = image.slice();
  });
  const reload = () => createInPageDatabase({ load: async () => saved?.slice(), save });
  const db = await reload();
  await db.execAsync("PRAGMA journal_mode = WAL;");
  await migrateLocalDatabase(db);
  return { db, reload, save };
}

it("keeps across a reload what was committed, and nothing of an open transaction", async () => {
  const { db, reload, save } = await openPage();
  await insertWorkspace(db, buildWorkspace());
  // Forgets the saves made by the setup, so that the check below counts only those of the open
  // transaction.
  save.mockClear();
  const stored = await loadLocalWorkspace(db);

  await db.withTransactionAsync(async () => {
    await db.runAsync("DELETE FROM menu_items");
    expect(await loadLocalWorkspace(await reload())).toEqual(stored);
    expect(save).not.toHaveBeenCalled();
  });
  expect(stored?.menuItems).toHaveLength(3);
  expect((await loadLocalWorkspace(await reload()))?.menuItems).toEqual([]);
});

it("undoes a write that the browser would not store", async () => {
  const { db, save } = await openPage();
  // Only the next save fails. The schema version read afterwards shows that the last saved image
  // came back, and not an empty database.
  save.mockRejectedValueOnce(new Error("Sin espacio"));
  await expect(setSchemaMeta(db, "drawer", "1")).rejects.toThrow("Sin espacio");
  expect([await getSchemaMeta(db, "drawer"), await getSchemaMeta(db, "schema_version")]).toEqual([
    null,
    String(LOCAL_SCHEMA_VERSION),
  ]);
});
