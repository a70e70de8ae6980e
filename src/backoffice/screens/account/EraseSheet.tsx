/*
 * Carries the confirmation shared by the erasing sheets, from typed phrase to PIN to deletion. The
 * caller supplies texts, extra fields and the `erase` function; this component holds the phrase
 * and the refusal. Once the deletion succeeds it closes and goes to the PIN screen.
 */
import { type ReactNode, useState } from "react";
import { AuthorizationPinModal } from "#src/identity/screens/authorization/AuthorizationPinModal.tsx";
import { useSensitiveAction } from "#src/identity/screens/authorization/useSensitiveAction.ts";
import { goToPinScreen } from "#src/identity/screens/pinScreenNavigation.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";

export interface EraseRequest {
  restaurantName: string;
  allowed: boolean;
  onClose(): void;
}

interface EraseSheetProps extends EraseRequest {
  title: string;
  submitLabel: string;
  /** The error when it is not `allowed`. */
  refusal: string;
  /** What has to be typed. */
  phrase: string;
  acknowledged?: boolean;
  pinPrompt: { title: string; description: string };
  erase(pin: string): Promise<void>;
  /** Above the field of the phrase. */
  children: ReactNode;
  below?: ReactNode;
}

/** Asks for a typed phrase and then for a PIN. It hides behind the PIN prompt and returns as it was. */
export function EraseSheet(props: EraseSheetProps) {
  // A sheet without a checkbox leaves `acknowledged` out, and it then counts as given.
  const { phrase, acknowledged = true } = props;
  const [typed, setTyped] = useState("");
  const [error, setError] = useState<string | null>(null);
  const { askPin, prompt } = useSensitiveAction();
  // Spaces around the text are forgiven. The field turns its input into capitals, so a `phrase`
  // with small letters could never match.
  const confirmed = acknowledged && typed.trim() === phrase;

  async function submit(): Promise<void> {
    // Repeats the button's condition, so a submit that doesn't come from the button is held to it
    // too.
    if (!confirmed) return;
    if (!props.allowed) return setError(props.refusal);
    // The order matters: if `erase` rejects, the sheet is neither closed nor left for the PIN
    // screen, and the error goes back to askPin.
    await askPin(props.pinPrompt, async (pin = "") => {
      await props.erase(pin);
      props.onClose();
      goToPinScreen();
    });
  }

  return (
    <>
      <FormSheet
        visible={!prompt.visible}
        icon="trash"
        title={props.title}
        subtitle={props.restaurantName}
        maxWidth={540}
        error={error}
        submitLabel={props.submitLabel}
        submitVariant="danger"
        submitDisabled={!confirmed}
        onSubmit={submit}
        onClose={props.onClose}
      >
        {props.children}
        <TextField placeholder={phrase} value={typed} onChangeText={(text) => setTyped(text.toUpperCase())} />
        {props.below}
      </FormSheet>
      <AuthorizationPinModal {...prompt} />
    </>
  );
}
