/*
 * Calls the desktop bridge as a page would, on a host whose shell is faked, and checks the value
 * or the error that comes back. SQL runs in a real engine and saved files land in a real folder,
 * while the dialogs and the PDF renderer are mocks that a test can steer. Each test starts its own
 * host, so no state passes from one to the next.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, it, onTestFinished, vi } from "vitest";
import { createFakeShell, lastCall } from "#dev/testing/fakeShell.ts";
import { startTestHost } from "#dev/testing/testHost.ts";
import type { TolmarDesktop } from "#src/bridge/records.ts";

/** What a page can send, whatever the types say. */
const untyped = (value: unknown) => value as never;

it("answers only the main window's top frame on one of the application's pages", async () => {
  const { bridge, bridgeFrom, shell } = startTestHost();
  const strangers = [
    { window: null },
    { window: createFakeShell("").window },
    { isMainFrame: false },
    { frameUrl: "app://pos.test/" },
    { frameUrl: undefined },
  ];
  for (const sender of strangers) {
    await expect(bridgeFrom(sender).secureStore.setItem("key", "value")).rejects.toMatchObject({
      name: "Error",
      message: "Origen no autorizado para el puente de escritorio.",
    });
  }
  // The refused writes left nothing behind, because the sender is checked before the operation
  // runs.
  expect(await bridge.secureStore.getItem("key")).toBeNull();
  expect(await bridge.info()).toEqual({ version: "1.2.3", channel: "prod", hostname: "CAJA-1" });
  // One handler per bridge operation, so adding or removing an operation changes this number.
  expect(shell.pages.handle).toHaveBeenCalledTimes(19);
});

it("takes parameters one by one or as one list, and passes the engine's errors on", async () => {
  const { db } = startTestHost().bridge;
  const txId = await db.beginTransaction(false);
  expect(await db.tx.getFirstAsync(txId, "SELECT ? + ? AS sum", 1, 2)).toEqual({ sum: 3 });
  expect(await db.tx.getAllAsync(txId, "SELECT ? AS word", ["attach"])).toEqual([{ word: "attach" }]);
  await expect(db.tx.runAsync(txId, "SELECT nada")).rejects.toMatchObject({
    name: "SqliteError",
    message: "no such column: nada",
  });
  // The transaction holds the database lock, so without this the next call, which carries no id,
  // would wait for it.
  await db.endTransaction(txId, false);
  // SQLite won't set the limit below the current size, so the file simply can't grow and the new
  // table finds the disk full.
  await db.execAsync("PRAGMA max_page_count = 1");
  await expect(db.execAsync("CREATE TABLE sales (id)")).rejects.toThrow(
    "El disco de este equipo está lleno.",
  );
});

it.each<[string, (bridge: TolmarDesktop) => Promise<unknown>]>([
  [
    "Esa instruccion de cifrado no esta permitida desde la app.",
    ({ db }) => db.execAsync("PRAGMA[rekey]=''"),
  ],
  ["Esa instruccion de cifrado no esta permitida desde la app.", ({ db }) => db.getAllAsync("PRAGMA key")],
  ["Parametro SQL de tipo no soportado.", ({ db }) => db.runAsync("SELECT ?, ?", untyped([1]), 2)],
  ["Parametro SQL de tipo no soportado.", ({ db }) => db.getFirstAsync("SELECT :a", untyped({ a: 1 }))],
  ["exclusive debe ser booleano.", ({ db }) => db.beginTransaction(untyped(undefined))],
  ["Identificador de transaccion invalido.", ({ db }) => db.endTransaction(untyped(null), true)],
  ["commit debe ser booleano.", ({ db }) => db.endTransaction("tx1", untyped(1))],
  ["Llave del almacen seguro invalida.", ({ secureStore }) => secureStore.getItem("")],
  ["Valor del almacen seguro invalido.", ({ secureStore }) => secureStore.setItem("key", untyped(5))],
  ["Nombre de impresora invalido.", ({ printers }) => printers.printRaw("Caja\n", "AA==")],
  [
    "Los bytes deben venir en base64.",
    ({ printers }) => printers.printBluetooth("0A:1B:2C:3D:4E:5F", untyped(5)),
  ],
  ["Parametros de guardado invalido.", ({ files }) => files.save(untyped(null))],
])("refuses bad input with: %s", async (message, call) => {
  // The message is compared whole, and the fresh host keeps one row's call from affecting another.
  await expect(call(startTestHost().bridge)).rejects.toMatchObject({ message });
});

it("Save-as writes only the path that the person chose, and only with an allowed extension", async () => {
  const { bridge, shell, folder } = startTestHost();
  const save = () =>
    bridge.files.save({ suggestedName: "../corte.csv", mimeType: "text/csv", base64: btoa("a,b") });
  // The first folder lookup fails, so the dialog has to open in downloads instead. The "../" of
  // the suggested name must be gone from that path.
  shell.userFolder.mockImplementationOnce(() => {
    throw new Error("no documents folder");
  });
  expect(await save()).toEqual({ saved: false });
  expect(lastCall(shell.dialogs.chooseSavePath)[1]).toEqual({
    title: "Guardar como",
    defaultPath: join(folder, "downloads", "corte.csv"),
    filters: [{ name: "CSV", extensions: ["csv"] }],
  });

  // The extension is judged on the path that comes back from the dialog, since a person can type
  // another one there than the suggested .csv.
  shell.dialogs.chooseSavePath.mockResolvedValue(join(folder, "corte.bat"));
  await expect(save()).rejects.toThrow(
    "Solo se pueden guardar archivos .pdf .csv .json .txt .png .zip .html.",
  );
  expect(existsSync(join(folder, "corte.bat"))).toBe(false);

  // Upper case passes too, and the path is kept as it was typed.
  shell.dialogs.chooseSavePath.mockResolvedValue(join(folder, "hoy.CSV"));
  expect(await save()).toEqual({ saved: true, path: join(folder, "hoy.CSV") });
  expect(readFileSync(join(folder, "hoy.CSV"), "utf8")).toBe("a,b");
});

it("a PDF window may load only its own document, and is cleaned up when it hangs", async () => {
  // Just the two timeout functions are faked: the 20 s limit can be skipped while the other timers
  // stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const { bridge, shell } = startTestHost();
  const loading = Promise.withResolvers<string>();
  const destroy = vi.fn();
  // Reports the URL it was given and then never settles, like a window that hangs.
  const print = (url: string) => new Promise<never>(() => loading.resolve(url));
  shell.createPdfRenderer.mockReturnValue({ openWindow: () => ({ print, destroy }) });

  const conversion = bridge.files.htmlToPdf({ html: "<p>Corte</p>" });
  // Once the URL is here, printing has begun, so moving the clock below hits a conversion in
  // progress.
  const url = await loading.promise;
  const [, isAllowed] = lastCall(shell.createPdfRenderer);
  // The filter keeps what the window may load: its exact URL and data: URLs in either case. Even a
  // bare "?" after its own URL is refused.
  expect(
    [url, "DATA:image/png,", `${url}?`, "file:///etc/passwd", "https://a.test/"].filter(isAllowed),
  ).toEqual([url, "DATA:image/png,"]);

  vi.advanceTimersByTime(20_000);
  await expect(conversion).rejects.toThrow("Tiempo de espera agotado al generar el PDF.");
  expect(destroy).toHaveBeenCalled();
  expect(isAllowed(url)).toBe(false);
  // The document's folder may disappear a little after the rejection, so its removal is awaited.
  await vi.waitUntil(() => !existsSync(fileURLToPath(new URL(".", url))));
});
