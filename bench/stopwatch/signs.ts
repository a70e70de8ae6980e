import type { Sign } from "./probe.ts";

/** The element with that accessible label, once it holds `text`. */
export function labelled(label: string, text?: string): Sign {
  return { selector: `[aria-label="${label}"]`, text };
}

export function button(text: string): Sign {
  return { selector: "button:enabled", text };
}

export function heading(text: string): Sign {
  return { selector: "h1", text };
}
