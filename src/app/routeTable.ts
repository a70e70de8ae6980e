import type { RouteTable } from "#src/frame/stack/RouteScreen.tsx";

/** One line per route; a screen's code is loaded the first time it is opened. */
export const routeTable: RouteTable = {
  "/": () => import("./routes/index.ts"),
  "/welcome": () => import("./routes/welcome.ts"),
  "/onboarding": () => import("./routes/onboarding.ts"),
  "/device-claim": () => import("./routes/device-claim.ts"),
  "/change-pin": () => import("./routes/change-pin.ts"),
  "/cash-gate": () => import("./routes/cash-gate.ts"),
  "/admin-cash": () => import("./routes/admin-cash.ts"),
};
