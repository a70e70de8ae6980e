import { useEffect, useState } from "react";

const STILL_MS = 2000;

/**
 * `latest`, once nobody has pressed anything for a moment: for what moves the screen without being asked to, which
 * would put another control under a finger that is on its way.
 */
export function useOnceStill(latest: boolean): boolean {
  const [value, setValue] = useState(latest);
  useEffect(() => {
    if (value === latest) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const waitAnew = () => {
      clearTimeout(timer);
      timer = setTimeout(() => setValue(latest), STILL_MS);
    };
    waitAnew();
    // Captured at the window, so that presses in sheets are seen too.
    window.addEventListener("pointerdown", waitAnew, { capture: true });
    return () => {
      window.removeEventListener("pointerdown", waitAnew, { capture: true });
      clearTimeout(timer);
    };
  }, [value, latest]);
  return value;
}
