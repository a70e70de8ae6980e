import { clearCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { clearCurrentLocalSession } from "#src/store/session/localSession.ts";
import { router } from "#src/ui/navigation/router.ts";

/** Signs the employee out and leaves none of his screens to go back to. */
export function lockToPinScreen(): void {
  clearCurrentLocalSession();
  clearCurrentBackendSession();
  goToPinScreen();
}

export function goToPinScreen(): void {
  router.replace("/");
}
