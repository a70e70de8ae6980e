/*
 * Tests the development aids through a started host: the test ticket in the menu, the CORS
 * rewriting, and the diagnostics driven by environment variables. `installed: false` turns them
 * on, and the last test runs an installed host beside it to show that the same variables do
 * nothing there.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { lastCall } from "#dev/testing/fakeShell.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { startTestHost } from "#dev/testing/testHost.ts";

afterEach(() => void vi.useRealTimers());

it("offers the first twelve printers for the test ticket, and reports a failure in a box", async () => {
  const { shell, window, chooseMenuItem } = startTestHost({ installed: false });
  // The tab makes each name invalid for printing, which brings about the error box without a
  // printer.
  const names = Array.from({ length: 15 }, (_, index) => `Impresora\t${index}`);
  window.listPrinters.mockResolvedValue(names.map((name) => ({ name, displayName: name, description: "" })));
  // Answers the first box with button 1, the second printer, hence `names[1]` in the error.
  shell.dialogs.showMessage.mockResolvedValueOnce(1);
  await chooseMenuItem("Imprimir ticket de prueba…");

  // The calls' first argument is left out and the boxes compared in order. "Cancelar" follows
  // twelve printers, so its index is 12.
  expect(shell.dialogs.showMessage.mock.calls.map(([, box]) => box)).toMatchObject([
    {
      buttons: [...names.slice(0, 12), "Cancelar"],
      cancelId: 12,
      detail: "Se muestran las primeras 12 de 15.",
    },
    {
      type: "error",
      message: `No se pudo imprimir en "${names[1]}".`,
      detail: "Nombre de impresora invalido.",
    },
  ]);
});

it("makes the API's answers acceptable to the application's origin", () => {
  // The host installs the rewriting while it starts, so its arguments can be taken from the mock
  // and tried directly.
  const [pattern, rewriter] = lastCall(startTestHost({ installed: false }).shell.pages.rewriteHeaders);
  expect(pattern).toBe("https://api.test:8443/*");
  expect(rewriter.request({ Origin: "app://pos", Accept: "*/*" })).toEqual({ Accept: "*/*" });

  const preflight = rewriter.response("OPTIONS", { "access-control-max-age": ["1"], etag: ["a"] });
  expect(preflight).toMatchObject({
    statusLine: "HTTP/1.1 204 No Content",
    responseHeaders: { etag: ["a"], "Access-Control-Allow-Origin": ["app://pos"] },
  });
  // Needs its own check, because `toMatchObject` ignores extra headers. The lower-case name shows
  // that case doesn't matter.
  expect(preflight.responseHeaders).not.toHaveProperty("access-control-max-age");
  expect(rewriter.response("GET", {})).not.toHaveProperty("statusLine");
});

it("writes diagnostics and quits as the environment asks, but never in an installed build", async () => {
  vi.useFakeTimers();
  const folder = temporaryFolder();
  writeFileSync(join(folder, "probe.js"), "6 * 7");
  // "soon" is no number of milliseconds, yet the diagnostics must still be written, and not within
  // the first 14,999 ms.
  const env = {
    TOLMAR_DIAG_DIR: join(folder, "out"),
    TOLMAR_DIAG_DELAY_MS: "soon",
    TOLMAR_DIAG_EVAL: join(folder, "probe.js"),
    TOLMAR_AUTOQUIT_MS: "15000",
  };
  // Shares the environment and the fake clock with the other host, so its silence at the end means
  // something.
  const installed = startTestHost({ env });
  const { shell, window, log } = startTestHost({ env, installed: false });
  // The first script result describes the page and ends up in page.txt; later ones stand for the
  // probe's value.
  window.runScript
    .mockResolvedValueOnce({ url: "app://pos/", bridge: "object", text: "Hola" })
    .mockResolvedValue(42);

  await vi.advanceTimersByTimeAsync(14_999);
  expect(existsSync(env.TOLMAR_DIAG_DIR)).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  // Real file writing doesn't follow the fake clock, so the test polls for the closing log line.
  await vi.waitUntil(() => log.some((line) => line.includes("diagnostico guardado")), { timeout: 20_000 });

  expect(readFileSync(join(env.TOLMAR_DIAG_DIR, "page.txt"), "utf8")).toBe(
    "app://pos/\nbridge: object\n---\nHola\n",
  );
  expect(log).toContain("[tolmar] diag-eval: 42");
  expect(shell.lifecycle.quit).toHaveBeenCalled();
  expect(installed.window.runScript).not.toHaveBeenCalled();
  expect(installed.shell.lifecycle.quit).not.toHaveBeenCalled();
});
