import { typePin } from "../../e2e/drivers/identity.ts";
import { LAST_PIN } from "../restaurant/fullHouse.ts";
import type { Till } from "../restaurant/till.ts";
import { labelled } from "../stopwatch/signs.ts";
import { instantNow, stopRecording, timeToPaint, whenPainted } from "../stopwatch/stopwatch.ts";
import type { NoteSample } from "./actions.ts";

/** A product among the day's best sellers: home draws its cards, empty, before it has the figures. */
const HOME_WITH_FIGURES = labelled("Top del día", "unidades");

/** Switches the till on and signs in, online, so that the workspace is refreshed meanwhile. */
export async function startTheDay({ device }: Till, note: NoteSample): Promise<void> {
  const { page } = device;
  await device.quit();
  const startedAt = instantNow();
  await device.start();
  const ms = (await whenPainted(page, labelled("Dígito 1"))) - startedAt;
  const { calls } = await stopRecording(page);
  note("start", { ms, calls: calls.filter(({ start }) => start < startedAt + ms) });

  await typePin(page, LAST_PIN.slice(0, -1));
  note("signIn", await timeToPaint(page, () => typePin(page, LAST_PIN.slice(-1)), HOME_WITH_FIGURES));
}
