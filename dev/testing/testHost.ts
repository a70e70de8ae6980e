/*
 * Runs the real host code on a fake shell and lets a test play the desktop around it, with page
 * calls, menu clicks and lifecycle events. What the host registers is read back from the calls
 * that the shell's mocks recorded. The identity file and the changes of `prepare` must be in place
 * before the host starts, and the ready event fires before the bridge is built.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { createBridge } from "#src/bridge/createBridge.ts";
import { startHost } from "#src/host/app/startHost.ts";
import { IDENTITY_FILE, PAGES_FOLDER, PRODUCTION_IDENTITY } from "#src/host/buildIdentity.ts";
import type { BridgeSender } from "#src/host/shell/desktopShell.ts";
import { captureConsole } from "./captureConsole.ts";
import { createFakeShell, lastCall } from "./fakeShell.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

type FakeDesktop = ReturnType<typeof createFakeShell>;

interface TestHostOptions {
  folder?: string;
  installed?: boolean;
  env?: NodeJS.ProcessEnv;
  /** Changes the desktop before the host loads. */
  prepare?(desktop: FakeDesktop): void;
}

/** The whole host, production channel, started on a fake desktop and quit when the running test ends. */
export function startTestHost({
  folder = temporaryFolder(),
  installed = true,
  env = {},
  prepare,
}: TestHostOptions = {}) {
  const desktop = createFakeShell(folder, { installed });
  const { shell, window } = desktop;
  const log = captureConsole();
  writeIdentity(join(shell.facts.installPath, PAGES_FOLDER));
  // The identity file is already written, so a test can still replace or delete it here.
  prepare?.(desktop);

  startHost(shell, { policyOrigins: { media: "https://media.test", apis: ["https://api.test"] }, env });
  const lifecycle = shell.lifecycle.listen.mock.lastCall?.[0];
  lifecycle?.ready();
  // Vitest runs these hooks in reverse order, so the host quits before a temporary folder made
  // earlier is removed.
  onTestFinished(() => lifecycle?.beforeQuit());

  function bridgeFrom(sender: Partial<BridgeSender> = {}) {
    // Each recorded call is a pair of channel and responder. A channel registered twice keeps the
    // last one, and later registrations need a new bridge.
    const responders = new Map(shell.pages.handle.mock.calls);
    return createBridge(async (channel, args) => {
      const respond = responders.get(channel);
      if (!respond) throw new Error(`${channel} is not registered.`);
      return respond({ window, isMainFrame: true, frameUrl: "app://pos/home", ...sender }, args);
    }, "win32");
  }

  const menus = () => lastCall(shell.setMenu)[0];

  async function chooseMenuItem(label: string): Promise<void> {
    const items = menus().flatMap((menu) => menu.submenu);
    const item = items.find((candidate) => "click" in candidate && candidate.label === label);
    if (!item || !("click" in item)) throw new Error(`The menu has no item "${label}".`);
    await item.click();
  }

  return {
    ...desktop,
    folder,
    log,
    dataFolder: lastCall(shell.lifecycle.identify)[0].dataFolder,
    bridge: bridgeFrom(),
    bridgeFrom,
    chooseMenuItem,
    // Functions, so that each use reads the host's latest call.
    lifecycle: () => lastCall(shell.lifecycle.listen)[0],
    windowEvents: () => lastCall(shell.createWindow)[1],
    menuLabels: () => menus().map((menu) => menu.submenu.map((item) => ("label" in item ? item.label : "-"))),
  };
}

function writeIdentity(pagesFolder: string): void {
  // `recursive` also accepts a folder that exists, as when a test starts a second host in the same
  // one.
  mkdirSync(pagesFolder, { recursive: true });
  const identity = { ...PRODUCTION_IDENTITY, apiUrl: "https://api.test:8443" };
  writeFileSync(join(pagesFolder, IDENTITY_FILE), JSON.stringify(identity));
}
