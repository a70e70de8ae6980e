import { seedDemoRestaurant } from "#dev/demo/seedDemo.ts";
import type { NoteSample } from "./measures/actions.ts";
import { startTheDay } from "./measures/morning.ts";
import { serveOneParty } from "./measures/serviceRound.ts";
import type { Samples } from "./report/results.ts";
import type { StopwatchPrinter } from "./restaurant/stopwatchPrinter.ts";
import { catchUp, type Till } from "./restaurant/till.ts";
import { timeSyncRun } from "./stopwatch/stopwatch.ts";

export interface Contender {
  till: Till;
  samples: Samples;
}

/** Times every action on each till, and leaves them signed in. */
export async function timeActions(contenders: Contender[], printer: StopwatchPrinter, rounds: number) {
  /** The tills take turns, so that whatever else the machine is doing weighs on all alike. */
  async function repeat(times: number, measure: (till: Till, note: NoteSample) => Promise<unknown>) {
    for (let round = 0; round < times; round++) {
      for (const { till, samples } of contenders) {
        await measure(till, (action, sample) =>
          samples.set(action, [...(samples.get(action) ?? []), sample]),
        );
      }
    }
  }

  for (const { till } of contenders) seedDemoRestaurant(till.server, { printerAddress: printer.address });
  await repeat(rounds / 2, async (till, note) => {
    await startTheDay(till, note);
    // Its sync would go on during the other's turn.
    await till.device.quit();
  });
  await repeat(1, async (till) => {
    await startTheDay(till, () => {});
    await catchUp(till);
  });
  await repeat(rounds, (till, note) => serveOneParty(till, printer, note));
  await repeat(1, catchUp);
  await repeat(rounds, async (till, note) => note("idleSync", await timeSyncRun(till.device.page)));
}
