import type { Dish } from "./script.ts";

/** How far a dish has come. */
export const STAGES = ["draft", "sent", "in_preparation", "ready", "served"] as const;
export type Stage = (typeof STAGES)[number];

/** `confirmed` is the furthest stage that a screen has shown, and `units` the quantity it showed as sent. */
export type DishEntry = Dish & { confirmed: Stage | null; units: number };

export type PaymentEntry = { table: string; method: string; amount: number; isConfirmed: boolean };

/**
 * What the staff tried, and what their screens confirmed. What was confirmed must survive; what a power
 * cut interrupted may or may not have happened; nothing else may appear.
 */
export class Ledger {
  readonly dishes: DishEntry[] = [];
  readonly payments: PaymentEntry[] = [];

  tryDish(dish: Dish): void {
    this.dishes.push({ ...dish, confirmed: null, units: 0 });
  }

  confirmDish(table: string, product: string, stage: Stage, units?: number): void {
    const entry = this.dishes.find((dish) => dish.table === table && dish.product === product);
    if (!entry) throw new Error(`A screen shows ${product} at table ${table}, which nobody ordered.`);
    if (!entry.confirmed || STAGES.indexOf(stage) > STAGES.indexOf(entry.confirmed)) entry.confirmed = stage;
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
