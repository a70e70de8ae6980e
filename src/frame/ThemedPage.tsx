import type { ReactNode } from "react";
import { ScreenErrorBoundary } from "#src/identity/screens/ScreenErrorBoundary.tsx";
import { DialogHost } from "#src/ui/overlays/DialogHost.tsx";
import { ThemeProvider } from "#src/ui/theme/ThemeProvider.tsx";
import { useAppFonts } from "#src/ui/theme/useAppFonts.ts";
import { StatusBar } from "./stack/StatusBar.tsx";

/** What every page needs: fonts, theme, dialogs, and a last resort against a blank window. */
export function ThemedPage({ children }: { children: ReactNode }) {
  const [fontsLoaded, fontError] = useAppFonts();
  if (!fontsLoaded && !fontError) return null;
  return (
    <ThemeProvider>
      <StatusBar />
      <ScreenErrorBoundary fatal>{children}</ScreenErrorBoundary>
      <DialogHost />
    </ThemeProvider>
  );
}
