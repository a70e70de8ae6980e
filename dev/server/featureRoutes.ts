import { accountRoutes } from "./routes/account.ts";
import { mediaRoutes } from "./routes/media.ts";
import { pairingRoutes } from "./routes/pairing.ts";
import { printAgentRoutes } from "./routes/printAgent.ts";
import { registrationRoutes } from "./routes/registration.ts";
import { supportRoutes } from "./routes/support.ts";
import { syncRoutes } from "./routes/sync.ts";

export const FEATURE_ROUTES = [
  // One line for each file of routes/, in alphabetical order.
  accountRoutes,
  mediaRoutes,
  pairingRoutes,
  printAgentRoutes,
  registrationRoutes,
  supportRoutes,
  syncRoutes,
];
