import type { RouteTable } from "#src/frame/stack/RouteScreen.tsx";

/** One line per route; a screen's code is loaded the first time it is opened. */
export const routeTable: RouteTable = {
  // "/order": () => import("./routes/order.ts"),
};
