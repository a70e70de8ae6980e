// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { renewDeviceTokenWhenDue } from "#src/identity/data/deviceTokenRenewal.ts";
import { runFullSync } from "../data/syncRun.ts";
import { SyncOrchestrator } from "./SyncOrchestrator.tsx";

/**
 * Hoisted because `vi.mock` factories are moved above the imports and could not reach an ordinary
 * constant. The mocked hook hands out this same object, so changing `online` takes effect at the
 * next render.
 */
const connectivity = vi.hoisted(() => ({ online: null as boolean | null }));

vi.mock("#src/ui/connectivity/ConnectivityProvider.tsx", () => ({
  useConnectivityState: () => connectivity,
}));
vi.mock("#src/store/api/appVersionLabel.ts", () => ({ initAppVersionLabel: async () => {} }));
vi.mock("#src/store/database/readyDatabase.ts", () => ({ getLocalDatabase: async () => null }));
vi.mock("#src/store/workspace/useLocalWorkspace.ts", () => ({
  useLocalWorkspace: () => ({ status: "ready" }),
}));
vi.mock("../data/syncRun.ts", () => ({ runFullSync: vi.fn() }));
// It never ends, which must hold up no run.
vi.mock("#src/identity/data/deviceTokenRenewal.ts", () => ({
  renewDeviceTokenWhenDue: vi.fn(() => new Promise(() => {})),
}));

// Fake timers must be in place before the component mounts, or its interval would run on the real
// clock.
test("each return of the connection starts one unforced run; the first probe and an outage start none", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { rerender } = await renderComponent(<SyncOrchestrator />);

  async function runsWhen(online: boolean | null) {
    // Clears the calls of `runFullSync` alone; those of the token renewal add up until the end of
    // the test.
    vi.mocked(runFullSync).mockClear();
    connectivity.online = online;
    await rerender(<SyncOrchestrator />);
    // Six calls of one second stay below the 15-second interval, so no periodic run mixes with the
    // counted ones.
    await vi.advanceTimersByTimeAsync(1000);
    return vi.mocked(runFullSync).mock.calls.map(([, options]) => options);
  }

  // The forced run comes from mounting with a ready workspace, not from the connection.
  expect(await runsWhen(null)).toEqual([{ forceWorkspaceSnapshot: true }]);
  expect(await runsWhen(true)).toEqual([]);
  // Two outages show that the remembered state is updated after each change and not just once.
  for (let outage = 0; outage < 2; outage++) {
    expect(await runsWhen(false)).toEqual([]);
    expect(await runsWhen(true)).toEqual([{ forceWorkspaceSnapshot: false }]);
  }
  // One renewal for the run at mounting and one for each of the two reconnections, though none of
  // them ever settles.
  expect(renewDeviceTokenWhenDue).toHaveBeenCalledTimes(3);
});
