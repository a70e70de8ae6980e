import type { RouteTable } from "#src/frame/stack/RouteScreen.tsx";

/** One line per route; a screen's code is loaded the first time it is opened. */
export const routeTable: RouteTable = {
  "/": () => import("./routes/index.ts"),
  "/welcome": () => import("./routes/welcome.ts"),
  "/onboarding": () => import("./routes/onboarding.ts"),
  "/device-claim": () => import("./routes/device-claim.ts"),
  "/change-pin": () => import("./routes/change-pin.ts"),
  "/public-ordering/[token]": () => import("./routes/public-ordering/[token].ts"),
  "/cash-gate": () => import("./routes/cash-gate.ts"),
  "/order": () => import("./routes/order.ts"),
  "/admin-menu": () => import("./routes/admin-menu.ts"),
  "/charge": () => import("./routes/charge.ts"),
  "/admin-order-recovery": () => import("./routes/admin-order-recovery.ts"),
  "/admin-cash": () => import("./routes/admin-cash.ts"),
  "/(tabs)/tables": () => import("./routes/tabs/tables.ts"),
  "/(tabs)/pedidos": () => import("./routes/tabs/pedidos.ts"),
  "/(tabs)/kds": () => import("./routes/tabs/kds.ts"),
  "/(tabs)/more": () => import("./routes/tabs/more.ts"),
  "/admin-devices": () => import("./routes/admin-devices.ts"),
  "/admin-employees": () => import("./routes/admin-employees.ts"),
  "/admin-tables": () => import("./routes/admin-tables.ts"),
  "/admin-stations": () => import("./routes/admin-stations.ts"),
  "/admin-sync": () => import("./routes/admin-sync.ts"),
};
