/*
 * Answers the browser shell's HTTP requests. The open address trades the launch secret for a
 * cookie, the bridge path gives the script to holders of that cookie, and the rest comes from the
 * development server when there is a `sourcesUrl`, or else from the host's page server. Those
 * pages go through `adapt` before they are sent.
 */
import { readFile } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { API_PLACEHOLDER, bridgeScriptPath } from "./browserBuild.ts";
import type { LaunchSecret } from "./launchSecret.ts";
import type { ShellOptions } from "./shellOptions.ts";
import { BRIDGE_SCRIPT_PATH, OPEN_PATH } from "./wire.ts";

interface Site extends ShellOptions {
  secret: LaunchSecret;
  /** The host's own page server. */
  servePage(url: string): Promise<Response>;
}

export function createRequestListener(site: Site) {
  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    try {
      const answer = await respond(site, request);
      // Read in full before the head is written, so that a failure here can still become a 500.
      const body = Buffer.from(await answer.arrayBuffer());
      response.writeHead(answer.status, {
        ...Object.fromEntries(answer.headers),
        "cache-control": "no-store",
      });
      response.end(body);
    } catch (error) {
      response.writeHead(500).end(String(error));
    }
  };
}

async function respond(site: Site, request: IncomingMessage): Promise<Response> {
  const url = new URL(`http://${request.headers.host}${request.url}`);
  if (url.pathname === OPEN_PATH) return openWindow(site, url);
  if (url.pathname === BRIDGE_SCRIPT_PATH) return bridgeScript(site, request);
  const page = site.sourcesUrl ? fetchSource(site.sourcesUrl, request) : site.servePage(url.href);
  return adapt(await page, site.apiUrl);
}

function openWindow(site: Site, url: URL): Response {
  const cookie = site.secret.cookieFor(url);
  if (!cookie) return new Response("Esta direccion es de otro arranque.", { status: 403 });
  // The redirect takes the secret out of the address that the browser shows.
  return new Response(null, { status: 303, headers: { "set-cookie": cookie, location: "/" } });
}

async function bridgeScript(site: Site, request: IncomingMessage): Promise<Response> {
  // Without the cookie the script is empty, not an error: the page loads, but without a bridge.
  const script = site.secret.isHeldBy(request) ? await readFile(bridgeScriptPath(site.installPath)) : "";
  return new Response(script, { headers: { "content-type": "text/javascript; charset=utf-8" } });
}

function fetchSource(sourcesUrl: string, request: IncomingMessage): Promise<Response> {
  // Only the origin of `sourcesUrl` counts; the request brings its own path and query.
  return fetch(new URL(sourcesUrl).origin + request.url, {
    headers: { accept: request.headers.accept ?? "*/*" },
  });
}

/** Puts the bridge before a page's own scripts, and the stand-in's real address into them. */
async function adapt(page: Response, apiUrl: string): Promise<Response> {
  const type = page.headers.get("content-type") ?? "";
  // Images and fonts pass untouched, as decoding them to text would spoil them.
  if (!/^text\/(html|javascript)/.test(type)) return page;
  let text = (await page.text()).replaceAll(API_PLACEHOLDER, apiUrl);
  if (type.startsWith("text/html"))
    text = text.replace("<head>", `<head><script src="${BRIDGE_SCRIPT_PATH}"></script>`);
  const headers = new Headers(page.headers);
  // The replacements can change the length, so the old value may no longer fit.
  headers.delete("content-length");
  return new Response(text, { status: page.status, headers });
}
