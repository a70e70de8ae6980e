/*
 * Asks for a boolean with two chips; null or undefined leaves both inactive.
 */
import { ChoiceChips } from "./ChoiceChips.tsx";
import type { ChoiceProps } from "./options.ts";

const YES_OR_NO = [
  { value: true, label: "Si" },
  { value: false, label: "No" },
];

export function YesNoField(props: Omit<ChoiceProps<boolean>, "options">) {
  return <ChoiceChips {...props} options={YES_OR_NO} />;
}
