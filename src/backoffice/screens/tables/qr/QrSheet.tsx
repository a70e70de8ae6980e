import type { ReactNode } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";

interface QrSheetProps {
  title: string;
  subtitle: string;
  notice: { text: string; tone: Tone };
  /** The ways to take the content away. */
  actions: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/** The notice stays with the buttons, in view however tall the content is. */
export function QrSheet({ notice, actions, ...sheet }: QrSheetProps) {
  const footer = (
    <>
      <Notice tone={notice.tone}>{notice.text}</Notice>
      <Row wrap fill>
        {actions}
        <Button variant="secondary" label="Cerrar" onPress={sheet.onClose} />
      </Row>
    </>
  );
  return <AdaptiveSheet icon="qr" maxWidth={560} footer={footer} {...sheet} />;
}
