import type { ComponentProps } from "react";
import { AmountField } from "#src/ui/fields/TextField.tsx";
import { sanitizeCashInput } from "../../rules/cash/cashForms.ts";

/** Far beyond any drawer, and short enough for the cents to stay exact. */
const MOST_CHARACTERS = 12;

/** Pesos with up to two decimals; whatever else is typed is dropped. */
export function CashField({ onChangeText, ...props }: ComponentProps<typeof AmountField>) {
  return (
    <AmountField
      placeholder="0"
      maxLength={MOST_CHARACTERS}
      {...props}
      onChangeText={(text) => onChangeText(sanitizeCashInput(text))}
    />
  );
}
