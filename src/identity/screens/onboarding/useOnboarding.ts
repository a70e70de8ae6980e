import { useState } from "react";
import { dismissKeyboard } from "#src/ui/dismissKeyboard.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useHasLeft } from "#src/ui/hooks/useHasLeft.ts";
import { useInterval } from "#src/ui/hooks/useInterval.ts";
import { goBackOr, router } from "#src/ui/navigation/router.ts";
import { useBackGuard } from "#src/ui/navigation/screenHooks.ts";
import type { AccountForm, OnboardingStep } from "../../rules/setup/onboarding.ts";

/** The new owner's session, which lives only as long as this screen. */
export type NewOwner = { accessToken: string; branchId: string };

type Draft = AccountForm & {
  step: OnboardingStep;
  termsAcceptedAt: string | null;
  code: string;
  resendWaitSeconds: number;
  notice: string | null;
  verifiedAccountToken: string;
  restaurantName: string;
  tableCount: number;
  owner: NewOwner | null;
  pairingFailure: { message: string; canRetry: boolean } | null;
};

const EMPTY_DRAFT: Draft = {
  step: "account",
  ownerName: "",
  email: "",
  password: "",
  termsAccepted: false,
  termsAcceptedAt: null,
  code: "",
  resendWaitSeconds: 0,
  notice: null,
  verifiedAccountToken: "",
  restaurantName: "",
  tableCount: 6,
  owner: null,
  pairingFailure: null,
};

/** Once the restaurant exists there is no way back. */
const PREVIOUS_STEP: Partial<Record<OnboardingStep, OnboardingStep>> = {
  code: "account",
  restaurant: "code",
};

export type Onboarding = ReturnType<typeof useOnboarding>;

/** What the steps of the sign-up share: everything typed so far, the error banner and the one request in flight. */
export function useOnboarding() {
  const [draft, setDraft] = useState(EMPTY_DRAFT);
  const { busy, error, setError, run } = useAction();
  const hasLeft = useHasLeft();

  const countDown = () =>
    setDraft((last) => ({ ...last, resendWaitSeconds: Math.max(0, last.resendWaitSeconds - 1) }));
  useInterval(countDown, draft.resendWaitSeconds > 0 ? 1000 : null);

  /** Any edit, and any move to another step, clears the banner. */
  function update(changes: Partial<Draft>): void {
    setDraft((last) => ({ ...last, ...changes }));
    setError(null);
  }

  useBackGuard(draft.step !== "account", () => {
    const step = PREVIOUS_STEP[draft.step];
    if (step) update({ step });
  });

  return {
    draft,
    busy,
    hasLeft,
    error,
    setError,
    update,
    /** Runs one server call; what it throws goes to the banner. */
    request(call: () => Promise<void>): Promise<boolean> {
      dismissKeyboard();
      return run(call);
    },
    goBack(): void {
      const step = PREVIOUS_STEP[draft.step];
      if (step) update({ step });
      else goBackOr(router, "/welcome");
    },
  };
}
