import type { HttpFunction } from "#src/store/api/http.ts";

export type SentRequest = { url: string; method?: string; headers: unknown; body: unknown };

/** An HTTP function that gives every request the same answer and remembers what it was sent. */
export function cannedFetch(status: number, body?: unknown): HttpFunction & { sent: SentRequest[] } {
  const sent: SentRequest[] = [];
  const answer: HttpFunction = async (url, { method, headers, body: payload } = {}) => {
    sent.push({ url, method, headers, body: typeof payload === "string" ? JSON.parse(payload) : payload });
    return new Response(body === undefined ? null : JSON.stringify(body), { status });
  };
  return Object.assign(answer, { sent });
}

/** An HTTP function whose requests are never delivered. */
export function failingFetch(message: string): HttpFunction {
  return () => Promise.reject(new Error(message));
}
