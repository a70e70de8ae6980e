/*
 * Shows the wait while prepareDevice pairs this device, or the reason why that failed. It starts
 * nothing itself except a retry. Having neither a footer action nor onBack, it gets no back button
 * from StepFrame.
 */
import { Card } from "#src/ui/display/Card.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { ErrorPanel } from "#src/ui/display/StatePanel.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { StepFrame } from "./StepFrame.tsx";
import { retryPairing } from "./signUpSteps.ts";
import type { Onboarding } from "./useOnboarding.ts";

export function PairingStep({ onboarding }: { onboarding: Onboarding }) {
  // Null means the work is still running. prepareDevice resets it to null when it starts, so a
  // retry brings the spinner back; canRetry is false when the API address could not be read, and
  // then no retry is offered.
  const failure = onboarding.draft.pairingFailure;
  return (
    <StepFrame onboarding={onboarding} title="Preparando tu restaurante…">
      <Card>
        {failure ? (
          <ErrorPanel
            compact
            title="No pudimos preparar el equipo"
            message={failure.message}
            onRetry={failure.canRetry ? () => retryPairing(onboarding) : undefined}
          />
        ) : (
          <Stack align="center" padding={16} role="status">
            <Spinner size={32} color="accent" />
            <Text color="ink2">Creando tu sucursal Matriz…</Text>
            <Text color="ink2">Preparando tu punto de venta…</Text>
            <Text color="ink2">Descargando tu menú y mesas…</Text>
          </Stack>
        )}
      </Card>
    </StepFrame>
  );
}
