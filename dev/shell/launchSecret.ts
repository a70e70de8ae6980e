import { randomBytes, timingSafeEqual } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { OPEN_PATH } from "./wire.ts";

/**
 * Any local program or web page can reach a loopback port, so the bridge goes only to a browser that was
 * opened on this launch's secret address, which leaves the secret in a cookie.
 */
export interface LaunchSecret {
  openUrl: string;
  /** The cookie for a request of `openUrl`, or null when it carries another secret. */
  cookieFor(url: URL): string | null;
  isHeldBy(request: IncomingMessage): boolean;
}

export function createLaunchSecret(origin: string): LaunchSecret {
  const secret = randomBytes(24).toString("hex");
  // Cookies don't tell ports apart, and several devices may share one browser.
  const cookiePrefix = `tolmar-shell-${new URL(origin).port}=`;

  function matches(candidate: string | null | undefined): boolean {
    const bytes = Buffer.from(candidate ?? "");
    return bytes.length === secret.length && timingSafeEqual(bytes, Buffer.from(secret));
  }

  return {
    openUrl: `${origin}${OPEN_PATH}?secret=${secret}`,
    cookieFor: (url) =>
      matches(url.searchParams.get("secret"))
        ? `${cookiePrefix}${secret}; Path=/; HttpOnly; SameSite=Strict`
        : null,
    isHeldBy(request) {
      const cookie = request.headers.cookie?.split("; ").find((pair) => pair.startsWith(cookiePrefix));
      return matches(cookie?.slice(cookiePrefix.length));
    },
  };
}
