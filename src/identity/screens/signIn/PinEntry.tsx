/*
 * Joins the state of a PIN sign-in to the controls that show and change it. The digits go to both
 * the dots and the keypad, and key presses return through the callbacks of the same sign-in
 * object. Its count of refusals drives the shake, and one flag switches off the digit, delete and
 * fingerprint keys together.
 */
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { PinDots, PinKeypad } from "../parts/PinKeypad.tsx";
import { Shake } from "../parts/Shake.tsx";
import type { PinScale } from "./startupLayout.ts";
import type { usePinSignIn } from "./usePinSignIn.ts";

const TONE_COLORS = { success: "success", muted: "ink3", danger: "danger" } as const;

/** The dots, the status line and the keys. */
export function PinEntry({ signIn, scale }: { signIn: ReturnType<typeof usePinSignIn>; scale: PinScale }) {
  const { digits, status, biometricKey } = signIn;
  // This is false when the key should not show, and the keypad then puts an empty cell in its
  // place.
  const biometrics = biometricKey.visible && (
    <Pressable
      accessibilityLabel={biometricKey.label}
      disabled={biometricKey.disabled || signIn.keysDisabled}
      onPress={signIn.submitBiometrics}
    >
      {biometricKey.checking ? (
        <Spinner color="accent" />
      ) : (
        <Icon name="fingerprint" size={30} color="brandTx" />
      )}
    </Pressable>
  );

  // The keypad's own dots are turned off because they are drawn here, where the shake moves them
  // alone and the status fits in between. Two lines are reserved for that status, so a short text
  // does not shift the keys.
  return (
    <Stack align="center" gap={scale.keyGap} style={{ width: "100%" }}>
      <Shake count={signIn.refusals}>
        <PinDots filled={digits.length} error={signIn.hasError} size={scale.dotSize} gap={scale.dotGap} />
      </Shake>
      <Text
        role="status"
        size={13}
        weight={600}
        align="center"
        color={TONE_COLORS[status.tone]}
        style={{ minHeight: "2lh" }}
      >
        {status.text}
      </Text>
      <div style={{ width: "100%", maxWidth: scale.keypadWidth }}>
        <PinKeypad
          value={digits}
          onChange={signIn.changeDigits}
          onComplete={signIn.submitPin}
          disabled={signIn.keysDisabled}
          showDots={false}
          keyHeight={scale.keyHeight}
          keyGap={scale.keyGap}
          keyFont={scale.keyFont}
          keyRadius={scale.keyRadius}
          deleteIcon="backspace"
          extraKey={biometrics}
        />
      </div>
    </Stack>
  );
}
