import { format } from "node:util";
import { onTestFinished, vi } from "vitest";

/** Collects the console's lines, in place of printing them, until the running test ends. */
export function captureConsole(): string[] {
  const lines: string[] = [];
  for (const level of ["log", "warn", "error"] as const) {
    const spy = vi.spyOn(console, level).mockImplementation((...parts) => void lines.push(format(...parts)));
    onTestFinished(() => spy.mockRestore());
  }
  return lines;
}
