import * as read from "#src/lib/readers.ts";

/** The part of `fetch` that the clients use, so that a test can stand in for it. */
export type HttpFunction = (url: string, init?: RequestInit) => Promise<Response>;

/** Worded to stand alone and to follow a caller's own "No se pudo conectar…". */
const NO_CONNECTION = "Revisa la conexión a internet.";

/** Every request leaves through here, so that no screen ever shows the browser's English for a dead network. */
export const platformFetch: HttpFunction = async (url, init) => {
  try {
    // Past the browser's cache, which would hold a request back behind a slower one to the same address.
    return await fetch(url, { cache: "no-store", ...init });
  } catch (cause) {
    throw new Error(NO_CONNECTION, { cause });
  }
};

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

/** The reply's body, or a failure that staff can read: a cut connection or a hotspot's login page ends here. */
export function requireJsonBody(response: Response): Promise<unknown> {
  return response.json().catch((cause: unknown) => {
    throw new Error(`No se pudo leer la respuesta del servidor. ${NO_CONNECTION}`, { cause });
  });
}

/** A refusal's `issues` joined by spaces, else its `message` when not blank, else the fallback. */
export function serverErrorText(body: unknown, fallback: string): string {
  const issues = read.attempt(read.requiredList(read.text), read.recordOrEmpty(body).issues);
  return issues?.length ? issues.join(" ") : serverMessage(body, fallback);
}

/** A refusal's `message` when not blank, else the fallback. */
export function serverMessage(body: unknown, fallback: string): string {
  return read.filledTextOrNull(read.recordOrEmpty(body).message) ?? fallback;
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

/** Each segment is encoded, so that an id with a slash or a space stays inside its own. */
export function recordPath(path: string, ...segments: string[]): string {
  return [path, ...segments.map(encodeURIComponent)].join("/");
}
