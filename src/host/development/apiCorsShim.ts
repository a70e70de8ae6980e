/*
 * Rewrites the headers of requests to the API and of its answers so that the browser engine
 * accepts them for the application's origin. The API's host comes from `apiUrl` in the build's
 * identity file; without it a warning is logged and nothing is rewritten.
 */
import { IDENTITY_FILE, readIdentityText } from "../buildIdentity.ts";
import type { HeaderRewriter, ShellPages } from "../shell/desktopShell.ts";

/** Lets a development build talk to a server whose CORS list lacks the application's origin. */
export function installApiCorsShim(pages: ShellPages, pagesFolder: string): void {
  const apiHost = readApiHost(pagesFolder);
  if (!apiHost) {
    console.warn(`[tolmar] falta ${IDENTITY_FILE}; no se ajusta el CORS de la API`);
    return;
  }
  pages.rewriteHeaders(`https://${apiHost}/*`, corsRewriter(pages.origin));
  console.log(`[tolmar] ajuste de CORS activo para ${apiHost}`);
}

function readApiHost(pagesFolder: string): string | null {
  try {
    // `host` keeps the port, as in api.test:8443. A missing file, broken JSON or an absent URL
    // throws here and gives null.
    return new URL(JSON.parse(readIdentityText(pagesFolder) ?? "").apiUrl).host;
  } catch {
    return null;
  }
}

function corsRewriter(origin: string): HeaderRewriter {
  return {
    request: (headers) => without(headers, /^origin$/i),
    // The server's own CORS headers go first, in whatever case they are written, or they would
    // stand beside the new ones. OPTIONS also gets a success status, without which a preflight
    // fails.
    response: (method, headers) => ({
      responseHeaders: {
        ...without(headers, /^(?:access-control-|vary$)/i),
        "Access-Control-Allow-Origin": [origin],
        "Access-Control-Allow-Methods": ["GET, POST, PUT, PATCH, DELETE, OPTIONS"],
        "Access-Control-Allow-Headers": ["*"],
        "Access-Control-Expose-Headers": ["*"],
        Vary: ["Origin"],
      },
      ...(method === "OPTIONS" && { statusLine: "HTTP/1.1 204 No Content" }),
    }),
  };
}

function without<Value>(headers: Record<string, Value>, names: RegExp): Record<string, Value> {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !names.test(name)));
}
