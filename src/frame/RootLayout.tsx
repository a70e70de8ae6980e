/*
 * Assembles the staff's application from its providers, the route guard, the screen stack and the
 * helpers that run beside them. The connectivity provider encloses both the banner and the wrapper
 * that makes room for it, so the two change together. The same route table goes to the stack and
 * to the preloader.
 */
import { useEffect } from "react";
import { AutoLockProvider } from "#src/identity/screens/autoLock/AutoLockProvider.tsx";
import { watchAccess } from "#src/identity/screens/signIn/watchAccess.ts";
import { BluetoothPrinterSetupPrompt } from "#src/printing/screens/bluetooth/BluetoothPrinterSetupPrompt.tsx";
import { useLanPrintAgent } from "#src/printing/screens/useLanPrintAgent.ts";
import { SyncOrchestrator } from "#src/sync/screens/SyncOrchestrator.tsx";
import { ConnectivityProvider } from "#src/ui/connectivity/ConnectivityProvider.tsx";
import { installDarvoGlobalErrorReporter } from "./errors/errorReporter.ts";
import { RouteGuard } from "./guard/RouteGuard.tsx";
import { ClearOfBanner, OfflineBanner } from "./OfflineBanner.tsx";
import { useResponsiveOrientationLock } from "./orientation.ts";
import { ScreenPreloader } from "./stack/ScreenPreloader.tsx";
import { ScreenStack } from "./stack/ScreenStack.tsx";
import type { RouteTable } from "./stack/screenCode.ts";
import { ThemedPage } from "./ThemedPage.tsx";

/** The staff's application. Its own effects start at once, while the fonts are still loading. */
export function RootLayout({ routes }: { routes: RouteTable }) {
  useResponsiveOrientationLock();
  // The braces drop the installer's boolean, since React takes an effect's return value for a
  // cleanup function.
  useEffect(() => {
    installDarvoGlobalErrorReporter();
  }, []);
  // Passed as the effect itself, so whatever watchAccess returns is what React uses as the cleanup
  // on unmounting.
  useEffect(watchAccess, []);
  useLanPrintAgent();

  return (
    <ThemedPage>
      <ConnectivityProvider>
        <AutoLockProvider>
          <RouteGuard />
          <SyncOrchestrator />
          <ClearOfBanner>
            <ScreenStack routes={routes} />
          </ClearOfBanner>
          <ScreenPreloader routes={routes} />
          <OfflineBanner />
          <BluetoothPrinterSetupPrompt />
        </AutoLockProvider>
      </ConnectivityProvider>
    </ThemedPage>
  );
}
