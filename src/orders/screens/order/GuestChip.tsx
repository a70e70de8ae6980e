/*
 * Turns the guest count into the label of a small button through guestCountText, and passes the
 * disabled state and the press straight on.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { guestCountText } from "../../rules/order/guestCount.ts";

interface GuestChipProps {
  guests: number;
  disabled: boolean;
  onPress(): unknown;
}

export function GuestChip({ guests, ...props }: GuestChipProps) {
  return (
    <Button
      {...props}
      variant="secondary"
      size="sm"
      icon="users"
      label={guestCountText(guests)}
      accessibilityLabel="Editar comensales"
    />
  );
}
