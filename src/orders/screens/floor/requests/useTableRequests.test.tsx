// @vitest-environment happy-dom
import { act } from "react";
import { expect, it, onTestFinished, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { useTableRequests } from "./useTableRequests.ts";

it("shows a guest's call as soon as the server knows the waiter, without his asking", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  vi.stubEnv("VITE_API_BASE_URL", "http://127.0.0.1:9");
  vi.stubGlobal("fetch", async () => Response.json({ waiterCalls: [{ id: "call_1", tableNumber: "7" }] }));
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
    vi.unstubAllGlobals();
    clearCurrentBackendSession();
  });
  const Calls = () => {
    const { waiterCalls } = useTableRequests({ showNotice: () => {}, reloadBills: async () => {} });
    return waiterCalls.calls.map(({ tableNumber }) => tableNumber).join();
  };
  const { container } = await renderComponent(<Calls />);
  expect(container.textContent).toBe("");

  setCurrentBackendSession({ accessToken: "token", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00Z" });
  await act(async () => vi.advanceTimersByTime(30_000));
  await expect.poll(() => container.textContent).toBe("7");
});
