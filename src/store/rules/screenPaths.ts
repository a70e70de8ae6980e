export const TAB_IDS = ["home", "tables", "pedidos", "kds", "reports", "more"] as const;
export type TabId = (typeof TAB_IDS)[number];

/** Where a device that has no restaurant yet may be. */
export const SETUP_PATHS: readonly string[] = ["/welcome", "/onboarding", "/device-claim"];

const PUBLIC_ORDERING_PREFIX = "/public-ordering/";

export function getTabRoute(tab: TabId): `/(tabs)/${TabId}` {
  return `/(tabs)/${tab}`;
}

export function requiresLocalSession(path?: string | null): boolean {
  const bare = (path ?? "").replace(/[?#].*/s, "").replace(/\/+$/, "") || "/";
  if (bare === "/" || SETUP_PATHS.includes(bare)) return false;
  if (!bare.startsWith(PUBLIC_ORDERING_PREFIX)) return true;
  return bare.split("/").some((segment) => segment === "." || segment === "..");
}
