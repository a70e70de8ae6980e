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

function glide(card: HTMLElement, from: Place, to: Place): void {
  card.animate({ translate: [`${from.left - to.left}px ${from.top - to.top}px`, "0 0"] }, MOTION);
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
