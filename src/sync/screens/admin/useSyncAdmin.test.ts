// @vitest-environment happy-dom
import { act } from "react";
import { expect, it, onTestFinished, vi } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { announceSyncChange } from "../../data/syncStall.ts";
import { useSyncAdmin } from "./useSyncAdmin.ts";

it("asks the server on focus and after an action, not after each push", async () => {
  installTestPage(await createTestRestaurant());
  setCurrentBackendSession({ accessToken: "t", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00.000Z" });
  vi.stubEnv("VITE_API_BASE_URL", "http://127.0.0.1:9");
  const server = vi.fn(async (_url: string) => Response.json({}));
  vi.stubGlobal("fetch", server);
  onTestFinished(() => void vi.unstubAllEnvs().unstubAllGlobals());
  const timesAsked = () => server.mock.calls.filter(([url]) => url.endsWith("/v1/sync/status")).length;

  const admin = await renderHook(useSyncAdmin);
  await expect.poll(() => admin.current().state.status).toBe("ready");
  expect(timesAsked()).toBe(1);

  await act(async () => announceSyncChange());
  await act(() => admin.current().resolveConflict("conflict_1", "ignored"));
  expect(timesAsked()).toBe(2);
});
