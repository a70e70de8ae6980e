// No screen leads here.

const ALLOWED_PUSH_ROUTES = [
  "/manager",
  "/admin-cash",
  "/admin-sync",
  "/printer-status",
  "/(tabs)/home",
  "/(tabs)/reports",
];

const ROUTES_BY_TYPE_PREFIX = [
  ["cash", "/admin-cash"],
  ["sync", "/admin-sync"],
  ["print", "/printer-status"],
] as const;

function isAllowedPushRoute(route: unknown): route is string {
  return ALLOWED_PUSH_ROUTES.some((allowed) => allowed === route);
}

/** The screen that a tapped notification opens. Its data comes from outside, so only listed routes count. */
export function resolvePushNavigationTarget(
  data: { route?: unknown; type?: unknown } | null | undefined,
): string | null {
  if (isAllowedPushRoute(data?.route)) return data.route;
  const type = typeof data?.type === "string" ? data.type.toLowerCase() : "";
  if (!type) return null;
  return ROUTES_BY_TYPE_PREFIX.find(([prefix]) => type.startsWith(prefix))?.[1] ?? "/manager";
}

/** @public */
export function isPushEligibleAlert(tone: string): boolean {
  return tone === "danger" || tone === "warning";
}
