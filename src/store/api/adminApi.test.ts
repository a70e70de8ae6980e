/*
 * Checks how requests to the admin API get a session, what they send, how they report failure, and
 * when they trigger a sync. Most tests use `serverAnswering`, which plays back a list of replies
 * and records the calls, so the tokens seen tell which session was used for each attempt. The
 * current session and the sync scheduler are module state shared between tests: the session is set
 * anew before each one, and the scheduler is reset by the test that uses it.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import type { BackendSession } from "../rules/sessions.ts";
import {
  beginCurrentBackendSessionRenewal,
  clearCurrentBackendSession,
  setCurrentBackendSession,
} from "../session/backendSession.ts";
import { resetSyncScheduler, setSyncRunner } from "../syncScheduler.ts";
import { type AdminApiRequest, cancelPendingAdminPinRequest, requestAdminApi } from "./adminApi.ts";
import type { HttpFunction } from "./http.ts";

/**
 * The expiry lies far ahead, so these sessions do not run out during a test. Leaving out the role
 * gives a session that is signed in but has no role.
 */
function session(accessToken: string, userRole?: string): BackendSession {
  return { accessToken, tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00.000Z", userRole };
}

/** A server that gives these answers in turn. */
function serverAnswering(...answers: [status: number, body?: string][]) {
  const fetchImpl = vi.fn<HttpFunction>(async () => {
    // Replies are used up in order. A request beyond the list gets a 500, so an unexpected retry
    // ends in a refusal instead of hanging.
    const [status, body] = answers.shift() ?? [500];
    // A 204 must come without a body, because the `Response` constructor throws otherwise.
    return new Response(body, { status });
  });
  return {
    fetchImpl,
    // The given fields come last and override the defaults. The base URL ends in a slash and the
    // path starts with one; a later test expects them joined with a single slash.
    request: (request: Partial<AdminApiRequest> = {}) =>
      requestAdminApi({ apiBaseUrl: "https://api.test/", path: "/v1/admin/mesas", fetchImpl, ...request }),
    // `Headers` finds the name whatever its case, so the check does not depend on how the request
    // spells it.
    tokensSeen: () => fetchImpl.mock.calls.map(([, init]) => new Headers(init?.headers).get("authorization")),
  };
}

/**
 * Numbers its tokens: the first prompt yields "pin1", the second "pin2". The token in a request
 * thus shows how often the PIN had been asked for.
 */
function pinPrompt() {
  let asked = 0;
  return vi.fn(async () => session(`pin${++asked}`, "manager"));
}

// The usual starting point is a session with a role, which needs no PIN. Tests about other cases
// replace or clear it first.
beforeEach(() => setCurrentBackendSession(session("signed-in", "owner")));

describe("the PIN", () => {
  // The first request asks before sending, gets a 401 with "pin1", asks again and succeeds with
  // "pin2". The second request reuses "pin2", which shows that the new session was kept.
  it("is asked for when the session has no role, once more after a 401, and then not again", async () => {
    setCurrentBackendSession(session("paired"));
    const server = serverAnswering([401], [200, "1"], [200, "2"]);
    const requestPinSession = pinPrompt();
    expect(await server.request({ requestPinSession })).toBe(1);
    expect(await server.request({ requestPinSession })).toBe(2);
    expect(server.tokensSeen()).toEqual(["Bearer pin1", "Bearer pin2", "Bearer pin2"]);
  });

  // The signed-in token is tried first, so one 401 leads to one prompt. The second 401 is passed
  // on to the caller.
  it("is not asked for a third time when the server refuses again", async () => {
    const server = serverAnswering([401], [401]);
    await expect(server.request({ requestPinSession: pinPrompt() })).rejects.toMatchObject({ status: 401 });
    expect(server.tokensSeen()).toEqual(["Bearer signed-in", "Bearer pin1"]);
  });

  // With the session cleared, a token can come from the renewal or from the prompt. Seeing
  // "renewed" proves that the request waited for the former.
  it("is not asked for while the sign-in's own renewal is under way", async () => {
    clearCurrentBackendSession();
    const server = serverAnswering([204]);
    beginCurrentBackendSessionRenewal(Promise.resolve(session("renewed", "admin")));
    await server.request({ requestPinSession: pinPrompt() });
    expect(server.tokensSeen()).toEqual(["Bearer renewed"]);
  });

  it("when not given stops the request before it is sent", async () => {
    clearCurrentBackendSession();
    const server = serverAnswering();
    // Cancels the prompt before handing over its promise, as if the person had closed it.
    function closedPrompt() {
      const prompt = Promise.withResolvers<BackendSession>();
      cancelPendingAdminPinRequest(prompt);
      return prompt.promise;
    }
    // Three ways to end up without a usable PIN: nobody to ask, a cancelled prompt, and a session
    // that comes back without a role.
    for (const requestPinSession of [undefined, closedPrompt, async () => session("no role")]) {
      await expect(server.request({ requestPinSession })).rejects.toMatchObject({
        name: "AdminApiPinRequiredError",
        message: "Confirma tu PIN para continuar.",
      });
    }
    expect(server.fetchImpl).not.toHaveBeenCalled();
  });
});

// No `fetchImpl` is passed, so this goes through the real default and fails on a local address
// where no server is expected.
it("says that the module needs the internet when the server is down", async () => {
  await expect(
    requestAdminApi({ apiBaseUrl: "http://127.0.0.1:2", path: "/v1/admin/mesas" }),
  ).rejects.toMatchObject({
    name: "AdminApiConnectionError",
    message: "Este modulo requiere conexion a internet.",
  });
});

// One reply has no body and the other has text that is not JSON. Both count as success and give
// null.
it("sends a record as JSON and a form as it is, and reads a reply without JSON as null", async () => {
  const server = serverAnswering([204], [200, "<html>"]);
  const form = new FormData();
  expect(await server.request({ method: "PUT", body: { seats: 4 } })).toBeNull();
  expect(await server.request({ method: "POST", body: form })).toBeNull();

  const [url, authorization] = ["https://api.test/v1/admin/mesas", "Bearer signed-in"];
  const signal = expect.any(AbortSignal);
  // The form goes out without a content type, because `fetch` has to write that header itself with
  // the boundary between the parts.
  expect(server.fetchImpl.mock.calls).toEqual([
    [
      url,
      {
        method: "PUT",
        headers: { authorization, "content-type": "application/json" },
        body: '{"seats":4}',
        signal,
      },
    ],
    [url, { method: "POST", headers: { authorization }, body: form, signal }],
  ]);
});

// An empty message from the server is kept as "", while a missing one gets the general sentence. A
// code that is not text becomes null. The 401 has no prompt to turn to, so it ends as a refusal
// with the PIN sentence.
it.each([
  [409, '{"message":"Mesa ocupada","code":"BUSY"}', "Mesa ocupada", "BUSY"],
  [500, '{"message":"","code":7}', "", null],
  [500, undefined, "No se pudo completar la solicitud.", null],
  [401, "[]", "Confirma tu PIN para continuar.", null],
])("reports %i %s as a refusal", async (status, body, message, code) => {
  const refusal = { name: "BackendApiError", status, message, code };
  await expect(serverAnswering([status, body]).request()).rejects.toMatchObject(refusal);
});

describe("a request that gets no answer", () => {
  const OFFLINE = "Este modulo requiere conexion a internet.";
  const LOOK_FIRST =
    "El servidor no respondió y puede que sí lo haya registrado. Actualiza y revisa las mesas antes de repetirlo.";

  it("is given up after 25 seconds, an upload or a long job after three minutes", async () => {
    // The clock must be faked before the requests start, or their timeouts would run in real time.
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const settled = vi.fn();
    // This promise never settles, so the timeout alone can end the request.
    const fetchImpl = () => Promise.withResolvers<Response>().promise;
    for (const kind of [{}, { body: new FormData() }, { mayTakeMinutes: true }]) {
      const request = { apiBaseUrl: "https://api.test", path: "/v1/admin/mesas", ...kind, fetchImpl };
      requestAdminApi(request).catch(({ message }) => settled(message));
    }
    await vi.advanceTimersByTimeAsync(25_000);
    // After 25 seconds just the plain request has given up. Another 155 make 180, the three
    // minutes allowed to the upload and to the long job.
    expect(settled.mock.calls).toEqual([[OFFLINE]]);
    await vi.advanceTimersByTimeAsync(155_000);
    expect(settled).toHaveBeenCalledTimes(3);
  });

  // The first two cases leave open whether the change was booked, so the message names what to
  // check, taken from `lookFirst`. The 503 carries a message of the server's own, which is shown
  // instead.
  it.each([
    ["a reply that breaks off", async () => new Response(brokenStream()), LOOK_FIRST],
    ["a gateway that gave up", async () => new Response("<html>", { status: 504 }), LOOK_FIRST],
    ["the server's own refusal", async () => Response.json({ message: "Llena." }, { status: 503 }), "Llena."],
  ])("says where to look before it is repeated: %s", async (_, fetchImpl, message) => {
    const request = { apiBaseUrl: "https://api.test", path: "/v1/admin/mesas", fetchImpl };
    const booking = requestAdminApi({ ...request, method: "POST", lookFirst: "las mesas" });
    await expect(booking).rejects.toThrow(message);
  });

  // The response arrives with its status, and the failure comes when the body is read.
  function brokenStream(): ReadableStream {
    return new ReadableStream({ start: (controller) => controller.error(new TypeError("network error")) });
  }
});

it("has a change pulled at once, since this device sells by its own copy", async () => {
  vi.useFakeTimers();
  // This cleanup runs even if the test fails, so neither the fake clock nor the runner reaches the
  // next test.
  onTestFinished(() => {
    resetSyncScheduler();
    vi.useRealTimers();
  });
  const pull = vi.fn(async () => {});
  setSyncRunner(pull);
  // The replies are for a read, a refused change and an accepted change, in that order. Just the
  // last should cause a pull.
  const server = serverAnswering([200, "[]"], [409], [200, "{}"]);
  await server.request();
  await expect(server.request({ method: "PATCH" })).rejects.toMatchObject({ status: 409 });
  // Pending timers must run before the check, or a pull that was merely scheduled would go
  // unnoticed.
  await vi.runAllTimersAsync();
  expect(pull).not.toHaveBeenCalled();

  await server.request({ method: "PATCH" });
  await vi.runAllTimersAsync();
  expect(pull).toHaveBeenCalledOnce();
});
