/*
 * Shows the offline notice and fits the screens around it. Both components read the same
 * connectivity value and put it on their element as data-offline, while the notice itself stays
 * mounted in either state.
 */
import type { ReactNode } from "react";
import { useConnectivity } from "#src/ui/connectivity/ConnectivityProvider.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import styles from "./OfflineBanner.module.css";

export function OfflineBanner() {
  return (
    <div role="status" className={styles.banner} data-offline={useConnectivity()}>
      <span className={styles.dot} />
      <Text size={13} weight={700}>
        Sin internet
      </Text>
      <Text size={13} weight={500} className={styles.reassurance}>
        · Tolmar sigue operando
      </Text>
    </div>
  );
}

/** A restaurant may be offline for a whole shift, so the screens make room rather than lose their titles. */
export function ClearOfBanner({ children }: { children: ReactNode }) {
  const offline = useConnectivity();
  // React writes false on a data attribute as the text "false", so styles must compare the value,
  // not test for its presence.
  return (
    <main className={styles.screens} data-offline={offline}>
      <Settling awaited layout={String(offline)} style={{ display: "contents" }}>
        {children}
      </Settling>
    </main>
  );
}
