import type { LocalSession } from "../rules/sessions.ts";

// Held in memory only: reloading the page signs the employee out.
let current: LocalSession | null = null;

export function setCurrentLocalSession(session: LocalSession): void {
  current = session;
}

export function getCurrentLocalSession(): LocalSession | null {
  return current;
}

export function requireCurrentLocalSession(): LocalSession {
  if (!current) throw new Error("Vuelve a ingresar PIN para autorizar esta acción.");
  return current;
}

export function clearCurrentLocalSession(): void {
  current = null;
}
