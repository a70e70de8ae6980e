import type { PrintedTicket } from "./escPosReader.ts";

/** The ticket as it looks on paper, for a terminal. Its rules run the paper's width, and so give it away. */
export function drawTicket({ lines }: PrintedTicket): string {
  const drawn = lines.map((line) => ({
    ...line,
    text: line.size === "double" ? [...line.text].join(" ") : line.text,
  }));
  const width = Math.max(...drawn.map(({ text }) => text.length));
  const rows = drawn.map(({ text, centred }) => {
    const margin = centred ? " ".repeat(Math.floor((width - text.length) / 2)) : "";
    return `│ ${(margin + text).padEnd(width)} │`;
  });
  const edge = "─".repeat(width + 2);
  return [`┌${edge}┐`, ...rows, `└${edge}┘`].join("\n");
}
