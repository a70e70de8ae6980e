import { Socket } from "node:net";
import { assertPort, assertPrivateIPv4 } from "../validation/printers.ts";
import { decodeBase64 } from "./jobBytes.ts";

const TCP_IDLE_LIMIT_MS = 8000;
const DRAIN_LIMIT_MS = 30_000;
const HANG_UP_MS = 100;
const TURN_LIMIT_MS = 3000;

/** By printer, the end of its latest connection: many a printer serves only one at a time. */
const latestEnds = new Map<string, Promise<void>>();

/** Success means that the network took every byte; a raw printer confirms nothing. */
export async function printTcp(
  address: string,
  port: number,
  base64: unknown,
  socket: Socket = new Socket(),
): Promise<void> {
  assertPrivateIPv4(address);
  assertPort(port);
  const bytes = decodeBase64(base64);
  const printer = `${address}:${port}`;
  const latestEnd = latestEnds.get(printer);
  if (latestEnd) await latestEnd;
  await new Promise<void>((resolve, reject) => {
    socket.setTimeout(TCP_IDLE_LIMIT_MS, () => {
      socket.destroy(new Error(`Tiempo de espera agotado conectando a ${printer}.`));
    });
    socket.on("error", reject);
    // Busy with another computer, a printer may take the call only to hang up, and would lose what is sent at once.
    socket.on("end", () => {
      if (!socket.bytesWritten) reject(new Error("La impresora cerró la conexión sin recibir el ticket."));
    });
    socket.on("finish", () => {
      // The bytes are still on their way to a slow printer, which closes the connection when it has them all.
      socket.setTimeout(0);
      setTimeout(() => socket.destroy(), DRAIN_LIMIT_MS).unref();
      latestEnds.set(printer, endOf(socket));
      resolve();
    });
    // Status bytes that a printer sends back would, unread, turn the close into a reset.
    socket.resume();
    socket.connect(port, address, () => setTimeout(() => socket.end(bytes), HANG_UP_MS));
  });
}

/** Settles without it when the printer leaves the connection open. */
function endOf(socket: Socket): Promise<void> {
  return new Promise((resolve) => {
    socket.once("close", () => resolve());
    setTimeout(resolve, TURN_LIMIT_MS).unref();
  });
}
