/** An error's message, or the thrown value as text when it is no error. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

/** The system's or the engine's code of an error, such as "ENOENT" or "SQLITE_NOTADB". */
export function codeOf(error: unknown): string | undefined {
  const code = typeof error === "object" && error !== null && "code" in error ? error.code : undefined;
  return typeof code === "string" ? code : undefined;
}

export function isMissingFileError(error: unknown): boolean {
  return codeOf(error) === "ENOENT";
}
