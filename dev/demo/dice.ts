export type Dice = ReturnType<typeof createDice>;

const MODULUS = 2_147_483_647;
const MULTIPLIER = 48_271;

/** Chance that repeats: the same seed, a positive whole number, always gives the same throws. */
export function createDice(seed: number) {
  let state = seed;

  function fraction(): number {
    state = (state * MULTIPLIER) % MODULUS;
    return state / MODULUS;
  }

  const between = (least: number, most: number) => least + Math.floor(fraction() * (most - least + 1));

  return {
    between,
    chance: (probability: number) => fraction() < probability,
    pick<Item>(items: readonly Item[]): Item {
      const item = items[between(0, items.length - 1)];
      if (item === undefined) throw new Error("There is nothing to pick from.");
      return item;
    },
  };
}
