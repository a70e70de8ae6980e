/*
 * Tests the updater's schedule, its offer in the menu and its log. The first two tests start a
 * test host with a fake client and play that client's part, by calling the `downloaded` handler
 * that the host passed to `configure`. The last one runs the logger alone on a real file in a
 * temporary folder. Fake timers let hours pass at once and fix the time in the log lines.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { captureConsole } from "#dev/testing/captureConsole.ts";
import { lastCall } from "#dev/testing/fakeShell.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { startTestHost } from "#dev/testing/testHost.ts";
import { createLogger } from "./updaterLog.ts";

const FOUR_HOURS_MS = 14_400_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("checks after 15 s and every four hours, through failures, until a version is downloaded", async () => {
  const { updateClient } = startTestHost();
  // With each check failing, the second one proves that a failure doesn't end the schedule.
  updateClient.check.mockRejectedValue(new Error("sin internet"));
  const checksAfter = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return updateClient.check.mock.calls.length;
  };
  // The waits add up: nothing at 14,999 ms, the first check at 15,000, the second at 14,400,000.
  // The interval thus counts from the start and not from the first check.
  expect([
    await checksAfter(14_999),
    await checksAfter(1),
    await checksAfter(FOUR_HOURS_MS - 15_000),
  ]).toEqual([0, 1, 2]);

  lastCall(updateClient.configure)[1].downloaded("2.0.0");
  // Two more ticks of the interval pass, at 8 and 12 hours, and neither asks the client again.
  expect(await checksAfter(2 * FOUR_HOURS_MS)).toBe(2);
  // A development build doesn't even create a client.
  expect(startTestHost({ installed: false }).shell.createUpdateClient).not.toHaveBeenCalled();
});

it("offers a downloaded version in the menu and restarts only when someone says so", async () => {
  const { shell, updateClient, menuLabels, chooseMenuItem } = startTestHost();
  expect(menuLabels()).toEqual([["Pantalla completa", "-", "Salir"]]);

  lastCall(updateClient.configure)[1].downloaded("2.0.0");
  expect(menuLabels()).toEqual([
    ["Reiniciar para actualizar (v2.0.0)", "-", "Pantalla completa", "-", "Salir"],
  ]);
  expect(shell.dialogs.notify).toHaveBeenCalledWith(
    "Tolmar",
    expect.stringContaining("La version 2.0.0 esta lista."),
  );

  // The fake dialog hasn't been told to answer 0 yet, so choosing the menu item alone must not
  // restart.
  await chooseMenuItem("Reiniciar para actualizar (v2.0.0)");
  expect(updateClient.quitAndInstall).not.toHaveBeenCalled();
  // 0 is the index of "Reiniciar ahora".
  shell.dialogs.showMessage.mockResolvedValue(0);
  await chooseMenuItem("Reiniciar para actualizar (v2.0.0)");
  expect(updateClient.quitAndInstall).toHaveBeenCalledOnce();
});

// The limit is 524,288 bytes: a log of 500,000 is kept whole, one of 600,000 is emptied.
it.each([
  [500_000, 500_000],
  [600_000, 0],
])("of a log of %i bytes keeps %i, and writes one short line for each event", (size, kept) => {
  captureConsole();
  vi.setSystemTime("2026-01-31T18:05:09.123Z");
  const folder = temporaryFolder();
  writeFileSync(join(folder, "updater.log"), "x".repeat(size));
  const logger = createLogger(folder);
  logger.error("fallo", { status: 404 }, new Error("HTTP\nheaders"));
  logger.debug("y".repeat(1000));
  // The error's second line is dropped and the 1000 letters are cut to 400. The empty string at
  // the end comes from the last line break.
  expect(readFileSync(join(folder, "updater.log"), "utf8").slice(kept).split("\n")).toEqual([
    '2026-01-31T18:05:09.123Z [error] fallo {"status":404} HTTP',
    `2026-01-31T18:05:09.123Z [debug] ${"y".repeat(400)}`,
    "",
  ]);
});
