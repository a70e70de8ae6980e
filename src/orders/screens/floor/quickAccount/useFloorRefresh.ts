import { useEffect, useRef } from "react";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";

interface FloorRefreshInput {
  onChanged(): void;
  menuOpen: boolean;
  isOccupied: boolean;
}

/** Has the floor drawn again after a change of the selected table's bill, once the bill itself has been drawn. */
export function useFloorRefresh({ onChanged, menuOpen, isOccupied }: FloorRefreshInput) {
  // One more product changes only the card of an occupied table, and the menu covers that until it closes.
  const isBehind = useRef(false);
  const refreshUnlessCovered = useStableCallback(() => {
    isBehind.current = menuOpen && isOccupied;
    if (!isBehind.current) onChanged();
  });
  useEffect(() => {
    if (!menuOpen && isBehind.current) refreshUnlessCovered();
  }, [menuOpen, refreshUnlessCovered]);

  return {
    afterProduct: () => afterPaint(refreshUnlessCovered),
    afterChange: () => afterPaint(onChanged),
  };
}

function afterPaint(task: () => void): void {
  requestAnimationFrame(() => setTimeout(task));
}
