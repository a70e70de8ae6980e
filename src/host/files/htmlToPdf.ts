/*
 * Converts HTML to a PDF in base64. Each conversion writes its own temporary file, admits that
 * file's address, prints it in a new window and cleans up whatever the outcome. The renderer and
 * the set of admitted addresses are shared between conversions, so several can run at once without
 * admitting each other's leftovers.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { HtmlToPdfResult, PdfPageSize } from "#src/bridge/records.ts";
import type { DesktopShell } from "../shell/desktopShell.ts";
import type { PdfRenderer } from "../shell/windows.ts";
import type { HtmlToPdfInput } from "../validation/files.ts";

const PDF_PARTITION = "tolmar-pdf";
const PDF_TIMEOUT_MS = 20_000;
const PDF_WINDOW_SIZE = { width: 900, height: 1200 };

export type HtmlToPdf = (input: HtmlToPdfInput) => Promise<HtmlToPdfResult>;

/** The hidden window reaches neither the network nor any file but the documents being converted. */
export function createHtmlToPdf(shell: DesktopShell): HtmlToPdf {
  const allowedDocuments = new Set<string>();
  let renderer: PdfRenderer | undefined;

  return async ({ html, pageSize }) => {
    // Created on the first conversion and then reused. The filter reads the shared set on each
    // request, so addresses added later count too.
    renderer ??= shell.createPdfRenderer(PDF_PARTITION, (url) => isPdfRequestAllowed(url, allowedDocuments));
    // A file, because a data address holds only about 2 MB.
    const folder = await mkdtemp(join(tmpdir(), "tolmar-pdf-"));
    const file = join(folder, "documento.html");
    const url = pathToFileURL(file).href;
    try {
      await writeFile(file, html, "utf8");
      // Must come before `render`, or the filter would refuse the document itself.
      allowedDocuments.add(url);
      const pdf = await render(renderer, url, pageSize);
      return { base64: Buffer.from(pdf).toString("base64") };
    } finally {
      allowedDocuments.delete(url);
      // Not awaited, and a failure is ignored: a folder that stays behind neither delays nor
      // spoils a finished PDF.
      rm(folder, { recursive: true, force: true }).catch(() => {});
    }
  };
}

function isPdfRequestAllowed(url: string, allowedDocuments: ReadonlySet<string>): boolean {
  // A file must match exactly, so a page cannot load its neighbours on the disk. Content embedded
  // as data or blob is admitted.
  return allowedDocuments.has(url) || /^(?:data|blob):/i.test(url);
}

async function render(renderer: PdfRenderer, url: string, pageSize: PdfPageSize): Promise<Uint8Array> {
  const window = renderer.openWindow(PDF_WINDOW_SIZE);
  // Typed `never` because it can only reject, which keeps the race's result a `Uint8Array`.
  const deadline = Promise.withResolvers<never>();
  const timer = setTimeout(() => {
    deadline.reject(new Error("Tiempo de espera agotado al generar el PDF."));
  }, PDF_TIMEOUT_MS);
  try {
    return await Promise.race([window.print(url, pageSize), deadline.promise]);
  } finally {
    clearTimeout(timer);
    // `Promise.race` does not stop the loser, so the window is destroyed after a timeout as well.
    window.destroy();
  }
}
