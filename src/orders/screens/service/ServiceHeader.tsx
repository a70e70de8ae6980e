/*
 * Lays out the top of the service screens: title, hub tabs, the caller's controls on the right and
 * the current notice, with the screen's own content below. It keeps no state. Dismissing the
 * notice only calls `showNotice(null)`, and the caller has to pass the cleared notice back.
 */
import type { ReactNode } from "react";
import { HubTabs } from "#src/identity/screens/hubs/HubTabs.tsx";
import type { ActionNotice } from "#src/lib/actionNotice.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import styles from "./ServiceHeader.module.css";
import type { ShowNotice } from "./useRowAction.ts";

interface ServiceHeaderProps {
  active: "tables" | "pedidos";
  right: ReactNode;
  notice: ActionNotice | null;
  showNotice: ShowNotice;
  children?: ReactNode;
}

/**
 * `Notice` is rendered even when there is none to show; it then gets no tone and no content.
 */
export function ServiceHeader({ active, right, notice, showNotice, children }: ServiceHeaderProps) {
  return (
    <>
      <div className={styles.top}>
        <ScreenHeader title="Servicio" />
        <div className={styles.tabs}>
          <HubTabs hub="servicio" active={active} />
        </div>
        <Row className={styles.right}>{right}</Row>
        <div className={styles.notice}>
          <Notice tone={notice?.tone} onDismiss={() => showNotice(null)}>
            {notice?.text}
          </Notice>
        </div>
      </div>
      {children}
    </>
  );
}
