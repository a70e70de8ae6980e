// `npm run build`: the pages and the host, for the channel and the addresses in the environment.
import { buildDesktop } from "./build/desktop.ts";
import { releaseSettings } from "./build/settings.ts";

const settings = releaseSettings();
await buildDesktop(settings);
console.log(`Built ${settings.identity.productName} into dist/`);
