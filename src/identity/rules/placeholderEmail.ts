// `.invalid` is reserved, so mail to a placeholder can never reach anyone.
const PLACEHOLDER_SUFFIX = "@sin-correo.tolmar.invalid";

/** The address of an employee who has no e-mail. It is never shown as one. */
export function placeholderEmail(userId: string): string {
  return `${userId}${PLACEHOLDER_SUFFIX}`;
}

export function isPlaceholderEmail(email: string): boolean {
  return email.endsWith(PLACEHOLDER_SUFFIX);
}
