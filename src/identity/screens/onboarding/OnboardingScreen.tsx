/*
 * Holds the sign-up's shared state and renders the one step that the draft names. Steps don't
 * navigate among themselves: they change draft.step, and the next render swaps the component.
 */
import type { ComponentType } from "react";
import type { OnboardingStep } from "../../rules/setup/onboarding.ts";
import { AccountStep } from "./AccountStep.tsx";
import { CodeStep } from "./CodeStep.tsx";
import { DoneStep } from "./DoneStep.tsx";
import { PairingStep } from "./PairingStep.tsx";
import { PinStep } from "./PinStep.tsx";
import { RestaurantStep } from "./RestaurantStep.tsx";
import { type Onboarding, useOnboarding } from "./useOnboarding.ts";

/**
 * The Record type makes a step without a component fail to compile.
 */
const STEPS: Record<OnboardingStep, ComponentType<{ onboarding: Onboarding }>> = {
  account: AccountStep,
  code: CodeStep,
  restaurant: RestaurantStep,
  pairing: PairingStep,
  pin: PinStep,
  done: DoneStep,
};

/** Signs a new owner up and leaves this device paired with his restaurant. */
export function OnboardingScreen() {
  const onboarding = useOnboarding();
  // A different component unmounts the previous step with its local state, so what must outlast a
  // step belongs in the draft.
  const Step = STEPS[onboarding.draft.step];
  return <Step onboarding={onboarding} />;
}
