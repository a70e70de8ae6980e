import type { ComponentProps } from "react";
import { MXN } from "#src/lib/money.ts";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";

type MoneyRowProps = Omit<ComponentProps<typeof KeyValueRow>, "value"> & { cents: number };

export function MoneyRow({ cents, ...props }: MoneyRowProps) {
  return <KeyValueRow {...props} value={MXN(cents)} />;
}
