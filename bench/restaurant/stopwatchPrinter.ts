import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { instantNow } from "../stopwatch/stopwatch.ts";

export interface StopwatchPrinter extends AsyncDisposable {
  address: string;
  /** The instant at which the next job's first byte comes in. */
  nextFirstByte(): Promise<number>;
}

/** A LAN printer that throws its jobs away and only notes when they arrive. */
export async function startStopwatchPrinter(): Promise<StopwatchPrinter> {
  let firstByte = Promise.withResolvers<number>();
  const server = createServer((socket) => {
    socket.once("data", () => firstByte.resolve(instantNow()));
    socket.on("error", () => socket.destroy());
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  return {
    address: `127.0.0.1:${(server.address() as AddressInfo).port}`,
    nextFirstByte() {
      firstByte = Promise.withResolvers();
      return firstByte.promise;
    },
    [Symbol.asyncDispose]: () => server[Symbol.asyncDispose](),
  };
}
