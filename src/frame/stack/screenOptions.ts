/*
 * Holds the animation of particular routes and turns platform and theme tokens into plain option
 * objects. The stack looks in the route table first and falls back on the default animation from
 * the options; the status bar takes its background and its dark flag from the navigation theme.
 */
import type { RoutePath } from "#src/ui/navigation/routes.ts";
import type { ThemeMode, ThemeTokens } from "#src/ui/theme/tokens.ts";

export type ScreenAnimation = "slide_from_right" | "ios_from_right" | "slide_from_bottom" | "fade";

/**
 * A route that isn't listed gets the platform's default: "/order" rises from the bottom, while
 * "/admin-cash" slides in from the right.
 */
export const SCREEN_ANIMATIONS: Partial<Record<RoutePath, ScreenAnimation>> = {
  "/welcome": "fade",
  "/device-claim": "slide_from_bottom",
  "/onboarding": "slide_from_bottom",
  "/change-pin": "slide_from_bottom",
  "/cash-gate": "slide_from_bottom",
  "/order": "slide_from_bottom",
  "/charge": "slide_from_bottom",
};

export function createDarvoStackScreenOptions({
  platform,
  tokens,
}: {
  platform: string;
  tokens: ThemeTokens;
}) {
  // Any platform other than "android" gets "slide_from_right".
  const animation: ScreenAnimation = platform === "android" ? "ios_from_right" : "slide_from_right";
  return {
    headerShown: false,
    contentStyle: { backgroundColor: tokens.bgApp },
    animation,
    animationTypeForReplace: "push",
    freezeOnBlur: false,
    navigationBarColor: tokens.bgApp,
    statusBarBackgroundColor: tokens.bgApp,
  };
}

export function createDarvoNavigationTheme(mode: ThemeMode, tokens: ThemeTokens) {
  return {
    dark: mode === "dark",
    colors: {
      primary: tokens.accent,
      background: tokens.bgApp,
      card: tokens.bgApp,
      text: tokens.ink1,
      border: tokens.lineSoft,
      notification: tokens.accent,
    },
    fonts: {
      regular: { fontFamily: "sans-serif", fontWeight: "normal" },
      medium: { fontFamily: "sans-serif-medium", fontWeight: "normal" },
      bold: { fontFamily: "sans-serif", fontWeight: "600" },
      heavy: { fontFamily: "sans-serif", fontWeight: "700" },
    },
  };
}
