import * as read from "#src/lib/readers.ts";

/** The part of `fetch` that the clients use, so that a test can stand in for it. */
export type HttpFunction = (url: string, init?: RequestInit) => Promise<Response>;

/** Past the browser's cache, which would hold a request back behind a slower one to the same address. */
export const platformFetch: HttpFunction = (url, init) => fetch(url, { cache: "no-store", ...init });

/** A request with a JSON body. */
export function jsonRequest(
  method: string,
  body: unknown,
  headers: Record<string, string> = {},
): RequestInit {
  return { method, headers: { ...headers, "content-type": "application/json" }, body: JSON.stringify(body) };
}

/** The reply's body; null when it is empty or not JSON. */
export function readJsonBody(response: Response): Promise<unknown> {
  return response.json().catch(() => null);
}

/** A refusal's `issues` joined by spaces, else its `message` when not blank, else the fallback. */
export function serverErrorText(body: unknown, fallback: string): string {
  const issues = read.attempt(read.requiredList(read.text), read.recordOrEmpty(body).issues);
  return issues?.length ? issues.join(" ") : serverMessage(body, fallback);
}

/** A refusal's `message` when not blank, else the fallback. */
export function serverMessage(body: unknown, fallback: string): string {
  const { message } = read.recordOrEmpty(body);
  return typeof message === "string" && message.trim() ? message : fallback;
}

export function serverErrorCode(body: unknown): string | null {
  return read.textOrNull(read.recordOrEmpty(body).code);
}

/** The path with its query, keys in the given order. Absent, null and empty values are left out. */
export function withQuery(path: string, query: Record<string, string | number | boolean | null | undefined>) {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null && value !== "")
    .map(([key, value]) => [key, String(value)]);
  return pairs.length > 0 ? `${path}?${new URLSearchParams(pairs)}` : path;
}
