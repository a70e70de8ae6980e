import { InView } from "../layout/InView.tsx";
import { Notice } from "./Notice.tsx";

/** A form's failure. It may stand beyond the fold, so it brings itself into view. */
export function ErrorBanner({ message }: { message?: string | null }) {
  if (!message) return null;
  return (
    <InView key={message}>
      <Notice tone="danger">{message}</Notice>
    </InView>
  );
}
