/*
 * Lets the user choose, upload or remove the company's logo through the editor's notice and action
 * runner. A file goes from the picker through a check to the server, then into the loaded cards
 * and last into this device's database. A refusal before the upload becomes a notice, and nothing
 * is sent.
 */
import { dangerNotice } from "#src/lib/actionNotice.ts";
import { getCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { isPicturePickerAvailable, pickPicture } from "#src/ui/pictures/pickPicture.ts";
import { deleteAdminTicketLogo, uploadAdminTicketLogo } from "../../api/adminTicketSettingsClient.ts";
import { canEditTicketLogo, checkLogoAsset, type TicketLogo } from "../../rules/ticketLogoRules.ts";
import { applyRemovedLogo, applyUploadedLogo } from "./localCopy.ts";
import type { TicketEditor } from "./useTicketEditor.ts";

const UPLOAD = "logo:upload";
const REMOVE = "logo:remove";

export function useTicketLogo(editor: TicketEditor, organizationId: string) {
  const refuse = (reason: string) => editor.setNotice(dangerNotice(reason));
  // Replaces the logo alone, so unsaved drafts in the cards stay.
  const show = (logo: TicketLogo | null) => editor.load.update((cards) => ({ ...cards, logo }));

  function choose(): void {
    editor.setNotice(null);
    if (!isPicturePickerAvailable()) {
      refuse("No se pudo abrir la galería. Si actualizaste la app, requiere un build nativo nuevo.");
      return;
    }
    // A picker that resolves without a file ends quietly, with no upload and no message.
    pickPicture().then(
      (file) => file && upload(file),
      () => refuse("No se pudo abrir la galería."),
    );
  }

  function upload(content: File): void {
    const { name, type, size } = content;
    const check = checkLogoAsset({ content, uri: name, fileName: name, mimeType: type, fileSize: size });
    if (!check.ok) {
      refuse(check.error);
      return;
    }
    editor.perform(UPLOAD, async () => {
      // The server's answer is shown before the local copy is tried, so a failed copy does not
      // keep it off the screen. If the upload rejects, the old logo stays and perform shows why.
      show(await uploadAdminTicketLogo(check.file, editor.api));
      return applyUploadedLogo(organizationId);
    });
  }

  function remove(): void {
    editor.perform(REMOVE, async () => {
      await deleteAdminTicketLogo(editor.api);
      // Reached once the server has deleted the logo, so a failed request leaves it in view.
      show(null);
      return applyRemovedLogo(organizationId);
    });
  }

  // The role comes from the server session first, and from the local session when that gives none.
  return {
    canEdit: canEditTicketLogo(getCurrentBackendSession()?.userRole ?? getCurrentLocalSession()?.role),
    uploading: editor.runningAction === UPLOAD,
    removing: editor.runningAction === REMOVE,
    choose,
    remove,
  };
}
