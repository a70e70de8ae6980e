import { Notice } from "#src/ui/display/Notice.tsx";
import { InView } from "#src/ui/layout/InView.tsx";

/** It stands below its form, out of sight on a short window, so it brings itself into view. */
export function ErrorBanner({ message }: { message: string | null }) {
  if (!message) return null;
  return (
    <InView key={message}>
      <Notice tone="danger">{message}</Notice>
    </InView>
  );
}
