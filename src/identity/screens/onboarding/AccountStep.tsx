/*
 * Draws the first step of the sign-up: name, email, password and the acceptance of the terms. The
 * values live in the onboarding draft; each input sends its edits to `update`, and the button
 * hands the whole onboarding object to `submitAccount`. The one piece of state kept here is
 * whether the password is readable.
 */
import { useState } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { describePasswordStrength, MIN_PASSWORD_LENGTH } from "../../rules/setup/password.ts";
import { WebsiteLink } from "../parts/WebsiteLink.tsx";
import styles from "./AccountStep.module.css";
import { StepFrame } from "./StepFrame.tsx";
import { submitAccount } from "./signUpSteps.ts";
import type { Onboarding } from "./useOnboarding.ts";

/**
 * Indexed by the password's score, so the order matters: 0 is "neutral" and 3 is "success". A
 * score beyond 3 would find no tone.
 */
const STRENGTH_TONES = ["neutral", "danger", "warning", "success"] as const;

/**
 * No input is judged here: the `maxLength` values only cap what can be typed, and the button does
 * not wait for a complete form. While `busy` is set all four inputs are disabled, so the draft
 * cannot be edited from here meanwhile.
 */
export function AccountStep({ onboarding }: { onboarding: Onboarding }) {
  const { draft, busy, update } = onboarding;

  return (
    <StepFrame
      onboarding={onboarding}
      number={1}
      title="Empecemos por tu cuenta"
      subtitle="Solo tu correo y una contraseña."
      action={{ label: "Continuar", onPress: () => submitAccount(onboarding) }}
    >
      <Card gap={16}>
        <TextField
          disabled={busy}
          autoFocus
          label="Nombre del dueño"
          placeholder="Tu nombre"
          autoCapitalize="words"
          maxLength={120}
          value={draft.ownerName}
          onChangeText={(ownerName) => update({ ownerName })}
        />
        <TextField
          disabled={busy}
          label="Correo"
          placeholder="tu@restaurante.mx"
          inputMode="email"
          autoCapitalize="none"
          maxLength={180}
          value={draft.email}
          onChangeText={(email) => update({ email })}
        />
        <PasswordField
          disabled={busy}
          value={draft.password}
          onChangeText={(password) => update({ password })}
        />
        <TermsCheckbox
          checked={draft.termsAccepted}
          disabled={busy}
          onChange={(termsAccepted) => update({ termsAccepted })}
        />
      </Card>
    </StepFrame>
  );
}

/**
 * Spread onto the `TextField` as it is, so these names have to stay the ones that the field
 * expects.
 */
type PasswordFieldProps = {
  value: string;
  disabled: boolean;
  onChangeText(text: string): void;
};

/**
 * The strength is worked out from the current value at each render, so it cannot lag behind the
 * text. It only informs: a weak password is still passed on to the draft.
 */
function PasswordField(field: PasswordFieldProps) {
  const [shown, setShown] = useState(false);
  const { score, label } = describePasswordStrength(field.value);
  // Names what a press will do, not the present state: "Mostrar" while the password is hidden.
  const toggleLabel = shown ? "Ocultar" : "Mostrar";
  // A score of 2 lights the bars 1 and 2, leaves 3 dark and colors them with the tone "warning".
  // An empty label draws no text at all. `autoComplete="new-password"` tells the browser that a
  // new password is being chosen, not a saved one asked for.
  return (
    <Stack gap={8} className={styles.password}>
      <TextField
        {...field}
        label="Contraseña"
        placeholder="Crea una contraseña"
        type={shown ? "text" : "password"}
        autoComplete="new-password"
        autoCapitalize="none"
      />
      <Button
        variant="link"
        size="sm"
        className={styles.toggle}
        label={toggleLabel}
        accessibilityLabel={`${toggleLabel} contraseña`}
        disabled={field.disabled}
        onPress={() => setShown(!shown)}
      />
      <Stack gap={4} data-tone={STRENGTH_TONES[score]}>
        <Row equal gap={6}>
          {[1, 2, 3].map((bar) => (
            <span key={bar} className={styles.bar} data-lit={bar <= score} />
          ))}
        </Row>
        {label && (
          <Text size={12} weight={700} color="var(--tone-text)">
            {label}
          </Text>
        )}
        <Muted>Mínimo {MIN_PASSWORD_LENGTH} caracteres, con al menos una letra y un número.</Muted>
      </Stack>
    </Stack>
  );
}

/**
 * `onChange` is kept out of the spread because the input reports an event and the caller wants a
 * boolean. The box is controlled: the tick stays only once the draft has taken the new value and
 * come back as `checked`.
 */
function TermsCheckbox({
  onChange,
  ...state
}: {
  checked: boolean;
  disabled: boolean;
  onChange(checked: boolean): void;
}) {
  // The text sits inside the label, so pressing the words ticks the box too. The explicit `{" "}`
  // keeps the space at the line's end, which JSX would otherwise drop.
  return (
    <label className={styles.terms}>
      <input type="checkbox" {...state} onChange={(event) => onChange(event.target.checked)} />
      <Text size={13} color="ink2">
        Acepto los <WebsiteLink path="/legal/terminos" label="Términos y Condiciones" /> y el{" "}
        <WebsiteLink path="/legal/privacidad" label="Aviso de Privacidad" /> de Tolmar
      </Text>
    </label>
  );
}
