import { accountRoutes } from "./routes/account.ts";
import { deviceRoutes } from "./routes/devices.ts";
import { diningRoomRoutes } from "./routes/diningRoom.ts";
import { employeeRoutes } from "./routes/employees.ts";
import { mediaRoutes } from "./routes/media.ts";
import { pairingRoutes } from "./routes/pairing.ts";
import { printAgentRoutes } from "./routes/printAgent.ts";
import { registrationRoutes } from "./routes/registration.ts";
import { staffShiftRoutes } from "./routes/staffShifts.ts";
import { stationRoutes } from "./routes/stations.ts";
import { supportRoutes } from "./routes/support.ts";
import { syncRoutes } from "./routes/sync.ts";

export const FEATURE_ROUTES = [
  // One line for each file of routes/, in alphabetical order.
  accountRoutes,
  deviceRoutes,
  diningRoomRoutes,
  employeeRoutes,
  mediaRoutes,
  pairingRoutes,
  printAgentRoutes,
  registrationRoutes,
  staffShiftRoutes,
  stationRoutes,
  supportRoutes,
  syncRoutes,
];
