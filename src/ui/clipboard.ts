/**
 * Copies from within a tap and tells whether it worked. The clipboard API asks for a permission that
 * the host refuses; the copy command needs none.
 */
export function copyText(text: string): boolean {
  let written = false;
  const write = (event: ClipboardEvent) => {
    if (!event.clipboardData) return;
    event.clipboardData.setData("text/plain", text);
    event.preventDefault();
    written = true;
  };
  document.addEventListener("copy", write);
  try {
    return document.execCommand("copy") && written;
  } finally {
    document.removeEventListener("copy", write);
  }
}
