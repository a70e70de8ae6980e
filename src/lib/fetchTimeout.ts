const SYNC_FETCH_TIMEOUT_MS = 25_000;

/** Runs a request under a time limit. Read the body inside `request`, so that the limit covers it too. */
export async function withFetchTimeout<T>(
  request: (signal: AbortSignal) => Promise<T>,
  limitMs = SYNC_FETCH_TIMEOUT_MS,
  message = "El servidor tardó demasiado en responder. Se reintentará.",
): Promise<T> {
  const controller = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      // Rejected before the abort, or the caller would see the abort's own error.
      reject(new Error(message));
      controller.abort();
    }, limitMs);
  });
  try {
    return await Promise.race([request(controller.signal), limit]);
  } finally {
    clearTimeout(timer);
  }
}
