/*
 * Tests the path of an error report from redaction to the request that leaves, and the global
 * handler that starts it. The redaction cases call the helpers directly, the sending case runs
 * against a test restaurant and a canned server, and the handler case replaces both the hook and
 * the report function.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cannedFetch } from "#dev/testing/cannedFetch.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant, signInAs, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import type { GlobalErrorHandler } from "#src/ui/globalErrorHook.ts";
import { installDarvoGlobalErrorReporter, reportDarvoAppError } from "./errorReporter.ts";
import { sanitizeErrorContext, sanitizeErrorReportText } from "./redaction.ts";

// The last row shows that "token" must be a word of its own or part of a known name: "mytoken=abc"
// stays as it is, while ACCESS_TOKEN is caught in capitals too.
test.each([
  ["de Ana.P+x@fonda.com.mx con bearer  a.b-c=", "de [email] con Bearer [redacted]"],
  ["reset?token=abc&x=1 ACCESS_TOKEN=z y", "reset?token=[redacted]&x=1 ACCESS_TOKEN=[redacted] y"],
  ["mytoken=abc", "mytoken=abc"],
])("%s is sent as %s", (text, sent) => {
  expect(sanitizeErrorReportText(text)).toBe(sent);
});

test("a context loses its secrets and is bounded, even when it holds itself", () => {
  const loop: Record<string, unknown> = {};
  loop.in = loop;
  const context = {
    apiKey: "k",
    userPassword: "p",
    list: Array(30).fill(1),
    long: "ñ".repeat(3000),
    run() {},
    loop,
  };
  // The context itself is depth 0 and loop is depth 1, so the fifth nested "in" reaches depth 6,
  // past the limit of 5, and is cut. The function becomes null, and the list and the text shrink
  // to 20 items and 2000 characters.
  expect(sanitizeErrorContext(context)).toEqual({
    apiKey: "[redacted]",
    userPassword: "[redacted]",
    list: Array(20).fill(1),
    long: "ñ".repeat(2000),
    run: null,
    loop: { in: { in: { in: { in: { in: "[truncated]" } } } } },
  });
});

test("a report is sent only with a backend session, says who and where, and fails with the server", async () => {
  installTestPage(await createTestRestaurant());
  const server = cannedFetch(503);
  vi.stubGlobal("fetch", server).stubEnv("VITE_API_BASE_URL", "https://api.test/");
  onTestFinished(() => void vi.unstubAllGlobals().unstubAllEnvs());
  const { userId } = signInAs("server");

  // Resolves without a request, which the one-element list below confirms, because toMatchObject
  // also compares the length of arrays.
  await reportDarvoAppError(new Error("sin sesión"));
  setCurrentBackendSession({ accessToken: "t", tokenType: "Bearer", expiresAt: "2999-01-01T00:00:00.000Z" });
  // The empty string tries the fallback message and the null stack at the same time as the
  // server's 503.
  await expect(reportDarvoAppError("")).rejects.toThrow("No se pudo reportar el error a soporte (503).");

  expect(server.sent).toMatchObject([
    {
      url: "https://api.test/v1/support/error-reports",
      headers: { authorization: "Bearer t" },
      body: {
        source: "app",
        severity: "error",
        message: "Error sin mensaje.",
        stack: null,
        userId,
        organizationId: TEST_SCOPE.organizationId,
        context: {
          app: { name: "Tolmar" },
          workspace: { branchId: TEST_SCOPE.branchId },
          localSession: { role: "server" },
        },
      },
    },
  ]);
});

test("the installed handler swallows a failed report and still calls the previous handler", () => {
  const previous = vi.fn();
  let handler: GlobalErrorHandler = previous;
  const errorUtils = {
    getGlobalHandler: () => handler,
    setGlobalHandler(next: GlobalErrorHandler) {
      handler = next;
    },
  };
  // The options are pushed before the first await, so they can be checked right after the handler
  // returns. The rejection that follows must be caught by the installed handler, or Vitest would
  // count it as an unhandled error.
  const reports: unknown[] = [];
  async function report(_error: unknown, options: unknown): Promise<void> {
    reports.push(options);
    throw new Error("sin red");
  }

  // A hook without setGlobalHandler offers nowhere to install, so the answer is false.
  expect(installDarvoGlobalErrorReporter({ errorUtils: {}, report })).toBe(false);
  expect(installDarvoGlobalErrorReporter({ errorUtils, report })).toBe(true);
  handler("roto", true);
  expect(reports).toEqual([
    { severity: "fatal", fingerprint: "global.js.fatal", context: { isFatal: true } },
  ]);
  expect(previous).toHaveBeenCalledWith("roto", true);
});
