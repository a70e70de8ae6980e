import { type SyntheticEvent, useRef } from "react";

/**
 * Notices when somebody has begun to fill in a sheet, so that a tap beside it doesn't throw that away. A choice counts
 * only where there is something to submit; a search never does.
 */
export function useStartedForm(hasSubmit: boolean) {
  const used = useRef(new Set<Element>());

  function use({ target }: SyntheticEvent): void {
    const control = target instanceof Element && target.closest("input:not([type=search]), textarea, button");
    if (control) used.current.add(control);
  }

  return {
    handlers: { onInput: use, onClick: hasSubmit ? use : undefined },
    /** What has left the sheet, as a step that was finished, no longer counts. */
    isStarted: () => [...used.current].some((control) => control.isConnected),
  };
}
