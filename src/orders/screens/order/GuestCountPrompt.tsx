/*
 * Shows a sheet with a stepper and hands the chosen number to onConfirm when the sheet is
 * submitted. The outer component fits the starting number into the limits and decides whether the
 * sheet exists; the inner one holds the choice in its state while it is mounted. Nothing here
 * closes the sheet after a confirmation: the owner does that through visible.
 */
import { useState } from "react";
import { Stepper } from "#src/ui/controls/Stepper.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { clampGuestCount } from "../../rules/order/guestCount.ts";

interface GuestCountPromptProps {
  visible: boolean;
  initial: number;
  min?: number;
  max?: number;
  title?: string;
  subtitle?: string;
  confirmLabel?: string;
  onCancel(): unknown;
  onConfirm(guests: number): unknown;
}

/** The prompt's texts for a table that already has its order. */
export const EDIT_GUESTS_TEXTS = { title: "Editar comensales", confirmLabel: "Guardar" };

/** Asks how many people sit at a table. An unconfirmed choice is forgotten when it closes. */
export function GuestCountPrompt({ visible, initial, min = 1, max = 40, ...props }: GuestCountPromptProps) {
  const start = clampGuestCount(initial, min, max);
  // The key joins the start and both limits, so a start of 4 between 1 and 40 gives "4:1:40". If
  // one of them changes while the sheet is open, it is mounted anew, because useState reads its
  // initial value only on the first render.
  return (
    visible && <OpenPrompt key={`${start}:${min}:${max}`} {...props} initial={start} min={min} max={max} />
  );
}

function OpenPrompt({
  initial,
  min,
  max,
  title = "¿Cuántos comensales?",
  subtitle = "Cuéntalos aunque la mesa tenga más lugares; se usa para el ticket promedio y los reportes.",
  confirmLabel = "Continuar",
  onCancel,
  onConfirm,
}: Omit<GuestCountPromptProps, "visible">) {
  const [guests, setGuests] = useState(initial);
  return (
    <FormSheet
      title={title}
      subtitle={subtitle}
      maxWidth={380}
      submitLabel={confirmLabel}
      onSubmit={() => onConfirm(guests)}
      onClose={onCancel}
    >
      <Row justify="center" padding={8}>
        <Stepper
          size={68}
          value={guests}
          min={min}
          max={max}
          decreaseLabel="Un comensal menos"
          increaseLabel="Un comensal más"
          onChange={setGuests}
        />
      </Row>
    </FormSheet>
  );
}
