/*
 * Gathers the route sets of the feature modules into one array, so that they can be walked as a
 * single list. Nothing happens here beyond loading the modules and building the array, which holds
 * the imported sets themselves and not copies. Adding a set takes two edits, an import and an
 * entry, because an import alone leaves it out of the array.
 */
import { accountRoutes } from "./routes/account.ts";
import { cardTerminalRoutes } from "./routes/cardTerminals.ts";
import { catalogRoutes } from "./routes/catalog.ts";
import { deviceRoutes } from "./routes/devices.ts";
import { diningRoomRoutes } from "./routes/diningRoom.ts";
import { employeeRoutes } from "./routes/employees.ts";
import { expenseRoutes } from "./routes/expenses.ts";
import { inventoryRoutes } from "./routes/inventory.ts";
import { mediaRoutes } from "./routes/media.ts";
import { onlineOrderRoutes } from "./routes/onlineOrders.ts";
import { pairingRoutes } from "./routes/pairing.ts";
import { printAgentRoutes } from "./routes/printAgent.ts";
import { printerRoutes } from "./routes/printers.ts";
import { recipeRoutes } from "./routes/recipes.ts";
import { registrationRoutes } from "./routes/registration.ts";
import { selfInvoiceRoutes } from "./routes/selfInvoice.ts";
import { staffShiftRoutes } from "./routes/staffShifts.ts";
import { stationRoutes } from "./routes/stations.ts";
import { storefrontRoutes } from "./routes/storefront.ts";
import { supplierRoutes } from "./routes/suppliers.ts";
import { supportRoutes } from "./routes/support.ts";
import { syncRoutes } from "./routes/sync.ts";
import { tableRequestRoutes } from "./routes/tableRequests.ts";
import { ticketSettingsRoutes } from "./routes/ticketSettings.ts";

/**
 * Hono tries handlers in the order they were registered. If the sets are mounted in this order,
 * the earlier one answers first wherever two paths overlap.
 */
export const FEATURE_ROUTES = [
  // One line for each file of routes/, in alphabetical order.
  accountRoutes,
  cardTerminalRoutes,
  catalogRoutes,
  deviceRoutes,
  diningRoomRoutes,
  employeeRoutes,
  expenseRoutes,
  inventoryRoutes,
  mediaRoutes,
  onlineOrderRoutes,
  pairingRoutes,
  printAgentRoutes,
  printerRoutes,
  recipeRoutes,
  registrationRoutes,
  selfInvoiceRoutes,
  staffShiftRoutes,
  stationRoutes,
  storefrontRoutes,
  supplierRoutes,
  supportRoutes,
  syncRoutes,
  tableRequestRoutes,
  ticketSettingsRoutes,
];
