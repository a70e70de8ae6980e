/*
 * Turns an action's outcome into a toned text.
 */
import { errorMessage } from "./errorMessage.ts";

/** How a screen's last action ended. */
export interface ActionNotice {
  tone: "success" | "warning" | "danger" | "neutral";
  text: string;
}

export const successNotice = (text: string): ActionNotice => ({ tone: "success", text });
export const dangerNotice = (text: string): ActionNotice => ({ tone: "danger", text });

/**
 * An `Error` shows its own message; `fallback` serves only when something else was thrown.
 */
export function failureNotice(error: unknown, fallback: string): ActionNotice {
  return dangerNotice(errorMessage(error, fallback));
}
