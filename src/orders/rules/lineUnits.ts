import { sumBy } from "#src/lib/numbers.ts";
import { isActiveLine, type OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";

type Lines = readonly { status: OrderLineStatus; quantity: number }[];

export function countActiveUnits(lines: Lines): number {
  return sumBy(lines.filter(isActiveLine), (line) => line.quantity);
}

/** The units that the kitchen has not been told about. */
export function countDraftUnits(lines: Lines): number {
  return countActiveUnits(lines.filter((line) => line.status === "draft"));
}
