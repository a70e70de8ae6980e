import { useLayoutEffect } from "react";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useLocalWorkspace } from "#src/store/workspace/useLocalWorkspace.ts";
import { topEntry } from "#src/ui/navigation/navigationState.ts";
import { navigation, router } from "#src/ui/navigation/router.ts";
import { usePushRegistration } from "../push/usePushRegistration.ts";
import { useNavigationState } from "../stack/useNavigationState.ts";
import styles from "./RouteGuard.module.css";
import { canOpenRoute, resolveGuardRedirect } from "./routeAccess.ts";

/** Leads away from a route that may not be shown, and covers the window until it has. */
export function RouteGuard() {
  const { status } = useLocalWorkspace();
  const entry = topEntry(useNavigationState());
  usePushRegistration(status === "ready");

  useLayoutEffect(() => {
    // Something else has navigated since this render, which will bring a decision of its own.
    if (topEntry(navigation.get()) !== entry) return;
    const redirect = resolveGuardRedirect(entry.path, status, getCurrentLocalSession()?.role);
    if (redirect) router.replace(redirect);
  }, [entry, status]);

  return canOpenRoute(entry.path, getCurrentLocalSession()?.role) ? null : <div className={styles.blocker} />;
}
