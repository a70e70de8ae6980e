/** A mouse's double click is what the system says it is. A finger's is looser, and measured here. */
const FINGER = { withinMs: 500, withinPx: 40 };

interface Tap {
  x: number;
  y: number;
  at: number;
  control: Element | null;
  name: string | null | undefined;
  /** Where the control was. A tap beside it is meant for its neighbour: two quick ticks go to two rows. */
  box: DOMRect | undefined;
  /** It has shown that it was at work, as a button does that saves or prints. */
  hasWorked: boolean;
}

/**
 * The screen answers a tap before the finger is down again, so a double tap's second half would press
 * whatever has appeared in that place: the dish beneath a sheet, or the next step of a ticket. It counts
 * only where the first one's control is still there and still says the same, as a product or a key does. What a
 * button has done meanwhile is not done again: a second receipt, or a form that complains of being empty.
 */
export function ignoreStrayTaps(): void {
  let first: Tap | null = null;
  const work = new MutationObserver(() => {
    if (first?.control?.matches(":disabled[aria-busy]")) first.hasWorked = true;
  });

  function judge(event: MouseEvent): void {
    // A key, and not a pointer, pressed the control.
    if (event.detail === 0) return;
    if (first && continues(first, event) && hasGivenWay(first)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (event.type === "click") {
      const { clientX: x, clientY: y, timeStamp: at } = event;
      first = { x, y, at, ...controlAt(x, y), hasWorked: false };
      work.disconnect();
      if (first.control) work.observe(first.control, { attributeFilter: ["aria-busy"] });
    }
  }

  // The button going down would already take the focus from a sheet's field.
  window.addEventListener("mousedown", judge, { capture: true });
  window.addEventListener("click", judge, { capture: true });
}

function continues(first: Tap, event: MouseEvent): boolean {
  if (!first.box || !isWithin(first.box, event)) return false;
  if (event.detail > 1) return true;
  return (
    event instanceof PointerEvent &&
    event.pointerType !== "mouse" &&
    event.timeStamp - first.at < FINGER.withinMs &&
    Math.hypot(event.clientX - first.x, event.clientY - first.y) < FINGER.withinPx
  );
}

function isWithin({ left, right, top, bottom }: DOMRect, { clientX: x, clientY: y }: MouseEvent): boolean {
  return x >= left && x <= right && y >= top && y <= bottom;
}

function hasGivenWay({ x, y, control, name, hasWorked }: Tap): boolean {
  const now = controlAt(x, y);
  return hasWorked || now.control !== control || now.name !== name;
}

function controlAt(x: number, y: number): Pick<Tap, "control" | "name" | "box"> {
  const element = document.elementFromPoint(x, y);
  const button = element?.closest("button");
  const control = button ?? element;
  const name = button?.getAttribute("aria-label") ?? button?.textContent;
  return { control, name, box: control?.getBoundingClientRect() };
}
