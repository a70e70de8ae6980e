/** Makes the pages feel like a till under a finger: no selection, double-tap zoom, bounce or wide bars. */
export const TOUCH_CSS = `
html, body {
  touch-action: manipulation;
  -webkit-tap-highlight-color: transparent;
  overscroll-behavior: none;
}
* { user-select: none; }
input, textarea, [contenteditable], [contenteditable] * { user-select: text; }
img { -webkit-user-drag: none; }
::-webkit-scrollbar { width: 6px; height: 6px; }
::-webkit-scrollbar-track, ::-webkit-scrollbar-corner { background: transparent; }
::-webkit-scrollbar-thumb { background: rgba(128, 128, 128, 0.45); border-radius: 3px; }
::-webkit-scrollbar-thumb:hover { background: rgba(128, 128, 128, 0.7); }
::-webkit-scrollbar-button { display: none; width: 0; height: 0; }
`;
