/*
 * Builds the release bundle and runs it in this process against a fake Electron. The order
 * matters: the module hook and the paths must be in place before the bundle loads, since loading
 * it starts the host. The test then follows one start, from the locked folder through the
 * database, the page and its policy to the bridge.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { createRequire, registerHooks } from "node:module";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, it, onTestFinished, vi } from "vitest";
import { captureConsole } from "#dev/testing/captureConsole.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import type { TolmarDesktop } from "#src/bridge/records.ts";
import { buildDesktop } from "../../scripts/build/desktop.ts";
import { releaseSettings } from "../../scripts/build/settings.ts";
import { PROJECT_ROOT } from "../../scripts/project.ts";

/** Node's own loader, so that the bundle and the packages that it leaves outside run untouched. */
const load = createRequire(import.meta.url);
const FAKE_ELECTRON = load.resolve("#dev/testing/fakeElectron.ts");

/** Inside the project, where the bundle finds its packages. */
async function buildRelease(): Promise<string> {
  const parent = join(PROJECT_ROOT, "test-results");
  mkdirSync(parent, { recursive: true });
  const folder = mkdtempSync(join(parent, "desktop-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // The API address given here must turn up in the page's policy further down.
  await buildDesktop(releaseSettings({ TOLMAR_CHANNEL: "prod", TOLMAR_API_URL: "https://api.test" }), folder);
  return folder;
}

function replaceElectron(): typeof import("#dev/testing/fakeElectron.ts") {
  const hooks = registerHooks({
    // Sends the bundle's import of "electron" to the fake. `shortCircuit` tells Node that this
    // answer is final although `next` was not called.
    resolve: (name, context, next) =>
      name === "electron"
        ? { url: pathToFileURL(FAKE_ELECTRON).href, shortCircuit: true }
        : next(name, context),
  });
  onTestFinished(() => hooks.deregister());
  // Loads the same file that the hook points to, so the test and the bundle share one fake and its
  // state.
  return load(FAKE_ELECTRON);
}

it("the built application starts, serves its page and answers the bridge of that page only", async () => {
  const release = await buildRelease();
  const { app, desktop } = replaceElectron();
  const appData = temporaryFolder();
  const dataFolder = join(appData, "Tolmar");
  // Set before the load, because the host derives its data folder from it at once.
  desktop.paths.set("appData", appData);
  // Electron defines this property on `process`; plain Node does not.
  Object.assign(process, { resourcesPath: release });
  captureConsole();
  // The updater's first check never comes.
  vi.useFakeTimers({ toFake: ["setTimeout", "setInterval"] });
  // Later tests in the process would otherwise inherit the fake timers.
  onTestFinished(() => void vi.useRealTimers());

  load(join(release, "host", "main.js"));
  onTestFinished(() => void app.quit());
  expect(desktop.privileges.get("app")).toMatchObject({ standard: true, secure: true });
  expect([desktop.lockedFolder, desktop.paths.get("sessionData")]).toEqual([dataFolder, dataFolder]);
  // The folder exists and is locked before the application is ready, but no database or key has
  // been written yet.
  expect(readdirSync(dataFolder)).toEqual([]);

  await desktop.becomeReady();
  expect(readdirSync(dataFolder)).toEqual(expect.arrayContaining(["dazirero.db", "db-key.bin"]));
  const [window] = desktop.windows;
  if (!window) throw new Error("No window was opened.");
  expect(window.webPreferences).toMatchObject({ sandbox: true, contextIsolation: true, devTools: false });

  const page = await window.fetch("");
  expect(page.headers.get("content-security-policy")).toMatch(/connect-src 'self' [^;]*https:\/\/api\.test/);
  // Skips the full match and takes the captured address. If the page has no script, "none.js"
  // makes the next check fail instead of passing by accident.
  const [, script = "none.js"] = /<script [^>]*src="([^"]+)"/.exec(await page.text()) ?? [];
  expect((await window.fetch(script)).headers.get("content-type")).toContain("text/javascript");

  // Runs the preload for a given frame, or for the fake's default one when called without
  // arguments.
  const bridgeOf = (...frame: Parameters<typeof window.preload>) =>
    window.preload(...frame).tolmarDesktop as TolmarDesktop;
  const { db, secureStore } = bridgeOf();
  // The byte 255 is not valid UTF-8, so a bridge that passed bytes as text would change it.
  const row = await db.getFirstAsync<{ bytes: Uint8Array }>("SELECT ? AS bytes", Uint8Array.of(0, 255));
  expect([...(row?.bytes ?? [])]).toEqual([0, 255]);
  await secureStore.setItem("token", "secreto");
  expect(await secureStore.getItem("token")).toBe("secreto");

  // The right address is not enough: a frame object that merely carries it is refused, and so is a
  // null frame.
  for (const frame of [{ url: "app://pos/" }, null]) {
    await expect(bridgeOf(frame).db.execAsync("SELECT 1")).rejects.toThrow("Origen no autorizado");
  }
});
