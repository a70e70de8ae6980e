// The entry of the desktop application.
import { startHost } from "./app/startHost.ts";
import type { PolicyOrigins } from "./pages/contentSecurityPolicy.ts";
import { createElectronShell } from "./shell/electron/electronShell.ts";

/** Written into the bundle by the build. */
declare const POLICY_ORIGINS: PolicyOrigins;

startHost(createElectronShell(import.meta.dirname), { policyOrigins: POLICY_ORIGINS, env: process.env });
