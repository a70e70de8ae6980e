import { once } from "node:events";
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { buffer } from "node:stream/consumers";
import { createLock } from "#src/lib/createLock.ts";
import { type PrintedTicket, readEscPos } from "./escPosReader.ts";

const HOST = "127.0.0.1";

interface VirtualPrinterOptions {
  /** A free one when absent. */
  port?: number;
  onTicket?(ticket: PrintedTicket): void;
}

export interface VirtualPrinter {
  /** "127.0.0.1:port", as a LAN printer is registered. */
  address: string;
  /** Every ticket so far, oldest first, once all that has already been sent has come in. */
  tickets(): Promise<PrintedTicket[]>;
  /** The texts of `tickets`. */
  texts(): Promise<string[]>;
  /** Refuses connections, as a printer that is switched off does. */
  stop(): Promise<void>;
  /** Listens again on the same port. */
  start(): Promise<void>;
}

/** A LAN ticket printer on the loopback address. */
export async function startVirtualPrinter(options: VirtualPrinterOptions = {}): Promise<VirtualPrinter> {
  const printed: PrintedTicket[] = [];
  const inTurn = createLock();

  async function print(socket: Socket): Promise<void> {
    // Read at once but printed in turn, so that tickets keep the order of their connections.
    const job = buffer(socket).catch(() => new Uint8Array());
    await inTurn(async () => {
      for (const ticket of readEscPos(await job)) {
        printed.push(ticket);
        options.onTicket?.(ticket);
      }
    });
  }

  const server = createServer(print);
  await once(server.listen(options.port ?? 0, HOST), "listening");
  const { port } = server.address() as AddressInfo;

  async function tickets(): Promise<PrintedTicket[]> {
    // A sender is done before the printer has even accepted it. An empty job queues up behind them all.
    if (server.listening) await once(connect(port, HOST).end().resume(), "close");
    return inTurn(async () => [...printed]);
  }

  return {
    address: `${HOST}:${port}`,
    tickets,
    texts: async () => (await tickets()).map(({ text }) => text),
    async start() {
      if (!server.listening) await once(server.listen(port, HOST), "listening");
    },
    async stop() {
      await tickets();
      if (server.listening) await once(server.close(), "close");
    },
  };
}
