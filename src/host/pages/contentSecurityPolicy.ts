/*
 * Builds the content security policy for one HTML page. The page's own inline scripts are admitted
 * by hash, and outside addresses come from `PolicyOrigins`.
 */
import { createHash } from "node:crypto";

/** The only places outside the application that its pages may reach. Fixed when the host is built. */
export interface PolicyOrigins {
  media: string;
  apis: string[];
}

/**
 * Captures the attributes and the body. The `g` flag is required by `matchAll`.
 */
const SCRIPT_ELEMENT = /<script\b([^>]*)>([\s\S]*?)<\/script\s*>/gi;

export function buildCsp(html: string, origins: PolicyOrigins): string {
  return [
    "default-src 'self'",
    ["script-src 'self'", ...inlineScriptHashes(html)].join(" "),
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' data: blob: ${origins.media}`,
    ["connect-src 'self'", ...origins.apis].join(" "),
    "font-src 'self' data:",
    "media-src 'self' data: blob:",
    "worker-src 'self' blob:",
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
  ].join("; ");
}

function inlineScriptHashes(html: string): string[] {
  return [...html.matchAll(SCRIPT_ELEMENT)].flatMap(([, attributes = "", body = ""]) => {
    // A script with `src` falls under 'self', and a blank one has nothing to run.
    if (/\bsrc\s*=/i.test(attributes) || body.trim() === "") return [];
    // The body is hashed untrimmed, because the browser hashes the exact text: one changed space
    // gives another hash.
    return `'sha256-${createHash("sha256").update(body).digest("base64")}'`;
  });
}
