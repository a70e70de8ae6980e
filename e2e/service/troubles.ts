import type { Restaurant } from "../support/restaurant.ts";
import { POSTS, type Trouble } from "./script.ts";
import type { Stations } from "./station.ts";

/** Ends the trouble before it and starts this one, which holds until the next call. */
export async function bringOn(
  trouble: Trouble,
  { server, printer }: Restaurant,
  stations: Stations,
): Promise<void> {
  const isServerDown = trouble === "serverDown";
  server.faults.clear();
  if (trouble === "repliesLost") server.faults.loseReply(/ \/v1\/sync\//, { times: Infinity });
  await (isServerDown ? server.stop() : server.start());
  await (trouble === "printerOff" ? printer.stop() : printer.start());
  await Promise.all(
    POSTS.map((post) => stations[post].setConnection({ isCutOff: trouble === `${post}CutOff` })),
  );
}
