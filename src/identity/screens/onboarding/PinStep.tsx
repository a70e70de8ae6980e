/*
 * Draws the keypad on which the owner creates and then confirms his PIN. The rules for the two
 * rounds are in useOwnerPin, and this component passes its values on.
 */
import { PinKeypad } from "../parts/PinKeypad.tsx";
import { Shake } from "../parts/Shake.tsx";
import { StepFrame } from "./StepFrame.tsx";
import type { Onboarding } from "./useOnboarding.ts";
import { useOwnerPin } from "./useOwnerPin.ts";

const HEADINGS = {
  create: { title: "Crea tu PIN", subtitle: "Lo usarás para entrar a la caja en este equipo." },
  confirm: { title: "Confírmalo", subtitle: "Escríbelo otra vez para no olvidarlo." },
};

export function PinStep({ onboarding }: { onboarding: Onboarding }) {
  const pin = useOwnerPin(onboarding);
  // pin.leave is undefined until a save has failed, so the header has no back button before that.
  // Shake gets a running count because a second mismatch must also differ from the first.
  return (
    <StepFrame onboarding={onboarding} number={4} {...HEADINGS[pin.mode]} onBack={pin.leave}>
      <div style={{ width: "100%", maxWidth: 360, margin: "16px auto 4px" }}>
        <Shake count={pin.mismatches}>
          <PinKeypad
            value={pin.entry}
            onChange={pin.change}
            onComplete={pin.complete}
            disabled={onboarding.busy}
            error={pin.mismatch}
          />
        </Shake>
      </div>
    </StepFrame>
  );
}
