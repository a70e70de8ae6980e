/*
 * Runs printTcp against real servers on the loopback address, and against a socket with a mocked
 * connect where no network should be touched. The cases cover whole delivery, a slow reader,
 * silence, and jobs refused before connecting.
 */
import { once } from "node:events";
import { type AddressInfo, createServer, Socket } from "node:net";
import { buffer } from "node:stream/consumers";
import { expect, it, vi } from "vitest";
import { wait } from "#src/lib/wait.ts";
import { printTcp } from "./tcp.ts";

/**
 * Repeats a zero, 0xFF, an escape and a line feed, which text decoding or newline conversion would
 * alter.
 */
const base64Of = (size: number) => Buffer.alloc(size, "\x00\xff\x1b\n", "latin1").toString("base64");

it("delivers the largest job unchanged, and reports a printer that is off", async () => {
  const printer = createServer();
  await once(printer.listen(0, "127.0.0.1"), "listening");
  const { port } = printer.address() as AddressInfo;
  // Set up before the job is sent, so that the connection can't be missed.
  const received = once(printer, "connection").then(([socket]) => buffer(socket));

  await printTcp("127.0.0.1", port, base64Of(2_097_152));
  // Compares to a boolean, so a failure doesn't print two strings of about 2.8 million characters.
  expect((await received).toString("base64") === base64Of(2_097_152)).toBe(true);

  await once(printer.close(), "close");
  await expect(printTcp("127.0.0.1", port, base64Of(1))).rejects.toThrow("ECONNREFUSED");
});

it("leaves a slow printer the whole ticket, also when it sends back its status meanwhile", async () => {
  // The accepted socket stays paused, so printTcp must finish before the test reads anything.
  const printer = createServer({ pauseOnConnect: true });
  await once(printer.listen(0, "127.0.0.1"), "listening");
  const { port } = printer.address() as AddressInfo;
  const connected = once(printer, "connection");

  await printTcp("127.0.0.1", port, base64Of(1_000_000));
  const [socket] = (await connected) as [Socket];
  // Status bytes left unread on the sending side could reset the connection on closing and cost
  // the printer the rest of its ticket.
  socket.write("\x14\x00\x00\x0f");
  await wait(50);
  expect((await buffer(socket)).length).toBe(1_000_000);
  await once(printer.close(), "close");
});

it("gives up on a printer that never answers", async () => {
  const socket = new Socket();
  vi.spyOn(socket, "connect").mockImplementation(() => socket);
  const job = printTcp("192.168.1.50", 9100, base64Of(1), socket);
  expect(socket.timeout).toBe(8000);
  // Fires the idle timeout by hand instead of waiting 8 s.
  socket.emit("timeout");
  await expect(job).rejects.toThrow("Tiempo de espera agotado conectando a 192.168.1.50:9100.");
  expect(socket.destroyed).toBe(true);
});

// The last size is one byte above the limit of 2,097,152.
it.each([
  ["8.8.8.8", 1, "Solo se puede imprimir a impresoras de la red local (IPv4 privada)."],
  ["127.0.0.1", 0, "No hay bytes que imprimir."],
  ["127.0.0.1", 2_097_153, "El trabajo de impresion excede 2 MB."],
])("refuses a job for %s of %i bytes before it connects", async (address, size, message) => {
  const socket = new Socket();
  const connect = vi.spyOn(socket, "connect").mockImplementation(() => socket);
  await expect(printTcp(address, 9100, base64Of(size), socket)).rejects.toThrow(message);
  expect(connect).not.toHaveBeenCalled();
});
