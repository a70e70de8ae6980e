/** The sentence to show for something thrown: an error's own message, else the fallback. */
export function errorMessage(error: unknown, fallback: string): string {
  return error instanceof Error ? error.message : fallback;
}
