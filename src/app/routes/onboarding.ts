/*
 * Republishes the identity area's onboarding screen as the route's default export.
 */
import { OnboardingScreen } from "#src/identity/screens/onboarding/OnboardingScreen.tsx";

export default OnboardingScreen;
