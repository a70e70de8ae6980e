import { test } from "../support/test.ts";
import { runService } from "./runService.ts";

/** At two jobs a beat at the most, all of a service's print jobs still fit on the printers' screen. */
const BEATS = 36;

const firstSeed = Number(process.env.SOAK_SEED);
const services = Number(process.env.SOAK_SERVICES);

for (let seed = firstSeed; seed < firstSeed + services; seed++) {
  test(`a long service (SOAK_SEED=${seed})`, ({ restaurant }) => runService(restaurant, seed, BEATS));
}
