/** Keeps the keyboard with whoever types, and lets a key count once. */
export function guardFocusAndEnter(): void {
  window.addEventListener("pointerdown", keepFocus, { capture: true });
  window.addEventListener("keydown", ignoreHeldEnter, { capture: true });
}

/** No mousedown tells of a disabled button, which would all the same take the focus from a PIN that is being typed. */
function keepFocus(event: PointerEvent): void {
  if (event.target instanceof Element && event.target.closest("button:disabled")) event.preventDefault();
}

/** Enter presses a button as long as it is held, and then whatever has the focus once that one's sheet has closed. */
function ignoreHeldEnter(event: KeyboardEvent): void {
  if (event.key !== "Enter" || !event.repeat || event.target instanceof HTMLTextAreaElement) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
