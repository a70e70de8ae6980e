import {
  ADMIN_MODULE_PATHS,
  getTabRoute,
  requiresLocalSession,
  TAB_IDS,
  type TabId,
} from "#src/store/rules/screenPaths.ts";

export const PUBLIC_ORDERING_PATH = "/public-ordering/[token]";

const STACK_PATHS = [
  ...Object.values(ADMIN_MODULE_PATHS),
  "/",
  "/welcome",
  "/device-claim",
  "/onboarding",
  "/change-pin",
  "/cash-gate",
  "/manager",
  "/admin-recipes",
  "/report-detail",
  "/order",
  "/charge",
] as const;

/** The one spelling of each route; guards and the route table only ever see these. */
export type RoutePath = (typeof STACK_PATHS)[number] | `/(tabs)/${TabId}` | typeof PUBLIC_ORDERING_PATH;

export type RouteParams = Readonly<Record<string, string | undefined>>;

export interface Route {
  path: RoutePath;
  params: RouteParams;
}

/** Where to go: "/admin-cash?tab=corte", or the same as a record. */
export type Href = string | { pathname: string; params?: RouteParams };

export function tabOfPath(path: string): TabId | undefined {
  return TAB_IDS.find((tab) => path === getTabRoute(tab) || path === `/${tab}`);
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

/** Any spelling of an address as its route. An unknown address is the start screen. */
export function matchRoute(href: Href): Route {
  const { pathname, params: given } = typeof href === "string" ? { pathname: href, params: {} } : href;
  const [, rawPath = "", query = ""] = /^([^?#]*)(?:\?([^#]*))?/.exec(pathname) ?? [];
  const path = rawPath.replace(/\/+$/, "") || "/";
  // Reversed, so that of a name given twice the first value stands.
  const queried = [...new URLSearchParams(query)].reverse();
  const params = { ...Object.fromEntries(queried), ...given };

  const tab = tabOfPath(path);
  if (tab) return { path: getTabRoute(tab), params };

  const token = /^\/public-ordering\/([^/]+)$/.exec(path)?.[1];
  if (token && !requiresLocalSession(path)) {
    return { path: PUBLIC_ORDERING_PATH, params: { ...params, token: decodeSegment(token) } };
  }

  const known = STACK_PATHS.find((candidate) => candidate === path);
  return known ? { path: known, params } : { path: "/", params: {} };
}

/** The path that the address bar shows for a route: no route group, and the token filled in. */
export function addressOf({ path, params }: Route): string {
  if (path === PUBLIC_ORDERING_PATH) return `/public-ordering/${encodeURIComponent(params.token ?? "")}`;
  return path.replace("/(tabs)", "");
}
