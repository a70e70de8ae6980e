import type { ScreenLoader } from "#src/frame/stack/screenCode.ts";
import type { RoutePath } from "#src/ui/navigation/routes.ts";

/** One line per route; a screen's code is loaded when it is first opened, or ahead by `ScreenPreloader`. */
export const routeTable: Record<RoutePath, ScreenLoader> = {
  "/": () => import("./routes/index.ts"),
  "/welcome": () => import("./routes/welcome.ts"),
  "/onboarding": () => import("./routes/onboarding.ts"),
  "/device-claim": () => import("./routes/device-claim.ts"),
  "/change-pin": () => import("./routes/change-pin.ts"),

  "/(tabs)/home": () => import("./routes/tabs/home.ts"),
  "/(tabs)/reports": () => import("./routes/tabs/reports.ts"),
  "/(tabs)/tables": () => import("./routes/tabs/tables.ts"),
  "/(tabs)/pedidos": () => import("./routes/tabs/pedidos.ts"),
  "/(tabs)/kds": () => import("./routes/tabs/kds.ts"),
  "/(tabs)/more": () => import("./routes/tabs/more.ts"),

  "/cash-gate": () => import("./routes/cash-gate.ts"),
  "/order": () => import("./routes/order.ts"),
  "/charge": () => import("./routes/charge.ts"),
  "/report-detail": () => import("./routes/report-detail.ts"),
  "/manager": () => import("./routes/manager.ts"),

  "/admin-cash": () => import("./routes/admin-cash.ts"),
  "/admin-devices": () => import("./routes/admin-devices.ts"),
  "/admin-employees": () => import("./routes/admin-employees.ts"),
  "/admin-expenses": () => import("./routes/admin-expenses.ts"),
  "/admin-inventory": () => import("./routes/admin-inventory.ts"),
  "/admin-menu": () => import("./routes/admin-menu.ts"),
  "/admin-order-recovery": () => import("./routes/admin-order-recovery.ts"),
  "/admin-recipes": () => import("./routes/admin-recipes.ts"),
  "/admin-stations": () => import("./routes/admin-stations.ts"),
  "/admin-suppliers": () => import("./routes/admin-suppliers.ts"),
  "/admin-sync": () => import("./routes/admin-sync.ts"),
  "/admin-tables": () => import("./routes/admin-tables.ts"),
  "/admin-tickets": () => import("./routes/admin-tickets.ts"),
  "/printer-status": () => import("./routes/printer-status.ts"),

  "/public-ordering/[token]": () => import("./routes/public-ordering/[token].ts"),
};
