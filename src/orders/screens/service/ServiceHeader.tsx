import type { ReactNode } from "react";
import { HubTabs } from "#src/identity/screens/hubs/HubTabs.tsx";
import type { ActionNotice } from "#src/lib/actionNotice.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { ShowNotice } from "./useRowAction.ts";

interface ServiceHeaderProps {
  active: "tables" | "pedidos";
  right: ReactNode;
  notice: ActionNotice | null;
  showNotice: ShowNotice;
  /** Stands between the sub-tabs and the notice. */
  children?: ReactNode;
}

/** The same on both tabs, so that the sub-tabs stay in place when one is pressed. */
const RIGHT_HEIGHT = 44;

export function ServiceHeader({ active, right, notice, showNotice, children }: ServiceHeaderProps) {
  return (
    <>
      <ScreenHeader title="Servicio" right={<Row style={{ minHeight: RIGHT_HEIGHT }}>{right}</Row>} />
      <HubTabs hub="servicio" active={active} />
      {children}
      <Notice tone={notice?.tone} onDismiss={() => showNotice(null)}>
        {notice?.text}
      </Notice>
    </>
  );
}
