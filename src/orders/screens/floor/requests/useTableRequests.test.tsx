// @vitest-environment happy-dom
import { act } from "react";
import { expect, it, onTestFinished, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { type TableRequests, useTableRequests } from "./useTableRequests.ts";

// Goes through one waiter's shift in order: no session, a session with two open calls, then one
// call answered just before the connection drops.
it("shows the guests' calls once the server knows the waiter, and only those that still wait", async () => {
  // Intervals alone are faked, so the reload can be set off by hand while promises and the
  // timeouts behind expect.poll still run.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  vi.stubEnv("VITE_API_BASE_URL", "http://127.0.0.1:9");
  const server = vi.fn(async () =>
    Response.json({
      waiterCalls: [
        { id: "call_1", tableNumber: "7" },
        { id: "call_2", tableNumber: "8" },
      ],
    }),
  );
  vi.stubGlobal("fetch", server);
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
    vi.unstubAllGlobals();
    clearCurrentBackendSession();
  });
  // Set again on each render, so the test presses onAcknowledge from the latest one.
  let requests: TableRequests | undefined;
  const Calls = () => {
    requests = useTableRequests({ canEnter: true, showNotice: () => {}, reloadBills: async () => {} });
    return requests.waiterCalls.calls.map(({ tableNumber }) => tableNumber).join();
  };
  const { container } = await renderComponent(<Calls />);
  // The server would answer with two calls already, but askServer asks for a session first.
  expect(container.textContent).toBe("");

  setCurrentBackendSession({ accessToken: "token", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00Z" });
  // As long as retryMs in WAITS_FOR_AN_ANSWER; a longer retry there needs a longer step here.
  await act(async () => vi.advanceTimersByTime(30_000));
  await expect.poll(() => container.textContent).toBe("7,8");

  // The server takes the answer, and then can't be reached.
  server.mockResolvedValueOnce(Response.json({})).mockRejectedValue(new Error("offline"));
  // The first request gets the empty answer, and those after it fail. "call_1" is gone because
  // dropCall removed it, and "8" stays because a failed reload keeps the data.
  await act(async () => requests?.waiterCalls.onAcknowledge("call_1"));
  expect(container.textContent).toBe("8");
});
