import type { Dish } from "./script.ts";

/** How far a dish has come. */
export const STAGES = ["draft", "sent", "in_preparation", "ready", "served"] as const;
export type Stage = (typeof STAGES)[number];

const isBefore = (stage: Stage, other: Stage) => STAGES.indexOf(stage) < STAGES.indexOf(other);

export type DishEntry = Dish & {
  /** The furthest stage that any screen has shown. */
  confirmed: Stage | null;
  /** The stage that the waiter's screen showed last. */
  onFloor: Stage;
  /** The quantity that it showed as sent. */
  units: number;
};

export type PaymentEntry = { table: string; method: string; amount: number; isConfirmed: boolean };

/**
 * What the staff tried, and what their screens confirmed. What was confirmed must survive; what a power
 * cut interrupted may or may not have happened; nothing else may appear.
 */
export class Ledger {
  readonly dishes: DishEntry[] = [];
  readonly payments: PaymentEntry[] = [];

  tryDish(dish: Dish): void {
    this.dishes.push({ ...dish, confirmed: null, onFloor: "draft", units: 0 });
  }

  confirmDish(table: string, product: string, stage: Stage): DishEntry {
    const entry = this.dishes.find((dish) => dish.table === table && dish.product === product);
    if (!entry) throw new Error(`A screen shows ${product} at table ${table}, which nobody ordered.`);
    if (!entry.confirmed || isBefore(entry.confirmed, stage)) entry.confirmed = stage;
    return entry;
  }

  /** A dish that falls back fails at once: the waiter would send or serve it again, and so hide the loss. */
  confirmOnFloor(table: string, product: string, stage: Stage, units?: number): void {
    const entry = this.confirmDish(table, product, stage);
    if (isBefore(stage, entry.onFloor)) {
      throw new Error(`${product} at table ${table} went back from ${entry.onFloor} to ${stage}.`);
    }
    entry.onFloor = stage;
    entry.units = units ?? entry.units;
  }

  /** Gives the function to call once the screen has confirmed the payment. */
  tryPayment(payment: Omit<PaymentEntry, "isConfirmed">): () => void {
    const entry = { ...payment, isConfirmed: false };
    this.payments.push(entry);
    return () => {
      entry.isConfirmed = true;
    };
  }
}
