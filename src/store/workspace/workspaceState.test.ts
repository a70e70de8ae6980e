/*
 * Checks the cached workspace state and the watcher that screens use, with fake sources in place
 * of the real loading. The cache lives in the module, so it is emptied before each test, and the
 * second test finishes its loads by hand to choose their order.
 */
import { beforeEach, expect, it } from "vitest";
import { createBlankDatabase } from "#dev/testing/testDatabase.ts";
import { buildWorkspace } from "#dev/testing/testRestaurant.ts";
import type { Workspace } from "../rules/workspace.ts";
import {
  clearLocalWorkspaceStateCache,
  getInitialLocalWorkspaceState,
  invalidateLocalWorkspaceState,
  loadLocalWorkspaceState,
  type WorkspaceSources,
  watchLocalWorkspace,
} from "./workspaceState.ts";

const db = createBlankDatabase();
/**
 * A timer fires only after the promise steps already queued, so pending loads get as far as they
 * can.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

function sources(loadWorkspace: WorkspaceSources["loadWorkspace"]): WorkspaceSources {
  // Without a startup screen loader the state falls back to "pin", which the first test expects.
  return { openDatabase: async () => db, migrateDatabase: async () => {}, loadWorkspace };
}

beforeEach(clearLocalWorkspaceStateCache);

it("caches a ready state, which neither an empty nor a failed load displaces", async () => {
  expect(getInitialLocalWorkspaceState().status).toBe("loading");
  const ready = await loadLocalWorkspaceState(sources(async () => buildWorkspace()));
  expect(ready).toMatchObject({ status: "ready", summary: { tables: 4 }, startupScreenPreference: "pin" });

  expect(await loadLocalWorkspaceState(sources(async () => null))).toMatchObject({ status: "empty" });
  expect(await loadLocalWorkspaceState(sources(() => Promise.reject("roto")))).toMatchObject({
    status: "error",
    error: "No se pudo cargar la base local",
  });
  expect(getInitialLocalWorkspaceState()).toBe(ready);
});

it("reloads a screen on invalidation and drops the results of overtaken or abandoned loads", async () => {
  const finishLoad: ((workspace: Workspace | null) => void)[] = [];
  const shown: string[] = [];
  const stop = watchLocalWorkspace(
    sources(() => new Promise((resolve) => finishLoad.push(resolve))),
    (state) => shown.push(state.status),
  );
  // Clearing alone reports nothing; the single "loading" comes from the invalidation, which also
  // starts the second load.
  clearLocalWorkspaceStateCache();
  invalidateLocalWorkspaceState();
  // A load reaches `loadWorkspace` only after two awaits; before that `finishLoad` is empty and
  // the optional calls would do nothing.
  await settle();
  finishLoad[1]?.(buildWorkspace());
  // The older load ends last, and its "empty" must not replace "ready".
  finishLoad[0]?.(null);
  await settle();
  expect(shown).toEqual(["loading", "ready"]);

  invalidateLocalWorkspaceState();
  stop();
  // After the stop this reaches no listener, so no second "loading" is added.
  invalidateLocalWorkspaceState();
  await settle();
  finishLoad[2]?.(null);
  await settle();
  expect(shown).toEqual(["loading", "ready", "loading"]);
});
