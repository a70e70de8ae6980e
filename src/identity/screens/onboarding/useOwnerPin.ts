/*
 * Runs the two rounds of choosing a PIN and saves it on the server once both entries agree. The
 * keypad reports digits to change and a full entry to complete, which stores the first round,
 * saves, or starts over. Entries stay in this hook and never enter the shared draft.
 */
import { useState } from "react";
import { getPinValidationMessage, isValidPin } from "#src/store/rules/pin.ts";
import { router } from "#src/ui/navigation/router.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { setOwnerDevicePin } from "../../api/registration.ts";
import type { Onboarding } from "./useOnboarding.ts";

/** The owner types his PIN twice; `first` holds the first entry while he confirms it. */
export function useOwnerPin({ draft, request, setError, update }: Onboarding) {
  const [first, setFirst] = useState<string | null>(null);
  const [entry, setEntry] = useState("");
  const [mismatch, setMismatch] = useState(false);
  const [mismatches, setMismatches] = useState(0);
  // Never set back to false, so the way out stays open after one failed save.
  const [saveFailed, setSaveFailed] = useState(false);

  // setError comes from the shared state, so the message shows in the frame's banner.
  function startOver(message: string): void {
    setFirst(null);
    setEntry("");
    setError(message);
  }

  async function save(pin: string): Promise<void> {
    if (!draft.owner) return setError("Tu sesión expiró. Vuelve a empezar el registro.");
    const result = await setOwnerDevicePin({ accessToken: draft.owner.accessToken, pin });
    if (result.ok) return update({ step: "done" });
    setSaveFailed(true);
    startOver(result.message);
  }

  // Validity is checked in both rounds. Typing A and then A saves it; A and then B drops both, so
  // the next entry counts as a first one again.
  function complete(pin: string): void {
    if (!isValidPin(pin)) {
      startOver(getPinValidationMessage());
    } else if (first === null) {
      setFirst(pin);
      setEntry("");
    } else if (pin === first) {
      void request(() => save(pin));
    } else {
      startOver("Los PIN no coinciden. Vuelve a crearlo.");
      // Colours the keypad until the next digit, when change clears it; the counter beside it
      // keeps growing.
      setMismatch(true);
      setMismatches((count) => count + 1);
    }
  }

  function change(digits: string): void {
    setEntry(digits);
    setMismatch(false);
    setError(null);
  }

  /** Leaving is for good: the restaurant exists, and only this screen holds its owner's session. */
  async function leave(): Promise<void> {
    const leaves = await askConfirmation({
      title: "¿Salir sin crear tu PIN?",
      message: "Tu restaurante ya está listo, pero sin PIN no podrás entrar. Podrás crearlo en Tolmar Admin.",
      confirmLabel: "Salir",
      cancelLabel: "Volver",
    });
    if (leaves) router.replace("/");
  }

  return {
    mode: first === null ? ("create" as const) : ("confirm" as const),
    entry,
    mismatch,
    mismatches,
    change,
    complete,
    /** The way out for an owner whose PIN can't be saved. */
    leave: saveFailed ? leave : undefined,
  };
}
