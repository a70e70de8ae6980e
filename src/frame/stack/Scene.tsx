import type { ReactNode } from "react";
import { cx } from "#src/ui/classNames.ts";
import { FocusContext, useIsFocused } from "#src/ui/navigation/screenHooks.ts";
import styles from "./Scene.module.css";
import type { ScreenAnimation } from "./screenOptions.ts";

interface SceneProps {
  current: boolean;
  animation?: ScreenAnimation;
  children: ReactNode;
}

/** Fills its parent. One that isn't current stays mounted, with its state, but unseen and out of reach. */
export function Scene({ current, animation, children }: SceneProps) {
  const focused = useIsFocused() && current;
  return (
    <div className={cx(styles.scene, !current && styles.covered)} data-animation={animation} inert={!current}>
      <FocusContext value={focused}>{children}</FocusContext>
    </div>
  );
}
