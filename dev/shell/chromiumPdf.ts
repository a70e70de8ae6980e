import type { PdfRenderer } from "#src/host/shell/windows.ts";
import { findChromium } from "../chromium.ts";

/** Each PDF window is a headless browser of its own. */
export function createChromiumPdfRenderer(isAllowed: (url: string) => boolean): PdfRenderer {
  return {
    openWindow(viewport) {
      const launched = launchBrowser();
      return {
        async print(url, pageSize) {
          const page = await (await launched).newPage({ viewport, javaScriptEnabled: false });
          await page.route("**/*", (route) =>
            isAllowed(route.request().url()) ? route.continue() : route.abort("aborted"),
          );
          await page.goto(url);
          return page.pdf({ format: pageSize, printBackground: true });
        },
        destroy() {
          launched.then((browser) => browser.close()).catch(() => {});
        },
      };
    },
  };
}

async function launchBrowser() {
  // Loaded only now, because it takes longer than the whole start of the host.
  const { chromium } = await import("@playwright/test");
  return chromium.launch({ executablePath: findChromium() });
}
