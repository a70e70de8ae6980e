import type { ReactNode } from "react";

function reveal(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: "nearest" });
}

/** Scrolls its content into sight as it appears; a new `key` does so again. */
export function InView({ children }: { children: ReactNode }) {
  return (
    <div ref={reveal} style={{ scrollMargin: 12 }}>
      {children}
    </div>
  );
}
