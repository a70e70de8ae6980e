import { Socket } from "node:net";
import { assertPort, assertPrivateIPv4 } from "../validation/printers.ts";
import { decodeBase64 } from "./jobBytes.ts";

const TCP_IDLE_LIMIT_MS = 8000;
const DRAIN_LIMIT_MS = 30_000;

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
  await new Promise<void>((resolve, reject) => {
    socket.setTimeout(TCP_IDLE_LIMIT_MS, () => {
      socket.destroy(new Error(`Tiempo de espera agotado conectando a ${address}:${port}.`));
    });
    socket.on("error", reject);
    socket.on("finish", () => {
      // The bytes are still on their way to a slow printer, which closes the connection when it has them all.
      socket.setTimeout(0);
      setTimeout(() => socket.destroy(), DRAIN_LIMIT_MS).unref();
      resolve();
    });
    // Status bytes that a printer sends back would, unread, turn the close into a reset.
    socket.resume();
    socket.connect(port, address, () => socket.end(bytes));
  });
}
