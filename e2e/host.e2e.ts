/*
 * Tests the desktop host process, mostly through the bridge it gives the page: storage,
 * transactions, who may connect, printing and PDFs. Tests that create tables of their own first
 * wait until the application has finished with its database. Local TCP listeners play the printer
 * and the web server, so the bytes that leave the host can be compared or counted. Where a call is
 * meant to fail, a trivial query afterwards shows that the host still answers.
 */
import { once } from "node:events";
import { readdir, readFile } from "node:fs/promises";
import { type AddressInfo, createServer } from "node:net";
import { join } from "node:path";
import { buffer } from "node:stream/consumers";
import { expect } from "@playwright/test";
import { WebSocket } from "ws";
import { startHostProcess } from "#dev/shell/hostProcess.ts";
import { SOCKET_PATH } from "#dev/shell/wire.ts";
import type { TolmarDesktop } from "#src/bridge/records.ts";
import type { Device } from "./support/device.ts";
import { test } from "./support/test.ts";

/** The page's own global, as the functions that run in it see it. */
declare const tolmarDesktop: TolmarDesktop;

/** Once the first screen shows, the application has migrated its database and leaves it alone. */
async function settled(device: Device): Promise<Device> {
  await device.page.waitForURL("**/welcome");
  return device;
}

test("what a page stores survives a power cut, and can't be read on the disk", async ({ device }) => {
  await (await settled(device)).page.evaluate(async () => {
    await tolmarDesktop.db.execAsync("CREATE TABLE probe (note, bytes, big, absent)");
    // Each value is one that a careless conversion would spoil: bytes that aren't text, an integer
    // beyond the exact range of a JavaScript number, and undefined, which has to come back as
    // null.
    const values = ["mole de olla", Uint8Array.of(0, 255), 2n ** 62n + 1n, undefined];
    await tolmarDesktop.db.runAsync("INSERT INTO probe VALUES (?, ?, ?, ?)", values);
    await tolmarDesktop.secureStore.setItem("probe", "mole de olla");
  });
  const { dataFolder } = device.host;
  await device.kill();

  const files = (await readdir(dataFolder)).filter((name) => name !== "logs");
  // Other files may be there too; they pass this check and are still searched below.
  expect(files).toEqual(expect.arrayContaining(["dazirero.db", "db-key.bin", "secure-store.json"]));
  for (const name of files) {
    // Latin-1 turns each byte into one character, so binary files can be searched as text. "SQLite
    // format" opens the header of an unencrypted database.
    expect(await readFile(join(dataFolder, name), "latin1"), name).not.toMatch(/mole de olla|SQLite format/);
  }

  await device.start();
  // Cast to text because 2^62 + 1 read as a number would round to 4611686018427387904, one less
  // than what was stored.
  expect(await device.sql("SELECT note, bytes, CAST(big AS TEXT) AS big, absent FROM probe")).toEqual([
    { note: "mole de olla", bytes: Uint8Array.of(0, 255), big: "4611686018427387905", absent: null },
  ]);
  expect(await device.page.evaluate(() => tolmarDesktop.secureStore.getItem("probe"))).toBe("mole de olla");
});

test("a second start on the same folder quits and leaves the first alone", async ({ device }) => {
  let output = "";
  // The same options mean the same data folder, on which the first host is still running; null is
  // the result for a process that quit.
  const second = await startHostProcess(device.shellOptions, (text) => {
    output += text;
  });
  expect(second).toBeNull();
  expect(output).not.toMatch(/tolmar|Error/);
  expect(await device.sql("SELECT 1 AS alive")).toEqual([{ alive: 1 }]);
});

test("a page reloaded inside a transaction leaves nothing of it", async ({ device }) => {
  await (await settled(device)).page.evaluate(async () => {
    await tolmarDesktop.db.execAsync("CREATE TABLE probe (note)");
    // The table is created outside the transaction and so outlives the reload. The row belongs to
    // a transaction that is never committed.
    const txId = await tolmarDesktop.db.beginTransaction(true);
    await tolmarDesktop.db.tx.runAsync(txId, "INSERT INTO probe VALUES (?)", "a medias");
  });
  await device.page.reload();
  expect(await device.sql("SELECT note FROM probe")).toEqual([]);
  // Polled, since the log line may arrive after the query has been answered.
  await expect.poll(() => device.log).toContain("revertida: navegacion de la ventana");
});

