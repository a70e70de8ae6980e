// @vitest-environment happy-dom
import { act } from "react";
import { expect, it, onTestFinished, vi } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { setCurrentLocalSession } from "#src/store/session/localSession.ts";
import { usePrinterStatus } from "./usePrinterStatus.ts";

// Gives the hook a backend session and a server address, so that a request would be possible, and
// then checks that none is made.
it("goes by what the device holds, and asks no server", async () => {
  installTestPage(await createTestRestaurant());
  setCurrentLocalSession({
    userId: "user_manager",
    organizationId: "org_test",
    displayName: "Gerente",
    role: "manager",
    branchId: "branch_centro",
  });
  setCurrentBackendSession({ accessToken: "t", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00.000Z" });
  vi.stubEnv("VITE_API_BASE_URL", "http://127.0.0.1:9");
  // Replaces fetch with a spy that would answer successfully, so a stray request shows up in the
  // call count and not as a network error.
  const server = vi.fn(async () => Response.json({}));
  vi.stubGlobal("fetch", server);
  // Registered before the hook runs, so the stubs are removed even when an assertion fails.
  onTestFinished(() => void vi.unstubAllEnvs().unstubAllGlobals());

  const status = await renderHook(usePrinterStatus);
  await act(() => status.current().load.refresh());
  // Shows that the load really delivered printers. Without this, a hook that loaded nothing would
  // also pass the check on the server.
  expect(status.current().printers).not.toEqual([]);
  expect(server).not.toHaveBeenCalled();
});
