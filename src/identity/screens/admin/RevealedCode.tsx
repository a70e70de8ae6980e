import { Card } from "#src/ui/display/Card.tsx";
import { Mono, Muted } from "#src/ui/display/Text.tsx";

interface RevealedCodeProps {
  caption?: string;
  code: string;
  note?: string;
}

/** A PIN or a pairing code, large enough to be copied onto another device. */
export function RevealedCode({ caption, code, note }: RevealedCodeProps) {
  return (
    <Card tone="accent" gap={4} role="status">
      {caption && <Muted align="center">{caption}</Muted>}
      <Mono selectable size={36} weight={800} color="ink1" align="center" style={{ letterSpacing: 4 }}>
        {code}
      </Mono>
      {note && <Muted align="center">{note}</Muted>}
    </Card>
  );
}
