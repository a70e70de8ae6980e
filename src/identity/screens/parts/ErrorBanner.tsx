import { Notice } from "#src/ui/display/Notice.tsx";

/** It stands below its form, out of sight on a short window, so it brings itself into view. */
export function ErrorBanner({ message }: { message: string | null }) {
  if (!message) return null;
  return (
    <div key={message} ref={bringIntoView} style={{ scrollMargin: 16 }}>
      <Notice tone="danger">{message}</Notice>
    </div>
  );
}

function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: "nearest" });
}
