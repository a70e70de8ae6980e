// @vitest-environment happy-dom
import { act } from "react";
import { expect, it, onTestFinished, vi } from "vitest";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { PUSH_CALL, pairDevice, startDemoServer } from "#dev/testing/syncedDevices.ts";
import { rowsOf } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { announceSyncChange } from "../../data/syncStall.ts";
import { useSyncAdmin } from "./useSyncAdmin.ts";

// Counts requests to the status address alone, since resolving a conflict also calls the server.
// The load on opening makes one. The announced change must add none, and the reload after the
// action makes the second; were the announcement to ask as well, the last count would be three.
it("asks the server on focus and after an action, not after each push", async () => {
  installTestPage(await createTestRestaurant());
  setCurrentBackendSession({ accessToken: "t", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00.000Z" });
  vi.stubEnv("VITE_API_BASE_URL", "http://127.0.0.1:9");
  const server = vi.fn(async (_url: string) => Response.json({}));
  // Every request is answered by the stub, so the base address set above is never really
  // contacted.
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

// Covers the two options that set a retry apart from an ordinary sync: reading everything again,
// and waiting for the push before the state is reloaded.
it("a retry reads again what earlier pulls have passed over, and then shows that all has left", async () => {
  const server = await startDemoServer();
  const { db, session } = await pairDevice(server, "device_a");
  installTestPage(db);
  setCurrentBackendSession(session);
  // Dates all server records in the past, so a pull that asks only for recent changes would not
  // bring them back.
  for (const record of server.records(DEMO.organizationId)) record.changedAt = "2020-01-01T00:00:00.000Z";
  // Removes the gift card together with the note of what was applied; the retry has to restore the
  // row from the server.
  await db.execAsync("DELETE FROM gift_cards; DELETE FROM sync_applied_records");
  await db.runAsync("UPDATE cash_registers SET name = 'Barra'");
  // Slows the push down, so a retry that did not wait for it would reload too early and miss the
  // synchronized label.
  server.faults.delay(PUSH_CALL, 300);

  const admin = await renderHook(useSyncAdmin);
  await expect.poll(() => admin.current().state.status).toBe("ready");
  await act(() => admin.current().retry());
  expect(await rowsOf(db, "gift_cards")).toHaveLength(1);
  expect(admin.current().state).toMatchObject({
    data: { health: { syncStatus: { label: "Sincronizado" } } },
  });
});
