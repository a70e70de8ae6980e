/*
 * Lets content choose its width by where it is shown. A context flag, false unless a provider sits
 * above, marks content placed in a pane, and the width hook combines that flag with the tablet
 * breakpoint.
 */
import { type CSSProperties, createContext, type ReactNode, use } from "react";
import { TABLET_CONTENT_MAX_WIDTH } from "./metrics.ts";
import { useIsTablet } from "./viewport.ts";

const EmbeddedContext = createContext(false);

/** Marks an admin module as shown in a pane of another screen. */
export function EmbeddedModuleProvider({ children }: { children: ReactNode }) {
  return <EmbeddedContext value={true}>{children}</EmbeddedContext>;
}

export function useIsEmbeddedModule(): boolean {
  return use(EmbeddedContext);
}

export function useModuleWidthStyle(maxWidth = TABLET_CONTENT_MAX_WIDTH): CSSProperties {
  const embedded = useIsEmbeddedModule();
  const tablet = useIsTablet();
  // The cap applies only on a tablet outside a pane; elsewhere the empty style leaves the width
  // alone.
  return tablet && !embedded ? { width: "100%", maxWidth, marginInline: "auto" } : {};
}
