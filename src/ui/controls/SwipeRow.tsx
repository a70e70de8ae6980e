/*
 * Shows a row whose actions are uncovered by dragging it sideways or by pressing the button at its
 * end. The hook follows the pointer from press through move to release and keeps only the gesture
 * and the current drag distance. Which row is open belongs to the list, so the hook proposes
 * changes through onOpenChange and reads the answer from openId. The geometry module decides what
 * counts as a swipe, how far the row moves and where it settles.
 */
import { type PointerEvent, type ReactNode, useRef, useState } from "react";
import { IconButton } from "./IconButton.tsx";
import { Pressable } from "./Pressable.tsx";
import styles from "./SwipeRow.module.css";
import {
  getNextOpenSwipeRowId,
  getSwipeActionTarget,
  getSwipeDragTranslation,
  isSwipe,
  SWIPE_ACTION_WIDTH,
  shouldRenderSwipeActions,
} from "./swipeActionGeometry.ts";

interface SwipeAction {
  label: string;
  tone: "warning" | "danger";
  onPress(): unknown;
}

interface SwipeRowProps {
  id: string;
  /** Names the row for those who open its actions with the button. */
  label: string;
  /** At most one row of a list is open; the list keeps its id. */
  openId: string | null;
  onOpenChange(id: string | null): void;
  actions: readonly SwipeAction[];
  disabled?: boolean;
  children: ReactNode;
}

/**
 * Kept in a ref, since it changes with each move and is not needed for drawing.
 */
interface Gesture {
  startX: number;
  startY: number;
  lastX: number;
  lastTime: number;
  speed: number;
}

function useSwipe({ id, openId, onOpenChange, disabled }: SwipeRowProps) {
  const open = openId === id && !disabled;
  const gesture = useRef<Gesture | null>(null);
  // Null means no swipe is under way, which differs from 0, a drag back at its starting point.
  const [dx, setDx] = useState<number | null>(null);

  function onPointerDown({ clientX, clientY, timeStamp }: PointerEvent): void {
    if (disabled) return;
    gesture.current = { startX: clientX, startY: clientY, lastX: clientX, lastTime: timeStamp, speed: 0 };
  }

  function onPointerMove({
    clientX,
    clientY,
    timeStamp,
    buttons,
    currentTarget,
    pointerId,
  }: PointerEvent): void {
    const last = gesture.current;
    // Skips moves without a press, such as a mouse hovering over the row.
    if (!last || buttons === 0) return;
    if (dx === null) {
      // Until the movement counts as a swipe nothing is recorded, so taps and vertical scrolling
      // stay unaffected.
      if (!isSwipe(clientX - last.startX, clientY - last.startY)) return;
      // Capturing the pointer also keeps the release from pressing the row.
      currentTarget.setPointerCapture(pointerId);
      // Closes whichever other row is open as soon as this drag begins; a row that is itself open
      // stays so, because its offset starts from there.
      if (!open) onOpenChange(null);
    }
    // Pixels per millisecond, negative to the left: from 200 to 180 in 10 ms gives -2. The floor
    // of 1 avoids dividing by zero when two events share a timestamp.
    const speed = (clientX - last.lastX) / Math.max(1, timeStamp - last.lastTime);
    gesture.current = { ...last, lastX: clientX, lastTime: timeStamp, speed };
    setDx(clientX - last.startX);
  }

  function release(): void {
    const speed = gesture.current?.speed ?? 0;
    gesture.current = null;
    // A press that never became a swipe ends here, so a plain tap does not change which row is
    // open.
    if (dx === null) return;
    setDx(null);
    onOpenChange(getNextOpenSwipeRowId(id, getSwipeActionTarget({ dx, speed, open, disabled })));
  }

  return {
    open,
    dragging: dx !== null,
    offset: getSwipeDragTranslation({ dx: dx ?? 0, open, disabled }),
    handlers: { onPointerDown, onPointerMove, onPointerUp: release, onPointerCancel: release },
  };
}

/** A row that slides left to show its actions. A button at its end does the same for mouse and keyboard. */
export function SwipeRow(props: SwipeRowProps) {
  const { id, label, onOpenChange, actions, disabled, children } = props;
  const { open, dragging, offset, handlers } = useSwipe(props);
  // The actions are inert while the row is closed, which keeps the covered buttons out of reach of
  // keyboard focus and presses.
  return (
    <div className={styles.row} data-dragging={dragging || undefined}>
      <div className={styles.front} style={{ translate: offset }} {...handlers}>
        <div className={styles.content}>{children}</div>
        <IconButton
          icon="more"
          variant="ghost"
          accessibilityLabel={`Acciones de ${label}`}
          disabled={disabled}
          onPress={() => onOpenChange(open ? null : id)}
        />
      </div>
      {shouldRenderSwipeActions(disabled) && (
        <div className={styles.actions} style={{ width: SWIPE_ACTION_WIDTH }} inert={!open}>
          {actions.map((action) => (
            <Pressable
              key={action.label}
              className={styles[action.tone]}
              onPress={() => {
                // Closes the row before the action runs, so it does not stay open behind whatever
                // the action brings up.
                onOpenChange(null);
                action.onPress();
              }}
            >
              {action.label}
            </Pressable>
          ))}
        </div>
      )}
    </div>
  );
}
