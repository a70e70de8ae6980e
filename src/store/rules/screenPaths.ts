export const TAB_IDS = ["home", "tables", "pedidos", "kds", "reports", "more"] as const;
export type TabId = (typeof TAB_IDS)[number];

/** The modules of the Más tab, each with the screen that only the roles holding the module may open. */
export const ADMIN_MODULE_PATHS = {
  cash: "/admin-cash",
  menu: "/admin-menu",
  employees: "/admin-employees",
  devices: "/admin-devices",
  tables: "/admin-tables",
  stations: "/admin-stations",
  tickets: "/admin-tickets",
  expenses: "/admin-expenses",
  "order-recovery": "/admin-order-recovery",
  "printer-status": "/printer-status",
  suppliers: "/admin-suppliers",
  inventory: "/admin-inventory",
  sync: "/admin-sync",
} as const;
export type AdminModuleId = keyof typeof ADMIN_MODULE_PATHS;
export const ADMIN_MODULE_IDS = Object.keys(ADMIN_MODULE_PATHS) as AdminModuleId[];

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
