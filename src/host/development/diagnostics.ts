/*
 * Sets up to two timers from the host's development environment values: one writes the page's
 * state and a screenshot into a folder, the other asks the shell to quit. The timers know nothing
 * of each other, so a quit delay shorter than the diagnostics delay ends the run before anything
 * is written.
 */
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { BRIDGE_GLOBAL } from "#src/bridge/channels.ts";
import { type Host, requireWindow } from "../app/host.ts";

const DEFAULT_DELAY_MS = 15_000;

interface PageState {
  url: string;
  bridge: string;
  text: string;
}

/**
 * Evaluated inside the page. `typeof` gives "undefined" for a missing bridge, where reading it
 * further would throw.
 */
const READ_PAGE_STATE = `({ url: location.href, bridge: typeof window.${BRIDGE_GLOBAL}, text: document.body.innerText })`;

/** For runs without a screen: what the page showed after a while, and a quit that needs nobody. */
export function scheduleDiagnostics(host: Host): void {
  const { TOLMAR_DIAG_DIR: folder, TOLMAR_DIAG_DELAY_MS, TOLMAR_AUTOQUIT_MS } = host.devEnv;
  if (folder)
    setTimeout(() => writeDiagnostics(host, folder), Number(TOLMAR_DIAG_DELAY_MS) || DEFAULT_DELAY_MS);

  // An unset variable becomes NaN, which the test below turns away, so no quit is scheduled.
  const quitAfterMs = Number(TOLMAR_AUTOQUIT_MS);
  if (Number.isFinite(quitAfterMs) && quitAfterMs > 0)
    setTimeout(() => host.shell.lifecycle.quit(), quitAfterMs);
}

async function writeDiagnostics(host: Host, folder: string): Promise<void> {
  try {
    const window = requireWindow(host);
    await mkdir(folder, { recursive: true });
    const page = (await window.runScript(READ_PAGE_STATE)) as PageState;
    await writeFile(join(folder, "page.txt"), `${page.url}\nbridge: ${page.bridge}\n---\n${page.text}\n`);

    // Runs between the two files: page.txt holds the state before the script, page.png the state
    // after it.
    const scriptFile = host.devEnv.TOLMAR_DIAG_EVAL;
    if (scriptFile) {
      const result = await window.runScript(await readFile(scriptFile, "utf8"));
      console.log(`[tolmar] diag-eval: ${JSON.stringify(result)}`);
    }
    await writeFile(join(folder, "page.png"), await window.capturePng());
    console.log(`[tolmar] diagnostico guardado en ${folder} (${page.url})`);
  } catch (error) {
    console.error("[tolmar] fallo el diagnostico:", error);
  }
}
