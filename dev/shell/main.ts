// The host's process in the browser shell. `startHostProcess` starts it.
import { startHost } from "#src/host/app/startHost.ts";
import { createBrowserShell } from "./browserShell.ts";
import type { ShellOptions } from "./shellOptions.ts";

const options: ShellOptions = JSON.parse(process.argv[2] ?? "");
const shell = await createBrowserShell(options, (addresses) => process.send?.(addresses));

startHost(shell, { policyOrigins: { media: options.apiUrl, apis: [options.apiUrl] }, env: process.env });
