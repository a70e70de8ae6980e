/*
 * Keeps one notice for a QR sheet, where each reported result overwrites the one before. Copying
 * reports at once, while sharing runs through `useAction`, whose busy flag is returned as
 * `sharing`.
 */
import { useState } from "react";
import { requestErrorText } from "#src/store/api/errors.ts";
import type { FileHandover } from "#src/store/desktop/saveOrShareFile.ts";
import { copyText } from "#src/ui/clipboard.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import type { Tone } from "#src/ui/theme/tokens.ts";

/** Copying and sharing from a QR sheet, and the line that tells how they went. */
export function useShareNotice(initial = "") {
  const [notice, setNotice] = useState<{ text: string; tone: Tone }>({ text: initial, tone: "neutral" });
  const { run, busy } = useAction();
  const succeed = (text: string) => setNotice({ text, tone: "success" });
  const fail = (text: string) => setNotice({ text, tone: "danger" });

  function copy(text: string, copiedNotice: string): void {
    if (copyText(text)) succeed(copiedNotice);
    else fail("No se pudo copiar al portapapeles.");
  }

  /** With a `failureTitle`, a failure also gets a dialog. */
  const share = (handOver: () => Promise<FileHandover>, failureTitle?: string) =>
    run(async () => {
      try {
        // Any other result, such as "shared", leaves the notice as it was.
        if ((await handOver()) === "saved") succeed("Archivo guardado.");
      } catch (error) {
        // The error is handled here and not passed on, so a caller of `share` learns of it through
        // the notice.
        const message = requestErrorText(error);
        // With the title "No se pudo compartir el CSV", the notice reads as that title, a full
        // stop and the message.
        fail(failureTitle ? `${failureTitle}. ${message}` : message);
        if (failureTitle) void showAlert(failureTitle, message);
      }
    });

  return { notice, copy, share, sharing: busy };
}
