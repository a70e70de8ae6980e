import type { ComponentProps } from "react";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { countedText } from "../../../rules/cash/cashSummary.ts";

/** Null cents are an amount that nobody has counted. */
type MoneyRowProps = Omit<ComponentProps<typeof KeyValueRow>, "value"> & { cents: number | null };

export function MoneyRow({ cents, ...props }: MoneyRowProps) {
  return <KeyValueRow {...props} value={countedText(cents)} />;
}
