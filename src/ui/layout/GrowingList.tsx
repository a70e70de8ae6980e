import { type ReactNode, useCallback, useState } from "react";

/** More than a large window shows at once. */
const STEP = 60;
const AHEAD_OF_SCROLL = "800px";

interface GrowingListProps<Item> {
  items: readonly Item[];
  children(item: Item): ReactNode;
}

/**
 * The children of a scrolling grid: the first items, and more each time the scroll nears the last one.
 * Hundreds of cards that nobody has scrolled to would slow down every tap on the first few.
 */
export function GrowingList<Item>({ items, children: renderItem }: GrowingListProps<Item>) {
  const [count, setCount] = useState(STEP);

  const watchEnd = useCallback((end: HTMLElement) => {
    const observer = new IntersectionObserver(
      (entries) => entries.some((entry) => entry.isIntersecting) && setCount((last) => last + STEP),
      { scrollMargin: AHEAD_OF_SCROLL },
    );
    observer.observe(end);
    return () => observer.disconnect();
  }, []);

  return (
    <>
      {items.slice(0, count).map((item) => renderItem(item))}
      {/* The key has each new end watched afresh, also when it is in view from the start. */}
      {count < items.length && <span key={count} ref={watchEnd} />}
    </>
  );
}
