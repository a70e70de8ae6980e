import { RevealedCode } from "#src/identity/screens/admin/RevealedCode.tsx";
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";

/** A PIN or a pairing code for one employee. */
export interface Reveal {
  title: string;
  name: string;
  value: string;
  body: string;
}

/** Its value is shown only once, so a stray tap beside it doesn't close it. */
export function RevealSheet({ title, name, value, body, onClose }: Reveal & { onClose(): void }) {
  return (
    <AdaptiveSheet
      title={title}
      subtitle={name}
      maxWidth={420}
      dismissable={false}
      footer={<Button full label="Listo" onPress={onClose} />}
      onClose={onClose}
    >
      <RevealedCode code={value} />
      <Muted size={13.5}>{body}</Muted>
    </AdaptiveSheet>
  );
}
