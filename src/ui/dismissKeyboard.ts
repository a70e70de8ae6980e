/** An on-screen keyboard goes away when its field loses the focus. */
export function dismissKeyboard(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
