import { onTestFinished } from "vitest";
import type { DesktopBridgeDatabase } from "#src/bridge/records.ts";
import { clearCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { clearCurrentLocalSession } from "#src/store/session/localSession.ts";
import type { TestDatabase } from "./testDatabase.ts";

let currentDatabase: DesktopBridgeDatabase;

// The page keeps the first `db` group it sees for life, so that group must follow the running test.
const followingDatabase = new Proxy({} as DesktopBridgeDatabase, {
  get: (_target, member) => Reflect.get(currentDatabase, member),
});

/**
 * Makes this database's host the page's, for code that calls `getLocalDatabase`, `getTolmarDesktop` or
 * the secret store on its own. When the test ends the page is gone and everybody is signed out.
 */
export function installTestPage(db: TestDatabase): void {
  currentDatabase = db.host.bridge.db;
  Reflect.set(globalThis, "window", { tolmarDesktop: { ...db.host.bridge, db: followingDatabase } });
  onTestFinished(() => {
    Reflect.deleteProperty(globalThis, "window");
    clearCurrentLocalSession();
    clearCurrentBackendSession();
    db.host.close();
  });
}
