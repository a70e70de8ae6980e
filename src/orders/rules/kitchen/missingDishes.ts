import { sumBy } from "#src/lib/numbers.ts";
import { joinNames } from "#src/lib/text.ts";
import { isActiveLine, type OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import { restOfLineId } from "#src/sync/rules/restore/mergedOrder.ts";

type Line = { id: string; status: OrderLineStatus; quantity: number };

/**
 * What to do about dishes that a waiter saw as unsent, and that the order no longer held when he sent it; null when
 * it held them all. Another device may have changed the bill since it was drawn.
 */
export function describeMissingDishes(
  shown: readonly (Line & { name: string })[],
  stored: readonly Line[],
): string | null {
  const missing = shown
    .filter(({ status }) => status === "draft")
    .flatMap(({ id, name, quantity }) => {
      const parts = stored.filter((line) => [id, restOfLineId(id)].includes(line.id) && isActiveLine(line));
      const held = sumBy(parts, (line) => line.quantity);
      return held < quantity ? [`${quantity - held} ${name}`] : [];
    });
  if (missing.length === 0) return null;
  return `No se envió: ${joinNames(missing)}. Alguien más cambió la cuenta; revísala y captura lo que falte.`;
}
