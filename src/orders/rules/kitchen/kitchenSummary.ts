/*
 * Condenses what the kitchen has to read: tickets into totals by dish, and a line's additions into
 * one text. Both functions trim their texts, drop the blank ones and merge those that are then
 * exactly equal, so a difference in capitals keeps two entries apart. The summary collects its
 * totals in a map over all tickets and sorts only at the end.
 */
import { describeComboComponent } from "#src/printing/rules/escPos/ticketContent.ts";
import {
  IN_KITCHEN_LINE_STATUSES,
  type KitchenTicketStatus,
  type OrderLineStatus,
} from "#src/store/rules/orderVocabulary.ts";

export interface KdsAllDayItem {
  key: string;
  name: string;
  quantity: number;
  /** How many tickets hold the dish. */
  ticketCount: number;
}

interface SummarizedTicket {
  id: string;
  status: KitchenTicketStatus;
  lines: readonly { status: OrderLineStatus; name: string; kitchenName?: string | null; quantity: number }[];
}

const SPANISH_ORDER = new Intl.Collator("es-MX");

/** What the kitchen still has to hand out, by dish, the most ordered first. */
export function buildKdsAllDaySummary(tickets: readonly SummarizedTicket[]): KdsAllDayItem[] {
  // Ticket ids are kept in a set so that a dish on two lines of one ticket counts that ticket
  // once.
  const dishes = new Map<string, { quantity: number; ticketIds: Set<string> }>();
  for (const ticket of tickets) {
    if (ticket.status === "served") continue;
    for (const line of ticket.lines) {
      // `||` and not `??`: a kitchen name of spaces trims to an empty string, which must also give
      // way to the line's own name.
      const name = line.kitchenName?.trim() || line.name.trim();
      if (!name || !IN_KITCHEN_LINE_STATUSES.includes(line.status)) continue;
      const dish = dishes.get(name) ?? { quantity: 0, ticketIds: new Set() };
      // Each line is rounded down before it is added, so two lines of 1.5 make 2 and not 3. A
      // negative quantity adds 0 instead of lowering what other lines ask for.
      dish.quantity += Math.max(0, Math.floor(line.quantity));
      dish.ticketIds.add(ticket.id);
      dishes.set(name, dish);
    }
  }
  // Equal quantities are ordered by name, so the list does not depend on the order in which the
  // tickets arrive.
  return [...dishes]
    .map(([name, dish]) => ({ key: name, name, quantity: dish.quantity, ticketCount: dish.ticketIds.size }))
    .sort((a, b) => b.quantity - a.quantity || SPANISH_ORDER.compare(a.name, b.name));
}

/** A line's modifiers and combo components on one line: "Queso ×2 · Tacos: 3 x Pastor · Bebida: Horchata". */
export function formatKdsLineExtras(
  modifiers: readonly { name: string }[],
  comboComponents: readonly { groupName: string; kitchenName: string; quantity: number }[],
): string {
  const texts = [
    ...modifiers.map((modifier) => modifier.name.trim()),
    ...comboComponents.map((part) => describeComboComponent({ ...part, name: part.kitchenName }).trim()),
  ].filter(Boolean);
  // Groups keep the order of first appearance, so modifiers come before combo components. A
  // modifier and a component that read the same are counted together.
  return [...Map.groupBy(texts, (text) => text)]
    .map(([text, { length }]) => (length > 1 ? `${text} ×${length}` : text))
    .join(" · ");
}
