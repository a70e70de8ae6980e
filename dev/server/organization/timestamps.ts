import type { Organization } from "./organization.ts";

/** For rows that keep no dates of their own: clients require them, and neither show nor sort by them. */
export function timestamps({ registeredAt }: Organization) {
  return { createdAt: registeredAt, updatedAt: registeredAt };
}
