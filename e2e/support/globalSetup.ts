import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buildForBrowser } from "#dev/shell/buildForBrowser.ts";

/** Builds the pages once for the whole run, unless `TOLMAR_E2E_BUILD` names a finished build. */
export default async function globalSetup() {
  if (process.env.TOLMAR_E2E_BUILD) return;
  const installPath = await mkdtemp(join(tmpdir(), "tolmar-build-"));
  await buildForBrowser(installPath);
  process.env.TOLMAR_E2E_BUILD = installPath;
  return () => rm(installPath, { recursive: true, force: true });
}
