/*
 * Shows the second step of the sign-up, where the owner types the code that was mailed to him.
 * Typed text goes through normalizeAccountCode into the shared draft, and a complete code is sent
 * without a press on the footer button. That button stays as the way to send the same code again,
 * for instance after the network failed.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { ACCOUNT_CODE_LENGTH, formatResendWait, normalizeAccountCode } from "../../rules/setup/onboarding.ts";
import { normalizeCredentialEmail } from "../../rules/signIn/credentials.ts";
import { CodeBoxes } from "../parts/CodeBoxes.tsx";
import { StepFrame } from "./StepFrame.tsx";
import { resendCode, submitCode } from "./signUpSteps.ts";
import type { Onboarding } from "./useOnboarding.ts";

export function CodeStep({ onboarding }: { onboarding: Onboarding }) {
  const { draft, busy, update } = onboarding;
  // The wait starts at 60 seconds after a sending and useOnboarding counts it down; verifyAgain
  // sets it to 0, so an owner whose token expired can ask for a new code at once.
  const mustWait = busy || draft.resendWaitSeconds > 0;

  function type(text: string): void {
    const code = normalizeAccountCode(text);
    update({ code });
    // The code is handed over as an argument because the draft in this closure still holds the
    // text from before the update.
    if (code.length === ACCOUNT_CODE_LENGTH) void submitCode(onboarding, code);
  }

  return (
    <StepFrame
      onboarding={onboarding}
      number={2}
      title="Verifica tu correo"
      action={{ label: "Verificar código", onPress: () => submitCode(onboarding, draft.code) }}
    >
      <Notice tone="accent">{draft.notice}</Notice>
      <Card gap={16}>
        <Text as="p" color="ink2">
          Escribe el código de 6 dígitos que enviamos a{" "}
          <strong>{normalizeCredentialEmail(draft.email)}</strong>. Si no llega, revisa spam.
        </Text>
        <CodeBoxes
          numeric
          value={draft.code}
          length={ACCOUNT_CODE_LENGTH}
          boxesLabel="Capturar código de verificación"
          inputLabel={`Código de ${ACCOUNT_CODE_LENGTH} dígitos`}
          disabled={busy}
          onChangeText={type}
        />
        <Button
          variant="link"
          size="sm"
          style={{ alignSelf: "center" }}
          label={
            mustWait ? `Reenviar código en ${formatResendWait(draft.resendWaitSeconds)}` : "Reenviar código"
          }
          disabled={mustWait}
          onPress={() => resendCode(onboarding)}
        />
      </Card>
    </StepFrame>
  );
}
