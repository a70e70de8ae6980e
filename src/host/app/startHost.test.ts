/*
 * Starts the whole host on a fake shell and temporary folders, then drives it through lifecycle
 * handlers, window events and the bridge, as the shell and the page would. The first group covers
 * startup and what the person is told when the data can't be opened; the second covers the window
 * until it closes. Results are read from the calls that the fakes recorded, from the log and from
 * the bridge's answers. The host opens its data during startTestHost, so a folder has to be
 * arranged beforehand.
 */
import fs, { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { lastCall } from "#dev/testing/fakeShell.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { startTestHost } from "#dev/testing/testHost.ts";
import { openHandle } from "../database/connection.ts";
import { UNENCRYPTED_SESSION_NOTICE } from "../encryption/startupError.ts";

/** A computer whose data folder `arrange` has already filled. */
function computerWith(arrange: (path: (name: string) => string) => void): string {
  const folder = temporaryFolder();
  // Has to match the path that createHost derives from the product's name. The outer folder is
  // what gets returned, because startTestHost takes that one.
  const dataFolder = join(folder, "appData", "Tolmar");
  mkdirSync(dataFolder, { recursive: true });
  arrange((name) => join(dataFolder, name));
  return folder;
}

describe("starting", () => {
  it("takes its data folder from the product's name; only a development build obeys the environment", () => {
    // Both hosts below get this same environment, so only the installed flag can explain the
    // different folders.
    const env = { TOLMAR_USER_DATA_DIR: temporaryFolder() };
    const installed = startTestHost({ env });
    expect(installed.dataFolder).toBe(join(installed.folder, "appData", "Tolmar"));
    expect(installed.window.load).toHaveBeenCalledWith("app://pos/");
    expect(installed.shell.pages.rewriteHeaders).not.toHaveBeenCalled();
    expect(startTestHost({ env, installed: false }).dataFolder).toBe(env.TOLMAR_USER_DATA_DIR);
  });

  it("a second start quits before it opens anything, and the first comes to the front", () => {
    const second = startTestHost({
      // The answer has to be in place before the start, because claimDataFolder asks for the lock
      // at load.
      prepare: ({ shell }) => shell.lifecycle.requestInstanceLock.mockReturnValue(false),
    });
    expect(second.shell.lifecycle.quit).toHaveBeenCalled();
    // openDataFolder would have created the folder, so its absence shows that the lock is settled
    // first.
    expect(existsSync(second.dataFolder)).toBe(false);

    const first = startTestHost();
    first.lifecycle().secondStart();
    // The order counts: bringToFront restores a minimised window and then gives it the focus.
    expect(first.window.restore).toHaveBeenCalledBefore(first.window.focus);
  });

  // A bad key file is explained in an error box. A bad database brings up the quarantine question
  // instead, and declining it quits with no further box.
  it.each([
    ["db-key.bin", 1],
    ["dazirero.db", 0],
  ])("with an unreadable %s it quits, after %i error boxes, with no window or bridge", (name, errorBoxes) => {
    const { shell } = startTestHost({ folder: computerWith((path) => writeFileSync(path(name), "garbage")) });
    expect(shell.dialogs.showErrorBlocking).toHaveBeenCalledTimes(errorBoxes);
    expect(shell.lifecycle.quit).toHaveBeenCalled();
    // All three belong to steps that runReadySequence takes only once the database is open.
    for (const step of [shell.pages.serve, shell.pages.handle, shell.createWindow])
      expect(step).not.toHaveBeenCalled();
  });

  // An identify that creates the folder fails inside claimDataFolder; one that does nothing leaves
  // the failure to mkdirSync in openDataFolder. Both ways must end in the same single box.
  it.each([
    ["at load", ({ dataFolder }: { dataFolder: string }) => mkdirSync(dataFolder, { recursive: true })],
    ["once ready", () => {}],
  ])("explains and quits when the data folder can't be created %s", (_when, identify) => {
    const folder = temporaryFolder();
    // A file that holds the name appData makes even a recursive mkdir fail below it.
    writeFileSync(join(folder, "appData"), "a file where the folder should be");
    const { shell } = startTestHost({
      folder,
      prepare: (desktop) => desktop.shell.lifecycle.identify.mockImplementation(identify),
    });
    expect(shell.dialogs.showErrorBlocking).toHaveBeenCalledExactlyOnceWith(
      "Tolmar",
      expect.stringContaining("No se pudo abrir la base de datos local."),
    );
    expect(shell.lifecycle.quit).toHaveBeenCalled();
    expect(shell.createWindow).not.toHaveBeenCalled();
  });

  it("says so when it can't open the database on a full disk", () => {
    // Ten free blocks of 4096 bytes leave 40,960 bytes, which has to count as a full disk.
    const spy = vi.spyOn(fs, "statfsSync").mockReturnValue({ bavail: 10, bsize: 4096 } as fs.StatsFs);
    // Named imports of a built-in module keep their old binding until this call, so code that
    // imports statfsSync by name wouldn't see the spy.
    syncBuiltinESMExports();
    onTestFinished(() => {
      spy.mockRestore();
      // Has to follow the restore, or named imports would keep the spy in later tests.
      syncBuiltinESMExports();
    });
    // A folder in the place of the database file makes the opening fail; the free space then
    // decides the text.
    const { shell } = startTestHost({ folder: computerWith((path) => mkdirSync(path("dazirero.db"))) });
    expect(lastCall(shell.dialogs.showErrorBlocking)[1]).toContain("el disco de este equipo está lleno.");
  });

  it("starts on a new database only on the second button of the warning", () => {
    const { shell } = startTestHost({
      folder: computerWith((path) => writeFileSync(path("dazirero.db"), "garbage")),
      // 1 is the position of "Continuar con una base nueva"; any other answer would quit.
      prepare: (desktop) => desktop.shell.dialogs.showMessageBlocking.mockReturnValue(1),
    });
    expect(lastCall(shell.dialogs.showMessageBlocking)[0]).toMatchObject({
      detail: expect.stringContaining("(dazirero.db.unreadable-"),
      buttons: ["Salir", "Continuar con una base nueva"],
      defaultId: 0,
    });
    expect(shell.createWindow).toHaveBeenCalled();
  });

  it("works on, with a notice, when the database could not be encrypted", async () => {
    const folder = computerWith((path) => {
      // Opened with no key, this leaves a plain database whose one row, with id 1, is read back at
      // the end.
      openHandle(path("dazirero.db"), null).exec("CREATE TABLE sales AS SELECT 1 AS id").close();
      // A folder that occupies this name keeps the encryption from succeeding.
      mkdirSync(path("dazirero.db.encrypting"));
    });
    const { shell, bridge } = startTestHost({ folder });
    expect(shell.dialogs.notify).toHaveBeenCalledExactlyOnceWith("Tolmar", UNENCRYPTED_SESSION_NOTICE);
    expect(await bridge.db.getAllAsync("SELECT id FROM sales")).toEqual([{ id: 1 }]);
  });
});

describe("the window", () => {
  it("opens only https links, outside, and rolls a transaction back only when the page really goes", async () => {
    const { shell, bridge, windowEvents, log } = startTestHost();
    // Left open on purpose: it has to survive the four refused addresses and end with the accepted
    // one.
    const txId = await bridge.db.beginTransaction(true);
    for (const url of [
      "https://tolmar.test/",
      "http://tolmar.test/",
      "app://pos.test/",
      "file:///c:/calc.exe",
    ]) {
      windowEvents().leavingDocument(url);
      expect(windowEvents().mayNavigate(url)).toBe(false);
      windowEvents().newWindowRequested(url);
    }
    // The single https address appears twice, once from mayNavigate and once from
    // newWindowRequested.
    expect(shell.openInBrowser.mock.calls).toEqual([["https://tolmar.test/"], ["https://tolmar.test/"]]);
    // Succeeds only if none of the refused navigations rolled the transaction back.
    await bridge.db.tx.execAsync(txId, "SELECT 1");

    expect(windowEvents().mayNavigate("app://pos/home")).toBe(true);
    windowEvents().leavingDocument("app://pos/home");
    // The rollback has already closed tx1, so the page's late commit is refused rather than
    // applied.
    await expect(bridge.db.endTransaction(txId, true)).rejects.toThrow("Transaccion tx1 no esta abierta.");
    expect(log).toContain("[tolmar-db] transaccion tx1 revertida: navegacion de la ventana");
  });

  it("gets the camera, and no other permission", () => {
    // The rule is the function that runReadySequence handed to the shell, called here directly.
    const [isGranted] = lastCall(startTestHost().shell.pages.setPermissionRule);
    expect(isGranted("media", "app://pos/device-claim")).toBe(true);
    expect(isGranted("geolocation", "app://pos/")).toBe(false);
    // The right permission isn't enough: the page that asks must be the app's own.
    expect(isGranted("media", "https://tolmar.test/")).toBe(false);
  });

  it.each([true, false])("holds its zoom only when installed (%s)", (installed) => {
    const { window, windowEvents } = startTestHost({ installed });
    windowEvents().zoomChanged();
    expect(window.resetZoom.mock.calls.length > 0).toBe(installed);
    expect(windowEvents().swallowsKey({ key: "+", withControl: true })).toBe(installed);
    // "0" is a zoom key, but without Ctrl it is a digit that the person types, in either build.
    expect(windowEvents().swallowsKey({ key: "0", withControl: false })).toBe(false);
  });

  it("relays the page's console and lists the printers after the first load only", () => {
    const { window, windowEvents, log } = startTestHost();
    windowEvents().consoleMessage({
      level: "error",
      message: "ay",
      source: "app://pos/assets/a.js",
      lineNumber: 3,
    });
    windowEvents().loaded("app://pos/");
    // Stands for a reload, which must not list the printers again.
    windowEvents().loaded("app://pos/");
    expect(log).toContain("[renderer:error] ay (assets/a.js:3)");
    expect(window.listPrinters).toHaveBeenCalledOnce();
  });

  it("once closed lets the computer sleep and ends the host, whose database then refuses", async () => {
    const { shell, bridge, lifecycle, windowEvents, allowSuspension, log } = startTestHost();
    // Gives beforeQuit an open transaction to roll back, which the log line below confirms.
    await bridge.db.beginTransaction(false);
    lifecycle().beforeQuit();
    // Even an empty statement gets this answer, because the operation calls db() before it checks
    // the SQL.
    await expect(bridge.db.execAsync("")).rejects.toThrow("La base local no esta abierta.");
    expect(log).toContain("[tolmar-db] transaccion tx1 revertida: cierre de la base");

    windowEvents().closed();
    // Closing the window only releases the suspension block; quitting is the work of this separate
    // event.
    lifecycle().allWindowsClosed();
    expect(allowSuspension).toHaveBeenCalled();
    expect(shell.lifecycle.quit).toHaveBeenCalled();
  });
});
