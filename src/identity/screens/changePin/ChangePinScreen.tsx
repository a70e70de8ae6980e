/*
 * Draws the form that `useChangePin` drives: the hook keeps both PINs, the error and the busy
 * flag, and the screen hands edits and submits back to it. Submitting the first field moves on to
 * the second, and submitting the second saves. The way out without saving is `lockToPinScreen`,
 * not a route into the app.
 */
import { type ComponentProps, useRef } from "react";
import { PIN_LENGTH, PIN_LENGTH_LABEL } from "#src/store/rules/pin.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { ErrorBanner } from "#src/ui/display/ErrorBanner.tsx";
import { Display, SectionLabel, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { lockToPinScreen } from "../pinScreenNavigation.ts";
import styles from "./ChangePinScreen.module.css";
import { useChangePin } from "./useChangePin.ts";

/** Where an employee trades a temporary PIN for one of his own. */
export function ChangePinScreen() {
  const form = useChangePin();
  const confirmationField = useRef<HTMLInputElement>(null);

  // Both buttons are disabled during a save, so nobody can cancel here while the server may
  // already be changing the PIN. Two valid PINs that differ leave the save button enabled; the
  // mismatch is reported when it is pressed.
  const footer = (
    <>
      <Button
        full
        size="lg"
        icon="check"
        label="Guardar PIN"
        busy={form.saving}
        disabled={!form.canSave}
        onPress={form.save}
      />
      <Button full variant="ghost" label="Cancelar" disabled={form.saving} onPress={lockToPinScreen} />
    </>
  );

  // Submitting the confirmation field calls `form.save` without asking `canSave`, so `save` has to
  // check the PINs itself.
  return (
    <Screen centered maxWidth={520} footer={footer}>
      <Stack gap={6}>
        <SectionLabel as="p" color="brandTx" style={{ margin: 0 }}>
          Primer inicio de sesión
        </SectionLabel>
        <Display as="h1" size={30}>
          Define tu PIN
        </Display>
        <Text color="ink2">
          Tu PIN temporal debe cambiarse. Elige uno de {PIN_LENGTH_LABEL}, único en tu restaurante — será tu
          identidad al entrar en cualquier dispositivo.
        </Text>
      </Stack>
      <Card className={styles.fields} data-error={form.error !== null}>
        <PinField
          autoFocus
          label={`PIN nuevo (${PIN_LENGTH_LABEL})`}
          value={form.pin}
          disabled={form.saving}
          onChangeText={(text) => form.type("pin", text)}
          onSubmit={() => confirmationField.current?.focus()}
        />
        <PinField
          ref={confirmationField}
          label="Confirma el PIN"
          value={form.confirmation}
          disabled={form.saving}
          onChangeText={(text) => form.type("confirmation", text)}
          onSubmit={form.save}
        />
      </Card>
      <ErrorBanner message={form.error} />
    </Screen>
  );
}

/**
 * The caller's props are spread first, so the fixed ones after them win and no caller can unmask
 * the digits or lift the length limit. `ref` arrives among the props and is passed on with them,
 * which lets the first field focus the second.
 */
function PinField(props: ComponentProps<typeof TextField>) {
  return (
    <TextField
      {...props}
      large
      type="password"
      inputMode="numeric"
      maxLength={PIN_LENGTH}
      placeholder="• • • • • •"
    />
  );
}
