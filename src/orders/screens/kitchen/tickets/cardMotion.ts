type Place = { left: number; top: number; width: number };

export type CardPlaces = ReadonlyMap<HTMLElement, Place>;

const MOTION = { duration: 340, easing: "ease-out" };

const LEAVING: Keyframe[] = [
  { opacity: 1, transform: "none" },
  { opacity: 0, offset: 0.55 },
  { opacity: 0, transform: "translateX(64px) scale(0.96)" },
];

export function measureCards(cards: Iterable<HTMLElement>): CardPlaces {
  return new Map(
    [...cards].map((card) => [card, { left: card.offsetLeft, top: card.offsetTop, width: card.offsetWidth }]),
  );
}

/** When cards have gone, they fade where they stood and the others glide, so the eye can follow its ticket. */
export function animateCardChanges(board: HTMLElement, before: CardPlaces, after: CardPlaces): void {
  const someLeft = [...before.keys()].some((card) => !after.has(card));
  if (!someLeft || matchMedia("(prefers-reduced-motion)").matches) return;
  for (const [card, from] of before) {
    const to = after.get(card);
    if (to) glide(card, from, to);
    else fadeOut(board, card, from);
  }
}

const nextFrames = new WeakMap<HTMLElement, number>();

/** Moved frame by frame: Chromium can leave an animated card hidden when the screen that covered it goes away. */
function glide(card: HTMLElement, from: Place, to: Place): void {
  const [x, y] = [from.left - to.left, from.top - to.top];
  const start = performance.now();
  const move = () => {
    const rest = Math.max(0, 1 - (performance.now() - start) / MOTION.duration) ** 2;
    card.style.translate = rest > 0 ? `${x * rest}px ${y * rest}px` : "";
    if (rest > 0) nextFrames.set(card, requestAnimationFrame(move));
  };
  cancelAnimationFrame(nextFrames.get(card) ?? 0);
  move();
}

/** The card has already been taken off the page; a lifeless copy plays its exit. */
function fadeOut(board: HTMLElement, card: HTMLElement, { left, top, width }: Place): void {
  const ghost = document.createElement("div");
  ghost.append(...[...card.children].map((child) => child.cloneNode(true)));
  ghost.inert = true;
  ghost.ariaHidden = "true";
  Object.assign(ghost.style, {
    position: "absolute",
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
  });
  board.append(ghost);
  ghost.animate(LEAVING, { ...MOTION, fill: "forwards" }).onfinish = () => ghost.remove();
}
