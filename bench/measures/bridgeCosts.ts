import type { Till } from "../restaurant/till.ts";

const REPETITIONS = 500;

export interface BridgeCosts {
  roundTripMs: number;
  /** Beyond its round trip. */
  commitMs: number;
}

/** What every action is made of. Means, because the page's clock is too coarse for a single one. */
export async function measureBridgeCosts(till: Till): Promise<BridgeCosts> {
  const roundTripMs = await meanCost(till, "SELECT ?");
  const writeMs = await meanCost(till, "INSERT OR REPLACE INTO schema_meta (key, value) VALUES ('bench', ?)");
  return { roundTripMs, commitMs: writeMs - roundTripMs };
}

function meanCost({ device }: Till, statement: string): Promise<number> {
  return device.page.evaluate(
    async ([sql, repetitions]) => {
      const start = performance.now();
      for (let count = 0; count < repetitions; count++) await window.tolmarDesktop?.db.runAsync(sql, count);
      return (performance.now() - start) / repetitions;
    },
    [statement, REPETITIONS] as const,
  );
}
