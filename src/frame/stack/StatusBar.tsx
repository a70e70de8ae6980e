import { useTheme } from "#src/ui/theme/ThemeProvider.tsx";
import { createDarvoNavigationTheme } from "./screenOptions.ts";

/** Colours whatever the browser draws around and inside the page: status bar, scroll bars, pickers. */
export function StatusBar() {
  const { mode, t } = useTheme();
  const { dark, colors } = createDarvoNavigationTheme(mode, t);
  return (
    <>
      <meta name="theme-color" content={colors.background} />
      <meta name="color-scheme" content={dark ? "dark" : "light"} />
    </>
  );
}
