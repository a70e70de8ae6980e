/*
 * Drives printRaw with fake programs that record their arguments and the files they were given.
 * The cases follow a job through the helper, through the PowerShell fallback, and through failures
 * and a hang, checking that it is printed once and that no scratch file stays behind. The last
 * case checks the bytes of the test ticket.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { captureConsole } from "#dev/testing/captureConsole.ts";
import { fakePrintPrograms } from "#dev/testing/fakePrintPrograms.ts";
import { buildTestTicket } from "./testTicket.ts";
import { printRaw } from "./windowsQueue.ts";

/**
 * Holds 0xFF and a zero byte, so any passage through text encoding would show.
 */
const JOB = "\x1b@\xff\x00ticket";
/**
 * Quotes, a semicolon and $(...) would split or run if the name ever passed through a shell.
 */
const PRINTER = 'Caja "1"; & $(calc)';

it("hands the helper the name as one argument and the bytes in a file that doesn't outlive the job", async () => {
  const log = captureConsole();
  const { programs, runs, leftovers } = fakePrintPrograms({ helper: "", powerShell: "" });
  await printRaw(programs, PRINTER, btoa(JOB));

  expect(runs().map(({ program, args, files }) => [program, args.slice(0, 2), Object.values(files)])).toEqual(
    [["helper", ["raw", PRINTER], [JOB]]],
  );
  expect(log).toEqual(["[tolmar] impresion RAW: tolmar-print.exe"]);
  // Polled, because printRaw doesn't wait for the deletion.
  await expect.poll(leftovers).toEqual([]);
});

it("without the helper prints through PowerShell, each job with a whole script of its own", async () => {
  const log = captureConsole();
  const { programs, runs, leftovers } = fakePrintPrograms({ powerShell: "" });
  // Started together, so that a script file shared between jobs would show up.
  await Promise.all([1, 2, 3].map(() => printRaw(programs, PRINTER, btoa(JOB))));

  for (const { args, files } of runs()) {
    // Relies on the recorded files following the order of the arguments: script first, then job.
    const [script = "", job = ""] = Object.keys(files);
    const start = ["-NoProfile", "-NonInteractive", "-ExecutionPolicy", "Bypass", "-File", script];
    expect(args).toEqual([...start, "-Printer", PRINTER, "-Path", job]);
    expect(files).toEqual({
      [script]: expect.stringMatching(/^\xef\xbb\xbfparam\(.*exit 0\n$/s),
      [job]: JOB,
    });
  }
  // Three jobs with a script and a job file each make six distinct names.
  expect(new Set(runs().flatMap(({ files }) => Object.keys(files))).size).toBe(6);
  expect(log[0]).toMatch(
    /^\[tolmar\] impresion RAW: No se pudo iniciar tolmar-print.exe \(ENOENT\).*; usando PowerShell$/,
  );
  expect(log.at(-1)).toBe("[tolmar] impresion RAW: PowerShell (respaldo)");
  await expect.poll(leftovers).toEqual([]);
});

// In the first case the text before the marker and the line after it are dropped, leaving "Sin
// papel." In the third, 5,000,000 characters exceed the output cap of 4,194,304 bytes, which ends
// the helper.
it.each([
  [
    { helper: String.raw`fail("ruido\nTOLMAR_ERROR:  Sin papel. \r\nmas", 2)`, powerShell: "" },
    /^Sin papel\.$/,
  ],
  [{ helper: `fail("", 3)`, powerShell: "" }, "tolmar-print.exe termino con codigo 3."],
  [
    { helper: `process.stdout.write("x".repeat(5e6))`, powerShell: "" },
    "tolmar-print.exe termino con codigo",
  ],
  [{ powerShell: `fail("", 4)` }, "PowerShell termino con codigo 4."],
])("reports the failure of %j and never prints a second time", async (bodies, message) => {
  captureConsole();
  const { programs, runs } = fakePrintPrograms(bodies);
  await expect(printRaw(programs, PRINTER, btoa(JOB))).rejects.toThrow(message);
  // One run even where PowerShell was available: a helper that had started may already have
  // printed.
  expect(runs()).toHaveLength(1);
});

it("stops a helper that hangs", async () => {
  const { programs, runs, leftovers } = fakePrintPrograms({ helper: "setInterval(() => {}, 1000)" });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // The catch is attached at once, so the rejection isn't unhandled while the test waits.
  const outcome = printRaw(programs, PRINTER, btoa(JOB)).catch((error: Error) => error.message);
  // The clock may move only once the helper is running; 30 s is the whole limit of a raw job.
  await vi.waitUntil(() => runs().length > 0, { timeout: 20_000 });
  vi.advanceTimersByTime(30_000);
  expect(await outcome).toBe("Tiempo de espera agotado al imprimir.");
  await vi.waitUntil(() => leftovers().length === 0);
});

it("writes the test ticket in ASCII, between the printer's reset and a cut", () => {
  const [title, stamp, line, end] = buildTestTicket(new Date(2026, 0, 31, 18, 5, 9))
    .toString("latin1")
    .split("\n");
  expect(title).toBe("\x1b@\x1ba\x01\x1bE\x01TOLMAR - PRUEBA");
  // Skips the three bytes that turn bold off, which follow the title's line break. The pattern
  // takes 18, 6 or 06, as the hour format depends on the locale data.
  expect(stamp?.slice(3)).toMatch(/^31\/01\/26,? (18|0?6):05:09[ -~]*$/);
  expect([line, end]).toEqual(["Impresion RAW desde Tolmar Escritorio", "\x1bd\x04\x1dVB\x00"]);
});
