import type { ComponentProps } from "react";
import { digitsOf } from "#src/lib/text.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";

/** Whole pesos: whatever is not a digit is dropped as it is typed. */
export function PesosField({ onChangeText, ...props }: ComponentProps<typeof TextField>) {
  return (
    <TextField
      left="$"
      inputMode="numeric"
      {...props}
      onChangeText={(text) => onChangeText(digitsOf(text))}
    />
  );
}
