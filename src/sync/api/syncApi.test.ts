/*
 * Calls the sync API with a fake fetch and checks both sides of it: the addresses, headers and
 * bodies that go out, and the values or errors that come back. Calls that take a caller get the
 * tokens directly, while the overview and the resolving of conflicts read the current session,
 * which the tests set themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setAppVersionLabel } from "#src/store/api/appVersion.ts";
import type { HttpFunction } from "#src/store/api/http.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import {
  loadBackendMaterializedRecordsPage,
  loadBackendSyncOverview,
  postSyncEvents,
  putTableLayouts,
  resolveBackendSyncConflict,
  type SyncCaller,
} from "./syncApi.ts";

const SYNC_URL = "https://api.test/v1/sync";
const SESSION = { accessToken: "token", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00.000Z" } as const;

/**
 * Gives the same body whatever the address, in a new `Response` for each call, since a response
 * body can be read only once.
 */
const answering = (body: unknown, status = 200) =>
  vi.fn<HttpFunction>(async () => Response.json(body, { status }));

beforeEach(() => {
  vi.stubEnv("VITE_API_BASE_URL", "https://api.test");
  setAppVersionLabel("app 1");
});
// The session and the clock outlive a test. A session left behind would break the tests that begin
// without one.
afterEach(() => {
  clearCurrentBackendSession();
  vi.useRealTimers();
});

// In the first row `after` wins, so `since` is left out, and " payment " is trimmed. In the second
// an empty `after` gives way to `since`. A type of blanks alone leaves no query at all.
test.for([
  [
    { aggregateTypes: ["order", " payment "], after: "7,1", since: "x" },
    "?aggregateType=order&aggregateType=payment&after=7%2C1",
  ],
  [{ since: "10:00", after: "" }, "?since=10%3A00"],
  [{ aggregateTypes: [" "] }, ""],
] as const)("asks for records with %j", async ([query, expected]) => {
  const fetchImpl = answering({});
  await loadBackendMaterializedRecordsPage({ ...SESSION, fetchImpl, ...query });
  expect(fetchImpl).toHaveBeenCalledWith(
    `${SYNC_URL}/materialized-records${expected}`,
    expect.objectContaining({
      headers: { authorization: "Bearer token", "X-Tolmar-App-Version": "app%201" },
    }),
  );
});

test("the overview needs a session, and gives defaults for whatever the replies lack", async () => {
  // One body answers all four requests of the overview, and each reader picks out its own member.
  // The text "2" becomes the number 2, and the record 7 becomes a record of defaults.
  const fetchImpl = answering({
    openConflictCount: "2",
    conflicts: [{ id: "c", status: "odd" }],
    records: [7],
  });
  expect(await loadBackendSyncOverview(fetchImpl)).toEqual({ status: "skipped", reason: "missing_session" });

  setCurrentBackendSession(SESSION);
  expect(await loadBackendSyncOverview(fetchImpl)).toMatchObject({
    status: "ready",
    remoteStatus: { organizationId: "", openConflictCount: 2, lastEventReceivedAt: null },
    conflicts: [{ id: "c", status: "open", branchId: null, payload: {} }],
    snapshot: null,
    materializedRecords: [{ aggregateId: "", eventVersion: 1, payload: {} }],
  });
});

test("resolving a conflict needs a session", async () => {
  const fetchImpl = answering({ id: "a/b", status: "ignored" });
  await expect(resolveBackendSyncConflict("a/b", "ignored", fetchImpl)).rejects.toThrow(
    "No hay una sesión activa.",
  );

  setCurrentBackendSession(SESSION);
  expect(await resolveBackendSyncConflict("a/b", "ignored", fetchImpl)).toMatchObject({ status: "ignored" });
  // "Exactly once" also proves that the refused attempt above sent nothing. The slash in the id is
  // encoded, so it stays within one part of the path.
  expect(fetchImpl).toHaveBeenCalledExactlyOnceWith(`${SYNC_URL}/conflicts/a%2Fb/resolve`, {
    method: "POST",
    headers: { authorization: "Bearer token", "content-type": "application/json" },
    body: '{"status":"ignored"}',
  });
});

const push = (caller: SyncCaller) => postSyncEvents(caller, []);
const pull = (caller: SyncCaller) => loadBackendMaterializedRecordsPage(caller);
const pushLayouts = (caller: SyncCaller) => putTableLayouts(caller, []);

// The server's own message comes first. A blank one or an empty body falls back to the text with
// the status code, and a 200 without receipts fails with no code.
test.for([
  ["Sesión vencida.", pull, { message: "Sesión vencida." }, 401],
  ["No se pudo consultar sync. Código 500", pull, { message: "  " }, 500],
  ["No se pudo sincronizar con Tolmar. Código 503", push, null, 503],
  ["No se pudo sincronizar con Tolmar.", push, { accepted: 1 }, 200],
] as const)("fails with %j", async ([message, call, body, status]) => {
  await expect(call({ ...SESSION, fetchImpl: answering(body, status) })).rejects.toMatchObject({ message });
});

test.for([push, pull, pushLayouts])(
  "a request that hangs is aborted at the time limit (%#)",
  async (call) => {
    // The clock must be faked before the call, or the time limit would run on a real timer.
    vi.useFakeTimers();
    // This fetch never settles and ignores the signal, so the failure can only come from the time
    // limit.
    const fetchImpl = vi.fn<HttpFunction>(() => new Promise(() => {}));
    // The handler is attached before the clock moves, so the rejection does not go unhandled.
    const failure = call({ ...SESSION, fetchImpl }).catch((error: Error) => error.message);
    await vi.advanceTimersByTimeAsync(25_000);
    expect(await failure).toBe("El servidor tardó demasiado en responder. Se reintentará.");
    expect(fetchImpl.mock.lastCall?.[1]?.signal?.aborted).toBe(true);
  },
);
