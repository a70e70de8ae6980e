/*
 * Turns a sideways drag into a row's position, between 0 (closed) and -144 (open). The functions
 * hold no state: the caller passes in the drag and whether the row was open when it began.
 */
import { clampNumber } from "#src/lib/numbers.ts";

export const SWIPE_ACTION_WIDTH = 144;

const DRAG_SLOP = 8;
const OPEN_DISTANCE = 36;
const CLOSE_DISTANCE = 24;
/** In pixels per millisecond. */
const FLICK_SPEED = 0.35;

interface Drag {
  dx: number;
  open: boolean;
  disabled?: boolean;
}

/** Whether a movement is a swipe rather than a tap or a scroll. */
export function isSwipe(dx: number, dy: number): boolean {
  return Math.abs(dx) > DRAG_SLOP && Math.abs(dx) > Math.abs(dy);
}

export function getSwipeDragTranslation({ dx, open, disabled }: Drag): number {
  // An open row starts from -144, so a `dx` of 30 puts it at -114; pulling further than either end
  // has no effect.
  return disabled ? 0 : clampNumber(-SWIPE_ACTION_WIDTH, dx + (open ? -SWIPE_ACTION_WIDTH : 0), 0);
}

/** Where a released row comes to rest. */
export function getSwipeActionTarget({ dx, speed, open, disabled }: Drag & { speed: number }): number {
  if (disabled) return 0;
  // Opening is tested first, so a row dragged to -40 opens even if it is released with a flick to
  // the right.
  if (dx < -OPEN_DISTANCE || speed < -FLICK_SPEED) return -SWIPE_ACTION_WIDTH;
  if (dx > CLOSE_DISTANCE || speed > FLICK_SPEED) return 0;
  return open ? -SWIPE_ACTION_WIDTH : 0;
}

export function getNextOpenSwipeRowId(rowId: string, target: number): string | null {
  return target === -SWIPE_ACTION_WIDTH ? rowId : null;
}

export function shouldRenderSwipeActions(disabled: boolean | undefined): boolean {
  return !disabled;
}

/** @public */
export function shouldCloseSwipeActionsOnRowPress(openRowId: string | null, rowId: string): boolean {
  return openRowId !== null && rowId.trim() !== "";
}