test("only a page of its own origin that holds the launch's secret gets the bridge", async ({
  device,
  restaurant,
}) => {
  const phone = await restaurant.openOnPhone("/public-ordering/none");
  expect(await phone.evaluate(() => typeof window.tolmarDesktop)).toBe("undefined");

  const { origin } = (await settled(device)).host;
  const [secret] = await device.page.context().cookies();
  const cookie = `${secret?.name}=${secret?.value}`;
  // Gives "open" or the text of the error. The events module's once rejects when "error" comes
  // first, and ws puts the status of a refused handshake into that message.
  async function connect(headers: Record<string, string>): Promise<string> {
    const socket = new WebSocket(origin + SOCKET_PATH, { headers });
    return once(socket, "open").then(
      () => "open",
      (error: Error) => error.message,
    );
  }
  // Each refused attempt has one thing wrong: no cookie, a wrong cookie value, a foreign origin, a
  // foreign Host header. The last one has everything right, which shows that the refusals came
  // from those differences.
  expect(await connect({ origin })).toContain("403");
  expect(await connect({ origin, cookie: `${secret?.name}=${"0".repeat(48)}` })).toContain("403");
  expect(await connect({ origin: "http://127.0.0.1:1", cookie })).toContain("403");
  expect(await connect({ origin, cookie, host: "rebound.test" })).toContain("403");
  expect(await connect({ origin, cookie })).toBe("open");
});

async function listenOnLoopback() {
  const listener = createServer();
  // Port 0 lets the system pick a free port, so tests running side by side don't collide.
  await once(listener.listen(0, "127.0.0.1"), "listening");
  return { listener: listener.unref(), port: (listener.address() as AddressInfo).port };
}

test("bytes reach a printer unchanged, and a dead printer is only an error", async ({ device }) => {
  const { listener, port } = await listenOnLoopback();
  // All byte values from 0 to 255, so treating the job as text anywhere on the way would show.
  const bytes = Buffer.from(Array.from({ length: 256 }, (_, byte) => byte));
  // The inner function runs in the page and can't see this test's variables, so port and data
  // travel as an argument, the bytes as base64.
  const print = () =>
    device.page.evaluate((job) => tolmarDesktop.printers.printTcp("127.0.0.1", job.port, job.base64), {
      port,
      base64: bytes.toString("base64"),
    });
  // Set up before printing, or the connection could be missed. The buffer is complete only when
  // the sender ends the connection, so a host that left it open would hang the test here.
  const received = once(listener, "connection").then(([socket]) => buffer(socket));
  await print();
  expect(await received).toEqual(bytes);

  // Waits until the port is really closed; only then is a new connection refused.
  await once(listener.close(), "close");
  await expect(print()).rejects.toThrow("ECONNREFUSED");
  expect(await device.sql("SELECT 1 AS alive")).toEqual([{ alive: 1 }]);
});

test("HTML becomes a real PDF without its script running or a request leaving", async ({ device }) => {
  const { listener, port } = await listenOnLoopback();
  // Counts data received, so a connection that sends nothing doesn't fail the test.
  let requestBytes = 0;
  listener.on("connection", (socket) =>
    socket.once("data", (data) => {
      requestBytes += data.length;
      socket.destroy();
    }),
  );
  // The image and the stylesheet would each cause a request, and the script would change the title
  // that is looked for in the PDF.
  const html = `<title>Corte</title><h1>Corte de caja</h1>
    <img src="http://127.0.0.1:${port}/logo.png"><link rel="stylesheet" href="http://127.0.0.1:${port}/a.css">
    <script>document.title = "Alterado"</script>`;

  await device.page.evaluate(async (document) => {
    const { base64 } = await tolmarDesktop.files.htmlToPdf({ html: document, pageSize: "A4" });
    await tolmarDesktop.files.save({ suggestedName: "corte.pdf", mimeType: "application/pdf", base64 });
  }, html);

  const pdf = (await device.savedFile("corte.pdf")).toString("latin1");
  // The s flag lets the dot cross line breaks. The end isn't anchored, so a final newline is
  // accepted.
  expect(pdf).toMatch(/^%PDF-.*%%EOF/s);
  expect(pdf).toContain("/Title (Corte)");
  // A4 is about 595.28 by 841.89 points; the pattern leaves room for rounding to either side.
  expect(pdf).toMatch(/\/MediaBox \[0 0 59[45][.\d]* 84[12][.\d]*\]/);
  expect(requestBytes).toBe(0);
});
