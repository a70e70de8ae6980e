import { createDice, type Dice } from "#dev/demo/dice.ts";
import { MENU_CARD } from "#dev/demo/menuCard.ts";

/** Few tables, so that the three devices keep getting in each other's way. */
const TABLES = ["1", "2", "3", "4"];

const TROUBLES = [
  "none",
  "serverDown",
  "repliesLost",
  "printerOff",
  "waiterCutOff",
  "kitchenCutOff",
  "tillCutOff",
] as const;
export type Trouble = (typeof TROUBLES)[number];

export const POSTS = ["waiter", "kitchen", "till"] as const;
export type Post = (typeof POSTS)[number];

/** About as many as a post's work sends, so that most power cuts strike inside it. */
const WRITES_OF_A_TURN: Record<Post, number> = { waiter: 24, kitchen: 8, till: 12 };

/** A table orders each product once in a service, so table and product name a line on screen and paper. */
export type Dish = { table: string; product: string; quantity: number; isPrepared: boolean };

/** One turn of the service, in which the three posts work at the same time. */
export interface Beat {
  trouble: Trouble;
  round: Dish[];
  /** Any whole number for each post; it decides among what that post's screen offers by then. */
  rolls: Record<Post, number>;
  /** The host that is killed during this beat, as its page sends it that many writes. */
  powerCut: { post: Post; afterWrites: number } | null;
}

const PRODUCTS = MENU_CARD.flatMap(({ dishes }) => dishes).filter(
  ({ choices, combo, size }) => !choices && !combo && !size,
);

/** The same seed gives the same beats. Eight of them hold every trouble and a power cut at every post. */
export function writeScript(seed: number, length: number): Beat[] {
  const dice = createDice(seed);
  const nextTrouble = deal(dice, TROUBLES);
  const nextVictim = deal(dice, [...POSTS, null, null, null]);
  const nextTable = deal(dice, TABLES);
  const menus = new Map(TABLES.map((table) => [table, shuffle(dice, PRODUCTS)]));
  const roll = () => dice.between(0, 9999);

  function orderRound(table: string): Dish[] {
    const products = menus.get(table)?.splice(0, dice.between(1, 2)) ?? [];
    return products.map(({ name, readyMade }) => {
      return { table, product: name, quantity: dice.between(1, 2), isPrepared: !readyMade };
    });
  }

  let trouble: Trouble = "none";
  return Array.from({ length }, (_, index) => {
    // The first beat fills the kitchen. Later on a trouble may last, so that the devices drift far apart.
    const lasts = index === 0 || (index > TROUBLES.length && dice.chance(0.5));
    if (!lasts) trouble = nextTrouble();
    const post = index === 0 ? null : nextVictim();
    return {
      trouble,
      round: orderRound(nextTable()),
      rolls: { waiter: roll(), kitchen: roll(), till: roll() },
      powerCut: post && { post, afterWrites: dice.between(1, WRITES_OF_A_TURN[post]) },
    };
  });
}

/** Gives every card once, in any order, before it gives one again. */
function deal<Card>(dice: Dice, cards: readonly Card[]): () => Card {
  const deck: Card[] = [];
  return () => {
    if (deck.length === 0) deck.push(...shuffle(dice, cards));
    return deck.pop() as Card;
  };
}

function shuffle<Card>(dice: Dice, cards: readonly Card[]): Card[] {
  const rest = [...cards];
  return cards.flatMap(() => rest.splice(dice.between(0, rest.length - 1), 1));
}
