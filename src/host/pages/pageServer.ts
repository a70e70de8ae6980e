/*
 * Answers a request for an application page or asset from the pages folder. The address passes the
 * host check, decoding and the folder check in that order; then the candidate files are tried
 * until one can be read. HTML gets a policy computed from its own content.
 */
import { readFile } from "node:fs/promises";
import { extname, join, resolve, sep } from "node:path";
import { buildCsp, type PolicyOrigins } from "./contentSecurityPolicy.ts";

export interface PageSite {
  /** The pages folder. */
  root: string;
  /**
   * Only its host is compared with that of the request.
   */
  origin: string;
  policyOrigins: PolicyOrigins;
}

const MIME: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".mjs": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".map": "application/json; charset=utf-8",
  ".txt": "text/plain; charset=utf-8",
  ".wasm": "application/wasm",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".svg": "image/svg+xml",
  ".ico": "image/x-icon",
  ".webp": "image/webp",
  ".ttf": "font/ttf",
  ".otf": "font/otf",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
  ".mp3": "audio/mpeg",
  ".wav": "audio/wav",
};

/** Every failure is an answer, never an exception. */
export async function serveAppFile(url: string, site: PageSite): Promise<Response> {
  // `URL.parse` gives null for a bad address instead of throwing; the host is then undefined and
  // the request is refused with 403.
  const address = URL.parse(url);
  if (address?.host !== new URL(site.origin).host) return refuse(403, "Host no permitido");

  const path = decodePath(address.pathname);
  if (path === null) return refuse(400, "Ruta invalida");

  const root = resolve(site.root);
  // `join` keeps the root in front. `resolve(root, path)` would take the leading slash of the path
  // as a new absolute start.
  const target = resolve(join(root, path));
  // The separator matters: "/app-dist-x" starts with "/app-dist" but lies outside it.
  if (target !== root && !target.startsWith(root + sep)) return refuse(403, "Ruta fuera del directorio");

  for (const file of candidateFiles(root, target, extname(path) !== "")) {
    const response = await serveFile(file, site.policyOrigins);
    if (response) return response;
  }
  return refuse(404, "No encontrado");
}

function decodePath(pathname: string): string | null {
  try {
    // Decoding must precede the folder check, or "..%2F" would pass as part of a plain name.
    // Backslashes become slashes so that both spellings of a step upwards are resolved alike.
    return decodeURIComponent(pathname).replaceAll("\\", "/");
  } catch {
    return null;
  }
}

/** A route without a page of its own is resolved in the page; a missing asset never is. */
function candidateFiles(root: string, target: string, hasExtension: boolean): string[] {
  if (hasExtension) return [target];
  // For "/help" the order is "help", "help.html", "help/index.html" and then the root's index. The
  // root itself goes straight to the index.
  const routePages = target === root ? [] : [target, `${target}.html`, join(target, "index.html")];
  return [...routePages, join(root, "index.html")];
}

async function serveFile(file: string, policyOrigins: PolicyOrigins): Promise<Response | null> {
  // A folder fails to read just as a missing file does, so "help" falls through to
  // "help/index.html".
  const content = await readFile(file).catch(() => null);
  // An empty file still gives a buffer, which is truthy, so it is served and not taken for
  // missing.
  if (!content) return null;
  const extension = extname(file).toLowerCase();
  const headers = new Headers({
    "content-type": MIME[extension] ?? "application/octet-stream",
    "x-content-type-options": "nosniff",
  });
  if (extension === ".html") {
    // Computed from the very bytes being sent, so the hashes always match the scripts in this
    // answer.
    headers.set("content-security-policy", buildCsp(content.toString("utf8"), policyOrigins));
  }
  return new Response(content, { headers });
}

function refuse(status: number, text: string): Response {
  return new Response(text, { status });
}
