/*
 * Gives the sign-up steps their common frame: a header with an optional back button and step bar,
 * the title, the step's content, the error banner and an optional footer button. Busy state and
 * error come from the shared onboarding object, so a step doesn't have to show them itself.
 */
import type { ReactNode } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { ErrorBanner } from "#src/ui/display/ErrorBanner.tsx";
import { LogoMark } from "#src/ui/display/LogoMark.tsx";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Row, Spacer, Stack } from "#src/ui/layout/Stack.tsx";
import styles from "./StepFrame.module.css";
import type { Onboarding } from "./useOnboarding.ts";

const STEP_NUMBERS = [1, 2, 3, 4];

type StepFrameProps = {
  onboarding: Onboarding;
  /** Its place in the step bar; without one there is no bar. */
  number?: number;
  title: string;
  subtitle?: string;
  /** The footer button. A step that has one can be gone back from. */
  action?: { label: string; onPress(): unknown };
  onBack?(): unknown;
  children: ReactNode;
};

export function StepFrame({ onboarding, number, title, subtitle, action, onBack, children }: StepFrameProps) {
  // A step's own onBack wins; otherwise a footer action brings the shared goBack with it. CodeStep
  // passes an action and so gets goBack, while PairingStep passes neither and shows no button.
  const goBack = onBack ?? (action && onboarding.goBack);
  const header = (
    <Row gap={10} style={{ minHeight: 40 }}>
      {goBack && <IconButton icon="back" variant="outline" accessibilityLabel="Regresar" onPress={goBack} />}
      <LogoMark size={32} marginBottom={0} />
      <Display size={20}>Tolmar</Display>
      <Spacer />
      {number && <StepBar number={number} />}
    </Row>
  );
  // The spread supplies label and onPress, and busy follows the shared request.
  const footer = action && <Button full size="lg" busy={onboarding.busy} {...action} />;

  return (
    <Screen maxWidth={560} header={header} footer={footer}>
      <Stack gap={4}>
        <Display as="h1" size={28}>
          {title}
        </Display>
        {subtitle && <Text color="ink2">{subtitle}</Text>}
      </Stack>
      {children}
      <ErrorBanner message={onboarding.error} />
    </Screen>
  );
}

/**
 * With number 2, segments 1 and 2 are marked as reached and the caption reads "Paso 2 de 4". The
 * total comes from STEP_NUMBERS, so both change together.
 */
function StepBar({ number }: { number: number }) {
  return (
    <Stack align="end" gap={4}>
      <Row gap={4}>
        {STEP_NUMBERS.map((step) => (
          <span key={step} className={styles.segment} data-reached={step <= number} />
        ))}
      </Row>
      <Muted size={11} weight={600}>
        Paso {number} de {STEP_NUMBERS.length}
      </Muted>
    </Stack>
  );
}
