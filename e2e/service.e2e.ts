/*
 * Starts runService on the restaurant fixture with a constant seed and number of beats.
 */
import { runService } from "./service/runService.ts";
import { test } from "./support/test.ts";

const SEED = 1810;
const BEATS = 8;

test(`three devices get through a service of outages and power cuts (seed ${SEED})`, ({ restaurant }) =>
  runService(restaurant, SEED, BEATS));
